#include <QLabel>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <array>

#include "platform/files/IniFile.h"
#include "platform/text/Numbers.h"
#include "platform/text/Perc.h"
#include "stickynote/frmSticky.h"
#include "testing/ServedInstallation.h"
#include "testing/WindowDriver.h"

namespace {

using namespace std::chrono_literals;
using server::Fault;

std::string reply(std::string symbol, std::string price, std::string bar = "2480.1")
{
    return R"({"chart":{"result":[{"meta":{"symbol":")" + symbol + R"(","regularMarketPrice":)" + price +
           R"(,"regularMarketDayHigh":9},"indicators":{"quote":[{"volume":[1234567],"low":[)" + bar + R"(],"high":[)" +
           bar + R"(],"open":[)" + bar + "]}]}}]}}";
}

struct Sticky : testing::Test, ServedInstallation, WindowDriver {
    /// The main program has the files of `filesOf`, a day number, when the note is opened; of today's unless said.
    void open(const std::string& fields = "M&M|M%26M.NS|100|2480|True", const std::string& last = "",
              std::int64_t filesOf = 0)
    {
        note.reset();
        Suite main(root(), clock);
        ASSERT_TRUE(events::runToEnd(main.config.Start()));
        main.config.Files123Date = filesOf ? filesOf : main.config.ServerDate;
        main.config.FlushIni();
        suite = std::make_unique<Suite>(root(), clock);
        suite->config.GetIniSettings();
        server.clearLog();
        const std::string command = fields + "|" + server.url() + "public/chart/|" + joinFile + last;
        note = std::make_unique<frmSticky>(Note::fromCommand(command, iniFile()).value(), *suite);
        note->show();
    }
    std::string shown() const
    {
        return desktop::utf8(note->lblName->text() + u' ' + note->lblPrice->text() + u' ' + note->lblChange->text());
    }
    static QColor colorOf(const QLabel* label) { return label->palette().color(QPalette::WindowText); }
    void tick()
    {
        clock.advance(6s);
        waitFor([&] { return !note->isRefreshing(); });
    }
    /// Shares a quote that is `age` seconds old at the next tick.
    void share(const std::string& data, int age)
    {
        const std::string time = text::fromNumber(text::seconds(clock.now()) + 6 - age);
        files::writeIni(joinFile, "M&M", {{"data", data}, {"time", time}});
    }
    std::string livePrice() const
    {
        return text::fixed(server.market().quote(*server.market().find("M&M"), server.now()).price, 2);
    }
    /// The fixed size that the note asked for. Its own is the window manager's last answer, which may be an old one.
    QSize size() const { return note->maximumSize(); }
    bool showsEveryLabelWhole() const
    {
        return note->rect().contains(note->body()->childrenRect()) &&
               note->lblPrice->width() >= note->lblPrice->sizeHint().width();
    }

    /// Whether the whole note is grey, and darker than a live one.
    bool isGrey() const
    {
        return std::ranges::all_of(std::array{note->lblName, note->lblPrice, note->lblChange}, [](const QLabel* label) {
            return colorOf(label).saturation() == 0 && colorOf(label).value() < 160;
        });
    }

    const std::string joinFile = folder / "fire/Join.ini";
    std::unique_ptr<Suite> suite;
    std::unique_ptr<frmSticky> note;
};

TEST_F(Sticky, ShowsWhatItsCommandSays)
{
    const QColor green(0, 255, 0), red(255, 128, 128), grey(144, 144, 144);
    const struct {
        const char* fields;
        const char* shown;
        QColor color;
    } cases[] = {
        {"^NIFTY|^NSEI|22000|21900|True", "NIFTY 22000.00 0.46%", green},
        {"M&M|M%26M.NS|99.5|100|-1", "M&M 99.50 -0.50%", red},
        {"MRF|MRF.NS|139999.95|140000|true", "MRF 139999.95 0.00%", green},
        {"NEW|NEW.NS|0|100|0", "NEW 0.00 0.00%", grey},
    };
    for (const auto& row : cases) {
        open(row.fields);
        EXPECT_EQ(shown(), row.shown);
        EXPECT_EQ(colorOf(note->lblChange), row.color) << row.fields;
    }
    for (const char* command : {"", "A|A|1|1|True|x", "A|A|abc|1|True|x|y", "A|A|1||True|x|y", "A|A|1|1|yes|x|y"})
        EXPECT_FALSE(Note::fromCommand(command, iniFile())) << command;

    const Note bare = Note::fromCommand("A|A|1|1|True|||more", iniFile()).value();
    EXPECT_EQ(bare.chartAddress, server.url() + "public/chart/");
    EXPECT_EQ(bare.joinFile, iniFile());
}

TEST_F(Sticky, FollowsThePriceAndOutlivesTheServer)
{
    open();
    tick();
    EXPECT_THAT(shown(), testing::StartsWith("M&M " + livePrice()));
    waitFor([&] { return showsEveryLabelWhole(); });

    const std::string last = shown();
    server.stop();
    server.setTime("11:30");
    tick();
    tick();
    EXPECT_EQ(shown(), last);
    EXPECT_TRUE(isGrey());
    server.start();
    tick();
    EXPECT_NE(shown(), last);
    EXPECT_FALSE(isGrey());
    EXPECT_THAT(shown(), testing::StartsWith("M&M " + livePrice()));
}

TEST_F(Sticky, OpenedBeforeTheStartItComesAliveAtTheOpening)
{
    const std::int64_t today = text::days(clock.now());
    server.setTime("09:14:50");
    clock.set(server.now());
    open("M&M|M%26M.NS|100|100|False", "|" + text::fromNumber(today * 1440 + 555), today - 1);
    tick();
    EXPECT_EQ(server.count("*"), 0);
    EXPECT_TRUE(isGrey());

    server.setTime("09:16");
    clock.advance(60s);
    tick();
    EXPECT_THAT(shown(), testing::StartsWith("M&M " + livePrice()));
    EXPECT_FALSE(isGrey());

    files::writeIni(iniFile(), "Settings", "Files123Date", text::fromNumber(today));
    tick();
    const server::Quote quote = server.market().quote(*server.market().find("M&M"), server.now());
    EXPECT_EQ(shown(), "M&M " + livePrice() + " " + text::fixed(text::Perc(quote.price, quote.lastClose), 2) + "%")
        << "The files bring a split, after which the close is another";
}

TEST_F(Sticky, AfterASleepItTakesPricesOnlyOfItsOwnDay)
{
    const auto sleepUntil = [&](Moment when) {
        server.setTime(when);
        clock.set(when); // The time that never jumps stands still in a sleep.
    };
    open();
    tick();
    const Moment opened = server.now();
    server.fail("*", Fault::status(500));
    sleepUntil(opened + 1h);
    tick();
    EXPECT_TRUE(isGrey()) << "Nobody knows the day";

    server.heal();
    tick();
    EXPECT_FALSE(isGrey());
    const std::string last = shown();

    sleepUntil(opened + 24h);
    server.clearLog();
    tick();
    EXPECT_TRUE(isGrey());
    EXPECT_EQ(shown(), last);
    EXPECT_EQ(server.count("/public/chart/M&M.NS") + server.count("/public/chart/M%26M.NS"), 0);

    // Until the main program has the new day's files.
    Suite main(root(), clock);
    ASSERT_TRUE(events::runToEnd(main.config.Start()));
    main.config.Files123Date = main.config.ServerDate;
    main.config.FlushIni();
    server.fail("/public/chart/M&M.NS", Fault::status(500));
    tick();
    EXPECT_TRUE(isGrey());
    EXPECT_EQ(shown(), last) << "The old change stays beside the old price";
    server.heal();
    server.fail("/public/chart/M&M.NS", Fault::body(reply("M&M.NS", "2500")));
    tick();
    EXPECT_EQ(shown(), "M&M 2500.00 ") << "The service doesn't tell the close";
    server.heal();
    share("1'1'1'1'1", 0); // A shared price has no close.
    tick();
    EXPECT_FALSE(isGrey());
    const server::Quote quote = server.market().quote(*server.market().find("M&M"), server.now());
    EXPECT_EQ(shown(), "M&M " + livePrice() + " " + text::fixed(text::Perc(quote.price, quote.lastClose), 2) + "%");
}

TEST_F(Sticky, AReplyFromBeforeASleepIsNeitherShownNorShared)
{
    open();
    const std::string before = shown();
    server.fail("*", Fault::stall(50ms), 1);
    clock.advance(6s);
    clock.set(clock.now() + 1h);
    waitFor([&] { return !note->isRefreshing(); });
    EXPECT_TRUE(isGrey());
    EXPECT_EQ(shown(), before);
    EXPECT_FALSE(files::exists(joinFile));
}

TEST_F(Sticky, AFreshSharedPriceSparesTheRequest)
{
    const std::string good = "2480.10'2510.00'2470.25'2500.5'12.34567";
    open();
    share(good, 6);
    tick();
    EXPECT_EQ(shown(), "M&M 2500.50 0.83%");
    EXPECT_EQ(server.count("*"), 0);

    const std::pair<std::string, int> useless[] = {{good, 7}, {good, -3600}, {"1'2'3", 0}, {"1'2'3'0'5", 0}};
    for (const auto& [data, age] : useless) {
        open(); // A note that has had a price takes no older one, whatever its age.
        share(data, age);
        tick();
        EXPECT_EQ(server.count("*"), 1) << data << " " << age;
    }
    server.clearLog();
    tick();
    EXPECT_EQ(server.count("*"), 1) << "The price that it shared itself is not new to it.";
}

TEST_F(Sticky, OnlyATrueQuoteOfItsStockIsShownAndShared)
{
    open("M&M|M&M|100|100|True");
    for (const Fault& fault :
         {Fault::body(reply("MM.NS", "5")), Fault::body(reply("M&M.NS", "0")),
          Fault::body(reply("M&M.NS", "5", "null")), Fault::status(500), Fault::errorPage(), Fault::cut()}) {
        server.fail("*", fault);
        tick();
        server.heal();
        EXPECT_EQ(shown(), "M&M 100.00 0.00%") << fault.text;
        EXPECT_FALSE(files::exists(joinFile));
    }
    server.fail("*", Fault::body(reply("M&M.NS", "2500.499")));
    tick();
    EXPECT_EQ(files::readIni(joinFile, "M&M", "data"), "2480.10'2480.10'2480.10'2500.5'12.34567");
    EXPECT_EQ(files::readIni(joinFile, "M&M", "time"), text::fromNumber(text::seconds(clock.now())));
}

TEST_F(Sticky, ATickIsSkippedWhileARequestWaits)
{
    open();
    server.fail("*", Fault::stall(60s));
    clock.advance(6s);
    waitFor([&] { return server.count("*") == 1; });
    server.heal();
    clock.advance(6s);
    clock.advance(5s); // The request has had its ten seconds.
    waitFor([&] { return !note->isRefreshing(); });
    EXPECT_EQ(server.count("*"), 1);
    EXPECT_EQ(shown(), "M&M 100.00 -95.97%");
}

TEST_F(Sticky, ANoteWithoutRefreshIsGreyAndAsksNobody)
{
    open("M&M|M%26M.NS|100|100|False");
    tick();
    EXPECT_TRUE(isGrey());
    EXPECT_EQ(server.count("*"), 0);
}

TEST_F(Sticky, OpenedAfterTheCloseItIsWhiteWithTheClosingPriceAlone)
{
    for (const auto& [hour, isClosing] : {std::pair("12:00", false), {"15:45", true}}) {
        server.setTime(hour);
        const std::string price = livePrice();
        server.setTime("15:45");
        clock.set(server.now());
        open("M&M|M%26M.NS|" + price + "|100|False");
        waitFor([&] { return !note->isRefreshing(); });
        EXPECT_EQ(isGrey(), !isClosing);
        tick();
        EXPECT_EQ(isGrey(), !isClosing);
        EXPECT_THAT(shown(), testing::StartsWith("M&M " + price));
    }
    server.setTime(server.now() + 17h);
    clock.advance(17h);
    tick();
    EXPECT_TRUE(isGrey()) << "Before the bell its change is another day's";
}

TEST_F(Sticky, KeysLayItOutAndLaterNotesKeepTheLayout)
{
    files::writeIni(iniFile(), "Settings", "StickyHr", "damaged");
    open("A|A|1|900|False"); // The change is its widest text.
    const QSize wide = size();
    press(*note, Qt::Key_V);
    const QSize tall = size();
    EXPECT_GT(tall.height(), wide.height());
    waitFor([&] { return showsEveryLabelWhole(); });

    open("A|A|1|900|False");
    EXPECT_EQ(size(), tall);
    press(*note, Qt::Key_H);
    EXPECT_EQ(size(), wide);
    press(*note, Qt::Key_Equal);
    EXPECT_GT(size().width(), wide.width());
    for (int i = 0; i < 50; ++i)
        press(*note, Qt::Key_Minus);
    EXPECT_EQ(note->lblPrice->font().pointSizeF(), 1);
    press(*note, Qt::Key_End);
    EXPECT_TRUE(note->isUnloaded());
}

TEST_F(Sticky, StaysWhereItIsWhenItsSizeChanges)
{
    const QPoint place(300, 200);
    QCursor::setPos(place);
    for (const int key : {Qt::Key_V, Qt::Key_Equal, Qt::Key_H, Qt::Key_Minus}) { // It depends on the moment.
        open();
        ASSERT_TRUE(QTest::qWaitForWindowExposed(note.get()));
        press(*note, key);
        QTest::qWait(50); // The window manager answers.
        EXPECT_EQ(note->pos(), place) << key;
    }
}

TEST_F(Sticky, IsDraggedByItsPriceAndClosedByADoubleClick)
{
    open();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(note.get()));
    const QPoint before = note->pos(), grip = note->lblPrice->geometry().center(), way(40, 25);
    QTest::mousePress(note->windowHandle(), Qt::LeftButton, {}, grip);
    QTest::mouseMove(note->windowHandle(), grip + way);
    QTest::mouseRelease(note->windowHandle(), Qt::LeftButton, {}, grip);
    waitFor([&] { return note->pos() == before + way; });
    QTest::mouseDClick(note->windowHandle(), Qt::LeftButton, {}, grip);
    EXPECT_TRUE(note->isUnloaded());
}

}
