#include <gmock/gmock.h>

#include "main/handover/Replies.h"
#include "main/handover/SaveFiles.h"
#include "main/hooks/Hooks.h"
#include "main/test/MainWindowTest.h"
#include "shared/stock/DataFiles.h"
#include "shared/stock/PriceTime.h"

using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

struct HandOverTest : MainWindowTest {
    HandOverTest() { open(); }

    std::string fire(const std::string& name) const { return suite.config.fireDir() + name; }
    void reply(const std::string& file, const std::string& content, const std::string& word)
    {
        files::replace(fire(file), content);
        screen.boxes.clear();
        send(word + "|0");
    }
    std::string minuteAt(int sinceOpen) const { return std::to_string(suite.config.Files123OpenTime() + sinceOpen); }

    Script& sbin = scripts.Item("SBIN");
};

}

TEST_F(HandOverTest, AnotherProgramReadsTheLivePrices)
{
    send("SAVE");
    EXPECT_TRUE(datafiles::areWhole(files::read(fire("dtessap")), files::read(fire("wtessap"))));
    Scripts read(suite);
    read.LoadFiles();
    ASSERT_EQ(read.Count(), scripts.Count());
    for (const Script& stock : scripts) {
        EXPECT_EQ(read.Item(stock.iName).Price, stock.Price) << stock.iName;
        EXPECT_EQ(read.Item(stock.iName).weeklyFilesRow(), stock.weeklyFilesRow());
    }
    EXPECT_EQ(PriceTime(suite, read).text(), "10:30");

    EXPECT_TRUE(SaveFiles(program, "^NIFTY"));
    EXPECT_EQ(files::read(fire("wtessap^NIFTY.w.in")), scripts.Item("^NIFTY").weeklyFilesRow() + "\r\n");
    scripts.Add("/../x", "/../x");
    EXPECT_THROW(SaveFiles(program, "/../x"), Error);
    EXPECT_THROW(SaveFiles(program, "NOBODY"), Error);
    EXPECT_FALSE(files::exists(fire("dtessapNOBODY.d.in")));

    events::runToEnd(UpdateNewFiles(suite));
    read.LoadFiles();
    EXPECT_EQ(PriceTime(suite, read).text(), "") << "The morning's have the last close.";
    events::runToEnd(UpdateEODFiles(suite));
    read.LoadFiles();
    EXPECT_EQ(PriceTime(suite, read).text(), "10-06 15:30");
}

TEST_F(HandOverTest, AStartOnSavedFilesShowsTheSameFigures)
{
    auto figures = [&] {
        std::vector<std::string> cells;
        for (Period period : {Period::weekly, Period::daily}) {
            window->showPeriod(period);
            for (const desktop::ListRow& row : lv->rows())
                for (int column = 0; column < lv->columnCount(); ++column)
                    cells.push_back(row.key() + " " + lv->column(column).caption + " " + row.text(column));
        }
        return cells;
    };
    const std::vector<std::string> before = figures();
    for (int start = 0; start < 2; ++start) {
        SaveFiles(program);
        scripts.LoadFiles();
        open();
    }
    EXPECT_THAT(figures(), testing::ContainerEq(before));
}

TEST_F(HandOverTest, RecordsThatAreNotThoseOfTheFilesAreNeverSaved)
{
    const std::string before = files::read(fire("dtessap"));
    suite.config.Simulating = true;
    EXPECT_FALSE(SaveFiles(program));
    suite.config.Simulating = false;

    events::Tasks tasks;
    program.hooks.closing.run(tasks, Ending::updateFiles);
    EXPECT_FALSE(SaveFiles(program));
    open();
    EXPECT_EQ(program.savingHeld, 0);

    while (scripts.Count() > 0)
        scripts.Remove(1);
    EXPECT_FALSE(SaveFiles(program));
    EXPECT_EQ(files::read(fire("dtessap")), before);
}

TEST_F(HandOverTest, ABackfillFillsTheMinutesAndIsKeptOnceTheDayIsOver)
{
    auto line = [&](const std::string& price, int day = 0) {
        return "SBIN&&~" + price + "'" + price + "'" + price + "'10'10&&" + minuteAt(1 + day * 1440) + "&&" +
               minuteAt(2 + day * 1440) + "\r\n   \r\n";
    };
    reply("back1.txt", line("101"), "BACKFILL");
    EXPECT_EQ(sbin.Prices(1), 101);
    EXPECT_EQ(sbin.LowTime(0, 0), 917);
    EXPECT_EQ(status(), "Backfilled successfully...");
    EXPECT_FALSE(wholeDayIsBackFilled(program));
    reply("back1.txt", "\r\nSBIN\r\nM&M", "BACKFILL");
    EXPECT_EQ(sbin.Prices(1), 101);
    EXPECT_EQ(status(), "Backfilled, but 2 stocks failed");

    suite.config.ServerTime = suite.config.Files123CloseTime() + 1;
    struct Case {
        std::string reply;
        const char* fault;
        double price, kept;
    };
    const Case cases[] = {
        {line("102"), "", 102, 102},
        {line("103"), "", 103, 103}, // A fresh one replaces it.
        {line("106") + "M&M\r\n", "", 106, 103},
        {line("104") + "NOBODY&&&&0&&0\r\n" + line("1"), "Error Backfilling - ", 104, 103},
        {line("105", -1), "There are no minutes of 11-Jun-2025 yet", 103, 103},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.reply);
        reply("back1.txt", each.reply, "BACKFILL");
        EXPECT_EQ(sbin.Prices(1), each.price);
        EXPECT_THAT(screen.boxes.empty() ? "" : screen.boxes.back().text, HasSubstr(each.fault));
        EXPECT_TRUE(wholeDayIsBackFilled(program));
        readWholeDay(program);
        EXPECT_EQ(sbin.Prices(1), each.kept);
    }
    ++suite.config.Files123Date;
    EXPECT_FALSE(wholeDayIsBackFilled(program));
}

TEST_F(HandOverTest, BuyAndSellPricesReachTheRowsAndTheFilesOnce)
{
    reply("bpsp.txt", "SBIN,801.5,790\r\nM&M,1\r\n", "LOADBPSP");
    EXPECT_THAT(screen.boxes.at(0).text, HasSubstr("too few fields"));
    EXPECT_EQ(lv->find("SBIN")->text(lv->column("BP")), "801.50");
    EXPECT_FALSE(scripts.Item("M&M").Force);
    EXPECT_TRUE(files::exists(fire("bpsp.txt")));

    suite.config.Simulating = true;
    reply("bpsp.txt", "SBIN," + text::fromNumber(sbin.Price / 2) + ",790\r\n", "LOADBPSP");
    EXPECT_TRUE(files::exists(fire("bpsp.txt"))) << "nothing was saved";
    suite.config.Simulating = false;
    send("LOADBPSP");
    EXPECT_EQ(lv->find("SBIN")->text(lv->column("BP%")), "100.00%");
    EXPECT_FALSE(sbin.Force);
    EXPECT_EQ(status(), "BP & SP Loaded....");
    EXPECT_THAT(files::read(fire("dtessap")), HasSubstr(sbin.dailyFilesRow()));
    EXPECT_THAT(screen.boxes, IsEmpty());

    send("LOADBPSP");
    EXPECT_EQ(screen.boxes.at(0).text, "Please create file first and then Load");

    reply("bpsp.txt", "SBIN\r\nM&M,700,600\r\n", "LOADBPSP");
    EXPECT_EQ(sbin.SP, 790);
    EXPECT_EQ(status(), "BP & SP Loaded, but 1 stock failed");
}

TEST_F(HandOverTest, QuotesTellWhenHighsAndLowsWereMade)
{
    window->showRow(scripts.Item("M&M"), false);
    const std::string times = ",0,0,0,0,0," + minuteAt(5) + "," + minuteAt(70) + "," + minuteAt(25) + ",0\r\n";
    reply("quotes.txt", "M&M" + times + "\r\nSBIN" + times, "UpdateDB2");
    EXPECT_EQ(lv->find("SBIN")->toolTip(), "1025, 940");
    EXPECT_EQ(scripts.Item("M&M").xOpenBrokenTime, suite.config.Files123OpenTime() + 5);
    EXPECT_EQ(status(), "Background Refreshed. You Can run Intra Scanner");

    reply("quotes.txt", "", "UpdateDB2");
    EXPECT_THAT(screen.boxes, IsEmpty());
    reply("quotes.txt", "SBIN" + times + "NOBODY" + times, "UpdateDB2");
    EXPECT_THAT(screen.boxes.at(0).text, HasSubstr("Error Line - 2"));
}
