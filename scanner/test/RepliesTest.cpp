#include "platform/text/Numbers.h"
#include "scanner/replies/DayLines.h"
#include "scanner/replies/frmTime.h"
#include "scanner/test/Watching.h"

namespace {

using namespace testing;
using server::Fault;

constexpr std::int64_t open = server::sampleDay * 1440 + 555; // 29160555

struct Replying : Scanner {
    Replying() : Scanner({.at = "10:20", .stocks = 20}) {}

    /// Rows as a file holds them, the newest first.
    drows rowsOf(const std::vector<dRow>& newestFirst)
    {
        std::vector<std::string> records;
        for (const dRow& row : newestFirst)
            records.push_back(row.Record());
        files::replaceLines(folder / "rows", records);
        drows rows(suite);
        rows.LoadFileForChart(folder / "rows", 1);
        return rows;
    }
    std::vector<std::string> reply(const std::string& name) { return lines(suite.config.fireDir() + name); }
    std::vector<server::Bar> minutes(std::string_view name)
    {
        return server.market().minutesUntil(*server.market().find(name), server.now());
    }
};

TEST_F(Replying, TheLinesOfADearStockThatBeganLateAndPaused)
{
    const drows rows = rowsOf({{open + 6, 200010, 200030, 199990, 200020.5, 5},
                               {open + 4, 200000, 200015, 199995, 200010, 3},
                               {open + 3, 200005, 200030, 199990, 200000, 12},
                               {open - 1100, 1, 900000, 1, 1, 1}});
    EXPECT_EQ(scanner::backFillLine("S", rows, 556), "S&&200005'200005'200005'0'0~200005'200005'200005'0'0~"
                                                     "200000'200030'199990'12'12~200010'200015'199995'3'15~"
                                                     "200010'200010'200010'0'15~200020.5'200030'199990'5'20~"
                                                     "&&29160558&&29160558");
    EXPECT_EQ(scanner::quoteLine("S", rows), "S,200005,200030,199990,200020.5,20,0,29160561,29160561,29160561");
    EXPECT_EQ(scanner::levelsLine("S", rows, {45}, 556), "S,200030,199990");
    EXPECT_EQ(scanner::levelsLine("S", rows, {4, true}, 556), "S,200010,200010");
}

TEST_F(Replying, StocksWithoutBarsOfTheDayCostTheOthersNothing)
{
    server.fail("/public/chart/ACC.NS", Fault::status(404));
    files::replaceLines(path("SBIN", 1), {dRow{open + 1441, 1, 1, 1, 1, 1}.Record()});
    EXPECT_THAT(run("BACKFILL|0"), ElementsAre(StartsWith("Backfilled, but 1 stock failed. ACC: ")));
    EXPECT_THAT(run("UPDATEDB2|NULL"), IsEmpty());
    EXPECT_THAT(run("BPSP|1"), ElementsAre(StartsWith("BP & SP Loaded, but 1 stock failed. ACC: ")));
    EXPECT_THAT(started.rest(),
                UnorderedElementsAre("Brackmoor BACKFILL|0", "Brackmoor UpdateDB2|0", "Brackmoor LOADBPSP|0"));

    // Never traded, last traded yesterday, and with a bar of tomorrow.
    for (const std::string name : {"SUPTA", "NIRVANA", "SBIN"}) {
        EXPECT_THAT(reply("back1.txt"), Not(Contains(StartsWith(name))));
        EXPECT_THAT(reply("quotes.txt"), Not(Contains(StartsWith(name))));
        EXPECT_THAT(reply("bpsp.txt"), Contains(name + ",0,100000"));
    }
    for (const char* file : {"back1.txt", "quotes.txt", "bpsp.txt"})
        EXPECT_THAT(reply(file), Contains("ACC")) << "The main program keeps what it has";
    EXPECT_THAT(reply("back1.txt"), SizeIs(1 + 17));
    EXPECT_THAT(files::read(folder / "fire/back1.txt"), AllOf(StartsWith("\r\n"), Not(EndsWith("\n"))));
    EXPECT_THAT(reply("quotes.txt"), SizeIs(17));
    EXPECT_THAT(reply("bpsp.txt"), SizeIs(20));
    EXPECT_NEAR(text::strictNumber(setting("1")), open + 65, 1);
}

TEST_F(Replying, NoReplyWhenEveryStockFailsOrTheNetworkIsDead)
{
    const auto expectFailure = [&](const char* why) {
        files::replace(folder / "fire/quotes.txt", "old");
        EXPECT_THAT(run("BACKFILL|0"), ElementsAre(AllOf(StartsWith("Error Backfilling. Please"), HasSubstr(why))));
        EXPECT_THAT(run("BPSP|1"), ElementsAre(AllOf(StartsWith("zorv - BPSP - Error - "), HasSubstr(why))));
        EXPECT_THAT(run("UPDATEDB2|NULL"), IsEmpty());
        EXPECT_THAT(run("^SENSEX|5"), IsEmpty());
        EXPECT_THAT(reply("quotes.txt"), IsEmpty());
        EXPECT_THAT(reply("^SENSEX.txt"), ElementsAre(StartsWith("ERROR - ")));
        EXPECT_FALSE(files::exists(folder / "fire/back1.txt") || files::exists(folder / "fire/bpsp.txt"));
        EXPECT_THAT(started.rest(), IsEmpty());
    };
    server.fail("*", Fault::status(404));
    expectFailure("20 stocks failed");
    server.heal();
    server.fail("*", Fault::status(503));
    expectFailure("no more stocks were asked for");
    server.stop();
    expectFailure("no more stocks were asked for");
}

TEST_F(Replying, FromTheOpenOnYesterdaysMinutesStandForNoneOfToday)
{
    for (const Script& stock : scripts) {
        files::replaceLines(path(stock.iName, 1), {dRow{open - 1400, 1, 1, 1, 1, 1}.Record()});
        server.fail("/public/chart/" + text::replace(suite.common.GetYahooSymbol(stock.iName), "%26", "&"),
                    Fault::body(R"({"meta":{},"indicators":{"quote":[{}]}})"));
    }
    for (const char* command : {"BACKFILL|0", "BPSP|1"})
        EXPECT_THAT(run(command), ElementsAre(HasSubstr("There are no minutes of 11-Jun."))) << command;
    EXPECT_THAT(started.rest(), IsEmpty());

    server.setTime("09:00");
    startDay();
    EXPECT_THAT(run("BACKFILL|0"), IsEmpty());
    EXPECT_THAT(reply("back1.txt"), SizeIs(1 + 20));
}

struct ReplyingOverNight : Watching {
    ReplyingOverNight() : Watching({.at = "10:20", .stocks = 20}) {}
};

TEST_F(ReplyingOverNight, ARunThatSleptIntoTheNextDayGivesNoReply)
{
    const std::string last = "/public/chart/" + suite.common.GetYahooSymbol(scripts.Item(scripts.Count()).iName);
    server.fail(last, Fault::stall(std::chrono::milliseconds(500)), 1);
    send("BPSP|1");
    waitFor([&] { return server.count(last) > 0; });
    server.setTime(server.now() + std::chrono::hours(24));
    clock.set(clock.now() + std::chrono::hours(24));
    waitFor([&] { return !told().empty(); });
    EXPECT_THAT(told(), ElementsAre(HasSubstr("Old prices: this window is of 11-06.")));
    EXPECT_FALSE(files::exists(folder / "fire/bpsp.txt"));
    EXPECT_THAT(started.rest(), IsEmpty());
}

TEST_F(Replying, LevelsUpToTheChosenTimeFromFilesThatReachIt)
{
    server.setTime("09:40");
    run("BPSP|1");
    server.setTime("10:20");
    started.rest();

    auto boxes = start(process("BPSP|0"));
    press(dialog("Time"), Qt::Key_Escape);
    answerOf(boxes);
    EXPECT_THAT(started.rest(), IsEmpty());

    boxes = start(process("BPSP|0"));
    auto& time = static_cast<scanner::frmTime&>(dialog("Time"));
    EXPECT_EQ(time.txtTime->count(), 4);
    EXPECT_EQ(time.txtTime->currentText().toStdString(), "10:00 AM");
    time.txtTime->setCurrentIndex(3);
    click(time, "OK");
    EXPECT_THAT(answerOf(boxes), IsEmpty());
    server::Bar hour;
    for (const server::Bar& bar : minutes("SBIN"))
        hour = bar.date <= open + 60 ? server::joined(hour, bar) : hour;
    EXPECT_THAT(reply("bpsp.txt"), Contains("SBIN," + text::fromNumber(hour.high) + "," + text::fromNumber(hour.low)));
}

TEST_F(Replying, BeforeTheFirstTimeThereIsNothingToConfirm)
{
    suite.config.ServerTime = open + 14;
    scanner::frmTime time(suite);
    EXPECT_EQ(time.txtTime->count(), 0);
    EXPECT_FALSE(button(time, "OK").isEnabled());
}

TEST_F(Replying, TheSensexFile)
{
    run("^SENSEX|5");
    const server::Bar bar = server.market().days(*server.market().find("^SENSEX"), server::sampleDay - 1, 1).front();
    const std::string yesterday = text::join({"10-Jun-2025", text::fromNumber(bar.open), text::fromNumber(bar.high),
                                              text::fromNumber(bar.low), text::fromNumber(bar.close), "0"},
                                             ",");
    EXPECT_THAT(reply("^SENSEX.txt"), ElementsAre("Date,Open,High,Low,Close,Volume", StartsWith("05-Jun-2025,"), _, _,
                                                  yesterday, StartsWith("11-Jun-2025,")));
    EXPECT_THAT(started.rest(), IsEmpty());
}

}
