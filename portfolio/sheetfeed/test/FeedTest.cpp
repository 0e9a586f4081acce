// The feed's window with a real LibreOffice. Its start is what takes the time, so a test tells a whole story.

#include "portfolio/sheetfeed/frmTupka.h"

#include <QAbstractButton>
#include <csignal>

#include "platform/files/Zip.h"
#include "platform/spreadsheet/test/Workbooks.h"
#include "portfolio/test/Fixture.h"
#include "server/market/DataFiles.h"
#include "testing/FileChooser.h"

namespace portfolio {

namespace {

using namespace std::chrono_literals;
using server::Fault;
using spreadsheet::Row, spreadsheet::Rows;
using testing::HasSubstr, testing::StartsWith;

struct Feed : Portfolio {
    Feed()
    {
        files::replace(suite.config.DailyFile(),
                       server::dailyFile(server.market(), sampleDay, server::Edition::evening));
        files::replace(suite.config.WeeklyFile(),
                       server::weeklyFile(server.market(), sampleDay, server::Edition::evening));
        EXPECT_TRUE(scripts.LoadFiles());
        suite.config.RefreshON = true;
        suite.common.WriteIniValue("ExcelFile", path, "Settings");
        window.LoadMe();
    }
    ~Feed() override
    {
        if (office.started())
            run(office.closeSpreadsheets());
    }

    template <class T>
    static T run(Task<T> task)
    {
        return events::runToEnd(std::move(task), officePatience);
    }
    std::string settled()
    {
        waitLong([&] { return window.isIdle(); });
        return window.statusBar().text(1);
    }
    std::string push(std::string_view button)
    {
        WindowDriver::button(window, button).click();
        return settled();
    }
    std::string choose(std::string_view line)
    {
        window.menus()(line).click();
        return settled();
    }
    std::string nextPass()
    {
        clock.advance(20s);
        return settled();
    }
    spreadsheet::Book book() { return run(office.open(path)); }
    Rows figures(const char* sheet, int rows, int columns) { return run(book().read(sheet, {2, 2}, rows, columns)); }

    bool fetch(Template which)
    {
        const auto answer = start(downloadTemplate(suite, which, path));
        waitFor([&] { return answer->has_value(); });
        return answer->value();
    }

    const std::string path = folder / "feed.xls";
    spreadsheet::Office office{clock, bridgeFolder(), spreadsheet::Whose::own};
    frmTupka window{sibling, office};
};

TEST_F(Feed, ADayWithTheUsersWorkbook)
{
    writeWorkbook(path, {{"config",
                          {{"#quotes"},
                           {"", "Price", "Price > 0", "\"=\" ~ Name ~ \" Open~High\"", "“12.5”", " ", "Low"},
                           {"#Highs"},
                           {"", "High"}}},
                         {"Quotes", {{"Name"}, {"ACC"}, {"sums", 7.0}, {}, {"SBIN", "", "", "", "", "mine"}}},
                         {"Bare", {{"NAME"}, {"ACC"}}},
                         {"Highs", {{"NAME"}, {"ACC"}}},
                         {"Notes", {{"text"}, {"ACC"}}}});
    auto expected = [this](Row between) {
        return Rows{{marketPrice("ACC"), "True", "=ACC Open&High", 12.5, ""},
                    between,
                    Row(5),
                    {marketPrice("SBIN"), "True", "=SBIN Open&High", 12.5, "mine"}};
    };
    push("Feed - Row By Row");
    EXPECT_EQ(push("Start Feed"), "Last: 10:30:00") << lastMessage();
    EXPECT_EQ(figures("Quotes", 4, 5), expected({7.0, "", "", "", ""}));

    server.setTime("11:30");
    push("Feed - SnapShot");
    nextPass();
    EXPECT_EQ(figures("Quotes", 4, 5), expected(Row(5)));

    for (const char* page : {"/190/feed1.php", "/190/feed2.php"})
        server.fail(page, Fault::errorPage());
    EXPECT_THAT(nextPass(), StartsWith("No new prices: "));
    server.heal();

    run(book().activate("Highs"));
    EXPECT_THAT(nextPass(), StartsWith("Last: "));
    EXPECT_EQ(figures("Highs", 1, 2), (Rows{{scripts.Item("ACC").dHigh, ""}}));
    run(book().activate("Bare"));
    EXPECT_EQ(nextPass(), "Data Configuration not found in Config Sheet");
    EXPECT_THAT(screen.boxes, testing::IsEmpty());
    choose("mnuFeedAllViewSheet");
    EXPECT_EQ(lastMessage(), "You have to Stop Feed before using this feature");

    run(book().activate("Quotes"));
    suite.config.ServerTime = suite.config.Files123CloseTime() + 2;
    for (int pass = 0; pass < 4 && suite.config.RefreshON; ++pass)
        nextPass();
    EXPECT_FALSE(suite.config.RefreshON);
    EXPECT_EQ(nextPass(), "Market Closed...");
    EXPECT_EQ(push("Start Feed"), "Market Closed...");

    screen.boxes.clear();
    run(book().write("Highs", {2, 2}, {{0.0}}));
    EXPECT_EQ(choose("mnuFeedAllViewSheet"), "Feed All Excel Sheet Done");
    ASSERT_EQ(screen.boxes.size(), 1);
    EXPECT_EQ(lastMessage(), "Data Configuration not found in Config Sheet");
    EXPECT_EQ(figures("Highs", 1, 1), (Rows{{scripts.Item("ACC").dHigh}}));

    run(book().write("Highs", {3, 1}, {{"SUPTA"}})); // has never traded
    run(book().write("Config", {4, 2}, {{"High / Price * 0"}}));
    EXPECT_EQ(push("Start Feed"), "Market Closed...");
    EXPECT_EQ(figures("Highs", 2, 1), (Rows{{0.0}, {"#N/A"}}));

    for (auto [formula, told] : {std::pair("Hihg", "Config, cell B4: "), {"High / 0", "ACC, column B: "}}) {
        run(book().write("Config", {4, 2}, {{formula}}));
        push("Start Feed");
        EXPECT_THAT(lastMessage(), HasSubstr(told));
    }
}

TEST_F(Feed, FollowsTheMarketsDay)
{
    writeWorkbook(path, {{"Config", {{"#View"}, {"", "Price"}}}, {"View", {{"NAME"}, {"ACC"}}}});
    suite.config.DOxa123Date1 = suite.config.Files123Date - 1;
    const auto sleepUntil = [this](const char* time) {
        server.setTime(time);
        clock.set(clock.now() + 1h);
    };
    const auto showsTheMarkets = [this] { return figures("View", 1, 1) == Rows{{marketPrice("ACC")}}; };

    sleepUntil("09:12");
    EXPECT_EQ(push("Start Feed"), "The market is not open yet: the feed waits");
    sleepUntil("09:20");
    EXPECT_EQ(nextPass(), "Last: 09:20:00");
    EXPECT_TRUE(showsTheMarkets());
    push("Stop Feed");

    sleepUntil("14:00");
    EXPECT_EQ(choose("mnuFeedAllViewSheet"), "Feed All Excel Sheet Done");
    EXPECT_TRUE(showsTheMarkets());
    sleepUntil("20:30");
    choose("mnuFeedAllViewSheet");
    EXPECT_EQ(lastMessage(), "The server sent no prices") << "The feed is the next day's by now";
    sleepUntil("15:40");
    EXPECT_EQ(push("Start Feed"), "Market Closed...");
    EXPECT_TRUE(showsTheMarkets());
    const int asked = server.count("*");
    EXPECT_EQ(choose("mnuFeedAllViewSheet"), "Feed All Excel Sheet Done");
    EXPECT_EQ(server.count("*"), asked) << "The closing prices are there";

    server.nextDay();
    suite.config.MarketStartTime = (sampleDay + 1) * 1440 + suite.config.MARKET_OPEN_MINUTE;
    suite.config.FlushIni();
    suite.config.GetIniSettings();
    sleepUntil("08:55");
    EXPECT_EQ(push("Start Feed"), "The market is not open yet: the feed waits");
    sleepUntil("09:11");
    EXPECT_EQ(nextPass(), "Old prices: this window is of 11-06. Today's will follow.");
    files::replace(suite.config.DailyFile(),
                   server::dailyFile(server.market(), sampleDay + 1, server::Edition::morning));
    announceFiles();
    run(book().write("View", {2, 2}, {{0.0}}));
    clock.advance(10s);
    EXPECT_EQ(nextPass(), "The market is not open yet: the feed waits");
    EXPECT_EQ(figures("View", 1, 1), (Rows{{scripts.Item("ACC").Price}})) << "the new day's records, as loaded";
    sleepUntil("10:30");
    EXPECT_EQ(nextPass(), "Last: 10:30:00");
    EXPECT_TRUE(showsTheMarkets());

    server.fail("*", Fault::status(500));
    sleepUntil("15:50");
    EXPECT_THAT(nextPass(), StartsWith("No new prices: "));
    server.heal();
    sleepUntil("20:30");
    EXPECT_EQ(nextPass(), "No new prices: The server sent no prices");
    files::replace(suite.config.DailyFile(),
                   server::dailyFile(server.market(), sampleDay + 1, server::Edition::evening));
    suite.common.WriteIniValue("SavedPricesTime", std::to_string((sampleDay + 2) * 1440 - 1), "Settings");
    EXPECT_EQ(nextPass(), "Market Closed...");
    EXPECT_TRUE(showsTheMarkets());
    const int askedByThen = server.count("*");
    clock.advance(1min);
    settled();
    EXPECT_EQ(server.count("*"), askedByThen);
}

TEST_F(Feed, OpensInTheModeThatWasChosenLast)
{
    EXPECT_FALSE(button(window, "Feed - Row By Row").isChecked());
    button(window, "Feed - Row By Row").click();
    frmTupka next(sibling, office);
    next.LoadMe();
    EXPECT_TRUE(button(next, "Feed - Row By Row").isChecked());
}

TEST_F(Feed, TheTemplateFillsAndTheFeedOutlivesCalc)
{
    ASSERT_TRUE(fetch(advancedTemplate));
    suite.config.DOxa123Date1 = suite.config.Files123Date - 1;
    EXPECT_EQ(choose("mnuFeedAllViewSheet"), "Feed All Excel Sheet Done") << lastMessage();
    for (const char* sheet : {"Today", "Levels", "Trend"}) {
        const Rows cells = run(book().read(sheet, {2, 1}, 4, 2));
        for (const Row& row : cells)
            EXPECT_EQ(row[1], spreadsheet::Cell(marketPrice(textOf(row[0])))) << sheet;
    }

    EXPECT_THAT(push("Start Feed"), StartsWith("Last: ")) << lastMessage();
    kill(-office.started(), SIGKILL);
    waitLong([&] { return !office.started(); });
    for (int pass = 1; pass <= 3; ++pass)
        EXPECT_EQ(nextPass(), "Feeding Error...");
    EXPECT_THAT(screen.boxes, testing::IsEmpty());
    for (int pass = 4; pass <= 5; ++pass)
        EXPECT_EQ(nextPass(), "Feeding Stopped...");
    ASSERT_EQ(screen.boxes.size(), 1);
    EXPECT_THAT(lastMessage(), StartsWith("Error Feeding Excel - LibreOffice is no longer running."));
}

TEST_F(Feed, OnlyAWholeTemplateReplacesTheUsersFile)
{
    ASSERT_TRUE(fetch(simpleTemplate));
    const std::string workbook = files::readBytes(path);
    const std::pair<Template, Fault> failures[] = {
        {simpleTemplate, Fault::errorPage()},
        {simpleTemplate, Fault::empty()},
        {simpleTemplate, Fault::body(workbook.substr(0, workbook.size() / 2))},
        {advancedTemplate, Fault::errorPage()},
        {advancedTemplate, Fault::body(files::zip({{"other.xls", workbook}}))},
    };
    files::replace(path, "mine");
    for (const auto& [which, fault] : failures) {
        server.heal();
        server.fail(which.zipped ? "/in99/JexExcel.zip" : "/in99/JexExcel2.xls", fault);
        EXPECT_FALSE(fetch(which));
        EXPECT_EQ(files::read(path), "mine");
    }
    server.heal();
    server.fail("/in99/JexExcel.zip", Fault::body(files::zip({{"dtessap", "x"}, {"JexExcel.xls", workbook}})));
    EXPECT_TRUE(fetch(advancedTemplate));
    EXPECT_EQ(files::readBytes(path), workbook);
    EXPECT_NE(files::read(suite.config.DailyFile()), "x");
}

TEST_F(Feed, ADownloadWantsItsCode)
{
    auto download = [this](const char* code) {
        window.menus()("mnuDownloadTemplate").click();
        desktop::Window& box = dialog("Tupka");
        type(box, code);
        press(box, Qt::Key_Return);
    };
    download("103000");
    settled();
    EXPECT_EQ(lastMessage(), "Invalid Code. Please try again");

    download("000301");
    waitFor([] { return qobject_cast<QFileDialog*>(QApplication::activeModalWidget()) != nullptr; });
    chooseFile(folder / "new");
    settled();
    EXPECT_TRUE(files::exists(folder / "new.xls"));
    EXPECT_EQ(desktop::utf8(window.findChild<QLineEdit*>()->text()), folder / "new.xls");
}

}

}
