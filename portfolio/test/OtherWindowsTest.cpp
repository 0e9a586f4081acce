// The import window, the trackers and the paper trades.

#include "platform/spreadsheet/test/Workbooks.h"
#include "portfolio/imports/frmImportManager.h"
#include "portfolio/paper/frmPaper.h"
#include "portfolio/positions/frmPosition.h"
#include "portfolio/test/Fixture.h"
#include "portfolio/trackers/frmTracker.h"
#include "testing/FileChooser.h"

using namespace portfolio;
using namespace std::chrono_literals;
using desktop::qt;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

struct Imports : Portfolio {
    frmImportManager& openManager()
    {
        db().Cn().execute("insert into ports values (40000, 'LONG TERM')");
        files::makeFolder(folder / "books");
        frmBox& boxes = open();
        chooseGroup(boxes, "LONG TERM");
        command(boxes, "mnuImport");
        return newest<frmImportManager>();
    }
    void write(const std::string& name, const Names& trades)
    {
        std::string csv = "symbol,isin,trade_date\n";
        for (const std::string& line : trades)
            csv += line + ",1,2025-06-02T10:00:00\n";
        files::replace(folder / ("books/" + name), csv);
    }
    void load(const std::string& name, const char* line = "mnuOpen")
    {
        window.menus()(line).click();
        chooseFile(folder / ("books/" + name));
        waitFor([&] { return window.isIdle(); });
    }

    frmImportManager& window = openManager();
};

TEST_F(Imports, AWorkbookHasTheTradesOfItsCsv)
{
    files::copy(bridgeFolder() + "/" + spreadsheet::bridgeProgram, folder / "fox/tupka-calc");
    std::filesystem::permissions(folder / "fox/tupka-calc", std::filesystem::perms::owner_all);
    constexpr int trades = 1100;
    spreadsheet::Rows sheet(15);
    sheet[6] = {"", "Client ID", "AB1234"};
    sheet[14] = {"", "Symbol", "ISIN", "Trade Date"};
    Names lines;
    for (int trade = 0; trade < trades; ++trade) {
        // Brokers write dates and ids as texts; a spreadsheet that saves them makes values of them.
        const bool typed = trade % 2;
        const std::string name = trade == 3 ? "A FUND WITH A LONG NAME" : "ACC-BE";
        const std::string side = trade == 5 ? "sell" : "buy";
        const std::int64_t id = 1100000012345678 + trade;
        auto either = [typed](spreadsheet::Cell value, std::string words) { return typed ? value : words; };
        lines.push_back(name + ",IN,2025-06-02,NSE,EQ,EQ," + side + ",false,2.25,250.1234," + std::to_string(id));
        sheet.push_back({"", name, "IN", either(text::moment(2025, 6, 2), "2025-06-02"), "NSE", "EQ", "EQ",
                         text::upper(side), "false", 2.25, 250.1234, either(double(id), std::to_string(id)), 1.0,
                         either(text::moment(2025, 6, 2, 10), "2025-06-02T10:00:00")});
    }
    auto listed = [this] {
        Names all;
        for (const desktop::ListRow& row : window.lv->rows())
            for (int column = 0; column < TradeBookFile::columns; ++column)
                all.push_back(row.text(column));
        return all;
    };
    write("tradebook-AB1234-EQ.csv", lines);
    load("tradebook-AB1234-EQ.csv");
    const Names fromCsv = listed();

    files::remove(folder / "books/tradebook-AB1234-EQ.csv");
    window.menus()("mnuOpen").click();
    chooseFile(writeWorkbook(folder / "books/trades.xlsx", {{"Equity", sheet}}));
    waitLong([&] { return window.isIdle(); });
    EXPECT_EQ(status(window), "Excel Rows: 1100 & ListCount: 1099. 1 file(s) loaded");
    EXPECT_EQ(listed(), fromCsv);
    EXPECT_THAT(lastMessage(), StartsWith("Found Sell trade in trades.xlsx"));
}

TEST_F(Imports, AFolderImportedTwiceAddsNothing)
{
    write("tradebook-AB1234-EQ.csv",
          {"ACC,IN,2025-06-02,NSE,EQ,EQ,buy,false,40000,250,9007199254740993",
           "ACC,IN,2025-06-02,NSE,EQ,EQ,sell,false,1,250,5", "ACC,IN,2025-06-02,NSE,EQ,EQ,sell,false,1,250,6",
           "ACC,IN,2025-06-02,NSE,EQ,EQ,buy,false,1,333.4,9007199254740992"});
    write("plain.csv", {"SBIN,IN,2025-06-03,NSE,EQ,EQ,buy,false,1,1,9007199254740993",
                        "SBIN,IN,2025-06-03,NSE,EQ,EQ,buy,false,1,1,9007199254740993"});
    load("plain.csv");
    EXPECT_EQ(status(window), "Excel Rows: 6 & ListCount: 4. 2 file(s) loaded");
    EXPECT_EQ(screen.boxes.size(), 2u) << "one question for the folder, one for the file with sales";
    command(window, "mnuImport");
    EXPECT_EQ(status(window), "Processed 3 of 4");
    EXPECT_EQ(dynamic_cast<frmBox&>(*desktop::loadedWindows().front()).lv->count(), 3);
    EXPECT_EQ(value("select group_concat(pid || ' ' || account || ' ' || closeprice) from trades"),
              "40000 LONG TERM 100.0,40000 AB1234 800.0,40000 AB1234 1100.0");
    load("plain.csv");
    command(window, "mnuImport");
    EXPECT_EQ(status(window), "Processed 0 of 4");

    write("a-NEW.csv", {"NEW,IN,2025-06-04,NSE,EQ,EQ,buy,false,1,1,1"});
    files::move(folder / "books/plain.csv", folder / "books/plain-XY9.csv");
    load("a-NEW.csv");
    command(window, "mnnuUpdateAccount");
    EXPECT_EQ(value("select account from trades where iname = 'SBIN'"), "XY9");
    EXPECT_EQ(rowOf(*window.lv, "NEW").color(0), desktop::noColor) << "is not stored, and can be read";
    command(window, "mnuHighlightDuplicate");
    EXPECT_EQ(status(window), "4 of 5 duplicates found...");
    command(window, "mnuRemoveHighlighted");
    EXPECT_THAT(rows(window.lv), ElementsAre("NEW"));
    command(window, "mnuImport");
    command(window, "mnuRemoveDuplicates");
    EXPECT_THAT(rows(window.lv), IsEmpty());
}

TEST_F(Imports, ABadRowStoresNothingAndStopEmptiesTheList)
{
    write("book.csv", {"ACC,IN,2025-06-02,NSE,EQ,EQ,buy,false,1,1,1", "ACC,IN,2025-06-02,NSE,EQ,EQ,sell,false,1,1,2",
                       "ACC,IN,2025-06-02,NSE,EQ,EQ,buy,false,1,1,"});
    load("book.csv");
    command(window, "mnuImport");
    EXPECT_THAT(lastMessage(), HasSubstr("is no trade id"));
    EXPECT_EQ(value("select count(*) from trades"), "0");
    screen.answer = false;
    load("book.csv");
    EXPECT_EQ(status(window), "File Load Cancelled...");
    EXPECT_THAT(rows(window.lv), IsEmpty());
}

TEST_F(Imports, Merge)
{
    files::replace(folder / "books/merge.csv",
                   "heading\nACC,02-Jun-2025,3,250,9,1,ME\nACC,02-Jun-2025,4,250,9,1,ME\n\n");
    load("merge.csv", "mnuLoadFile");
    command(window, "mnuMergeSave");
    EXPECT_EQ(value("select sum(quantity) from trades where pid = 0 and account = 'ME' and tradedate = 20241"), "7");
}

using Trackers = Portfolio;

TEST_F(Trackers, TrackRefreshAndRank)
{
    for (const char* name : {"SLOW", "FAST", "DOWN", "FUT2"})
        db().addPosition(bought(name, 1, 1));
    quote({{"SLOW.NS", 100}, {"FAST.NS", 200}, {"DOWN.NS", 200}});
    frmBox& boxes = open();
    command(boxes, "mnuTrackFromHere", {"5.5"});
    EXPECT_EQ(lastMessage(), "Please enter tracker number between 1 and 5");
    command(boxes, "mnuViewByNames");
    chooseGroup(boxes, "SLOW");
    command(boxes, "mnuTrackFromHere", {"1"});
    EXPECT_EQ(lastMessage(), "Please select All and try again");
    EXPECT_THAT(server.requests(quotePage), IsEmpty()) << "nobody waits for quotes to read that";
    chooseGroup(boxes, "ALL");
    command(boxes, "mnuTrackFromHere", {"1"});
    server.clearLog();
    auto& window = open<frmTracker>("#TRACKER1");
    command(window, "mnuAddNewStock", {"A LONG FUND NAME"});
    command(window, "mnuAddNewStock", {"slow"});
    EXPECT_EQ(lastMessage(), "slow Stock Name already exists");

    quote({{"SLOW.NS", 109}, {"FAST.NS", 450}, {"DOWN.NS", 150}});
    clock.set(clock.now() - 9h); // another time zone
    command(window, "mnuRefresh");
    EXPECT_EQ(status(window), "2025-06-11 10:30:00");
    EXPECT_THAT(server.requests(quotePage).at(0).query, StartsWith("symbols=DOWN.NS,FAST.NS,SLOW.NS,&"));
    const int gain = window.lv->column("p1%");
    window.lv->onHeaderClick(gain);
    clock.advance(11s);
    window.lv->onHeaderClick(gain);
    command(window, "mnuRankHere", {"1"});
    EXPECT_THAT(rows(window.lv, {"enChange%", "r1", "d1", "p1", "p1%"}),
                ElementsAre("FAST 12.50% 1 2025-06-11 200.00 125.00%", "SLOW 12.50% 2 2025-06-11 100.00 9.00%",
                            "DOWN 12.50% 3 2025-06-11 200.00 -25.00%", "A LONG FUND NAME     "));

    command(window, "mnuTrackHere", {"2"});
    window.menus()("mnuClearTracker").click();
    type(dialog("Tupka"), "1");
    press(dialog("Tupka"), Qt::Key_Return);
    waitFor([&] { return clock.advance(1s), window.isIdle(); });
    EXPECT_EQ(value("select count(d1) || ' ' || sum(p2) from tracker1"), "0 709.0");
}

TEST_F(Trackers, APointAsksForQuotesAndTakesTheirDay)
{
    for (const char* name : {"ACC", "NIRVANA"})
        db().addPosition(bought(name, 1, 1));
    db().storePrices({{"ACC", {100, 0, sampleDay - 1}}}, box::NewNames::skip);
    const char* stored = "select group_concat(iname || ' ' || (p1 > 0) || ' ' || (d1 - 20250)) from tracker1";
    frmBox& boxes = open();
    server.fail(quotePage, server::Fault::status(500));
    command(boxes, "mnuTrackFromHere", {"1"});
    EXPECT_THAT(status(boxes), StartsWith("No quotes came"));
    EXPECT_EQ(value("select count(*) from tracker1"), "0");
    server.heal();
    command(boxes, "mnuTrackFromHere", {"1"});
    EXPECT_EQ(value(stored), "NIRVANA 1 -1,ACC 1 0") << "one has not traded today";

    auto& window = open<frmTracker>("#TRACKER1");
    server.nextDay();
    server.setTime("10:30");
    EXPECT_TRUE(events::runToEnd(suite.config.Start()));
    suite.config.StoreDaysValues();
    server.fail(quotePage, server::Fault::status(500));
    command(window, "mnuTrackHere", {"1"});
    EXPECT_EQ(value(stored), "NIRVANA 1 -1,ACC 1 0");
    server.heal();
    command(window, "mnuTrackHere", {"1"});
    EXPECT_EQ(value(stored), "NIRVANA 1 1,ACC 1 1");
}

TEST_F(Trackers, OpenWithTheTimeOfTheirPrices)
{
    db().addPosition(bought("ACC", 1, 1));
    for (const Tracker tracker : {Tracker::portfolio, Tracker::market})
        db().addToTracker("ACC", tracker);
    quote({{"ACC.NS", 109}});
    const auto opened = [this](const char* word) { return status(open<frmTracker>(word)); };
    const auto refreshAt = [this](const char* time, ListWindow& window, const char* line) {
        server.setTime(time);
        clock.set(server.now());
        command(window, line);
    };
    EXPECT_EQ(opened("#TRACKER1"), "");
    frmBox& boxes = open();
    refreshAt("10:30", boxes, "mnuRefreshUsingYahoo");
    refreshAt("11:30", open<frmTracker>("#TRACKER1"), "mnuRefresh");
    clock.advance(1h);
    EXPECT_EQ(opened("#TRACKER1"), "2025-06-11 11:30:00");
    EXPECT_EQ(opened("#TRACKER2"), "2025-06-11 10:30:00") << "the other one's refresh brought it no prices";
    refreshAt("12:30", boxes, "mnuRefreshUsingYahoo");
    EXPECT_EQ(opened("#TRACKER1"), "2025-06-11 12:30:00");
}

TEST_F(Trackers, AnEmptyOneOfTheMarketTakesAllStocks)
{
    for (auto [id, path] : {std::pair("id=11", suite.config.DailyFile()), {"id=12", suite.config.WeeklyFile()}})
        events::runToEnd(suite.request.GetTextInFile(suite.config.aspUrl() + "getfile.php", id, path, 60));
    auto& window = open<frmTracker>("#TRACKER2");
    command(window, "mnuTrackHere", {"1"});
    EXPECT_EQ(window.lv->count(), scripts.Count());
    EXPECT_EQ(rowOf(*window.lv, "ACC").text(window.lv->column("p1")), text::fixed(marketPrice("ACC"), 2));
    EXPECT_EQ(status(open<frmTracker>("#TRACKER2")), "2025-06-11 10:30:00");

    db().Cn().execute("delete from tracker2");
    clock.advance(1h);
    server.fail("*", server::Fault::errorPage());
    command(window, "mnuTrackHere", {"1"});
    EXPECT_EQ(lastMessage(), "The server sent no prices");
    EXPECT_EQ(value("select count(*) from tracker2"), "0") << "at the prices of an hour ago";
}

struct Paper : Portfolio {
    frmPaper& openPaper()
    {
        command(open(), "mnuPaperTrades");
        return newest<frmPaper>();
    }
    template <class Change>
    void fillIn(frmPaper& window, const char* line, const char* caption, Change change)
    {
        window.menus()(line).click();
        auto& form = dynamic_cast<frmPosition&>(dialog(caption));
        change(form);
        click(form, "&OK");
        waitFor([&] { return window.isIdle(); });
    }
};

TEST_F(Paper, ATradeEditedTwiceKeepsItsPriceAndDays)
{
    frmPaper& window = openPaper();
    fillIn(window, "mnuNew", "New Position", [](frmPosition& form) {
        form.txtName->setText(qt("ACC"));
        form.txtTradePrice->setText(qt("100.1234"));
        form.txtCloseDate->setText(qt("30"));
    });
    for (const char* quantity : {"2", "3"})
        fillIn(window, "mnuEdit", "Edit Position", [&](frmPosition& form) { form.txtQuantity->setText(qt(quantity)); });
    EXPECT_EQ(value("select group_concat(quantity || ' ' || tradeprice || ' ' || closedays) from paper"),
              "3.0 100.1234 30");
    EXPECT_THAT(rows(window.lv, {"enLTP", "enGain", "enCloseDays", "en50DMAPerc"}), ElementsAre("ACC   30 "));
    fillIn(window, "mnuEdit", "Edit Position", [this](frmPosition& form) {
        db().Cn().execute("update paper set quantity = 5");
        form.txtTradePrice->setText(qt("1"));
    });
    EXPECT_EQ(value("select quantity || ' ' || tradeprice from paper"), "5.0 100.1234");
    command(window, "mnnuDelete");
    EXPECT_EQ(value("select count(*) from paper"), "0");
}

TEST_F(Paper, AnIndexIsPricedAndWithoutAPriceThereAreNoFigures)
{
    for (const char* name : {"^BANKNIFTY", "^NIFTY", "NOQUOTE"})
        db().UpdatePaperTrade(bought(name, 1, 100));
    files::writeIni(folder / "fox/yo-mapping.ini", "Settings", "^BANKNIFTY", "^BANKNIFTY.BO"); // by an older version
    frmPaper& window = openPaper();
    const std::vector<std::string_view> cells{"enLTP", "enGain", "enGainPerc", "enLDCPerc"};
    const auto none = ElementsAre("NOQUOTE    ", "^NIFTY    ", "^BANKNIFTY    ");
    EXPECT_THAT(rows(window.lv, cells), none);
    command(window, "mnuRefresh");
    EXPECT_THAT(rows(window.lv, {"enLTP"}), ElementsAre("NOQUOTE ", "^NIFTY " + text::fixed(marketPrice("^NIFTY"), 2),
                                                        "^BANKNIFTY " + text::fixed(marketPrice("^BANKNIFTY"), 2)));
}

TEST_F(Paper, QuotesComeBackFromTheCacheAndStayOutOfTheDatabase)
{
    for (const trade& position : {bought("ACC", 10, 100), bought("ACC", 30, 200), bought("A FUND NAME", 1, 1)})
        db().UpdatePaperTrade(position);
    frmPaper& window = openPaper();
    quote({{"ACC.NS", 190}});
    clock.set(clock.now() - 9h); // another time zone
    command(window, "mnuRefresh");
    clock.advance(1h);
    command(window, "mnuGroupByName");
    EXPECT_EQ(status(window), "11-Jun-2025 10:30:00");
    EXPECT_THAT(rows(window.lv, {"enQuantity", "enTradePrice", "enGain"}),
                ElementsAre("A FUND NAME 1 1.00 ", "ACC 40 175.00 600.00"));
    EXPECT_EQ(window.lv->row(1).color(0), GridColors().BlueColor);
    EXPECT_EQ(server.count(quotePage), 1);
    EXPECT_EQ(value("select count(*) from stocks"), "0");
    window.lv->setCurrent(window.lv->row(1));
    command(window, "mnnuDelete");
    EXPECT_EQ(value("select group_concat(iname) from paper"), "A FUND NAME");
}

}
