#include "platform/desktop/StatusBar.h"
#include "platform/spreadsheet/test/Workbooks.h"
#include "portfolio/Words.h"
#include "portfolio/boxes/frmBox.h"
#include "portfolio/imports/TradeBookFile.h"
#include "portfolio/imports/frmImportManager.h"
#include "portfolio/quotes/QuoteService.h"
#include "portfolio/sheetfeed/Template.h"
#include "portfolio/sheetfeed/frmTupka.h"
#include "testing/FileChooser.h"
#include "testing/SpoiltProgram.h"

namespace {

using namespace portfolio;

struct SpoiltPortfolio : SpoiltProgram {
    SpoiltPortfolio() : SpoiltProgram(tupka, {.stocks = 12})
    {
        box db(path);
        db.addBox("Long");
        for (const char* name : {"ACC", "SBIN", "A FUND WITH A LONG NAME"}) {
            const trade position{.Pid = 1,
                                 .iname = name,
                                 .quantity = 10,
                                 .tradePrice = 90.5,
                                 .tradeDate = 20240,
                                 .status = trade::open,
                                 .closePrice = 120,
                                 .closeDays = 30};
            db.addPosition(position);
            db.UpdatePaperTrade(position);
        }
        db.storePrices({{"ACC", {100, 1.5, 20245}}, {"SBIN", {80, -1}}}, box::NewNames::add);
        db.SaveInTracker(1, {"ACC"}, Tracker::portfolio);
    }

    bool isBusy(desktop::Window& window) override
    {
        const auto* list = dynamic_cast<ListWindow*>(&window);
        return list && !list->isIdle();
    }
    spoilt::Use choosing(std::vector<const char*> entries)
    {
        return
            [=, this] { run("#PORT", [&] { std::ranges::for_each(entries, [this](auto entry) { choose(entry); }); }); };
    }

    const std::string path = folder / "boxDB.mdb";
};

TEST_F(SpoiltPortfolio, QuotesFundsAndHoldings)
{
    spoilt::page(suite, server, "/public/yahoo/v7/finance/quote", spoilt::few, choosing({"mnuRefreshUsingYahoo"}),
                 R"({"quoteResponse":{"result":[{"regularMarketPrice":101.5,"regularMarketChangePercent":1.5,)"
                 R"("regularMarketChange":2,"fiftyDayAverageChangePercent":0.1,"symbol":"ACC.NS"}],"error":null}})");
    files::writeIni(fox + "mf-mapping.ini", "Settings", "100101", "A FUND WITH A LONG NAME");
    spoilt::page(suite, server, "/public/amfi/spages/NAVAll.txt", spoilt::few, choosing({"mnuUpdateMFNavs"}));
    files::replaceLines(fire + "holdings.csv", {"Instrument,Qty.,Avg. cost,LTP,Cur. val,P&L,Net chg.,Day chg.",
                                                "\"ACC\",10,90.5,101.5,1015,110,12.2,1.5"});
    spoilt::file(fire + "holdings.csv", spoilt::few, choosing({"mnuRefresh"}));
}

TEST_F(SpoiltPortfolio, TheDatabase)
{
    const spoilt::Use everyList = choosing({"mnuViewByWeeks", "mnuGroupByName", "mnuPaperTrades", "mnuOpenTracker"});
    const std::string good = files::readBytes(path);
    spoilt::file(path, 4, [&] {
        const std::string before = files::readBytes(path);
        everyList();
        EXPECT_TRUE(before.empty() || before.starts_with("SQLite") || files::readBytes(path) == before);
    });

    // SQLite keeps any value in any column.
    const std::pair<const char*, const char*> updates[] = {
        {"trades", "quantity, tradeprice, tradedate, status, closeprice, closedays"},
        {"paper", "quantity, tradeprice, tradedate, status, closeprice, closedays"},
        {"stocks", "ltp, ldcperc, i52Perc, i50Perc, i200Perc, ltp"},
        {"pricedays", "price, day, day, day, price, price"},
        {"tracker1", "d1, p1, r1, d2, p2, r2"}};
    spoilt::text("row,10,90.5,20240,1,120,30", spoilt::few, [&](const std::string& row) {
        files::replace(path, good);
        database::Values values;
        for (int field = 1; field <= 6; ++field)
            values.emplace_back(text::piece(row, ',', field));
        for (const auto& [table, columns] : updates)
            box(path).Cn().execute(std::string("update ") + table + " set (" + columns + ") = (?,?,?,?,?,?)", values);
        everyList();
    });
}

TEST_F(SpoiltPortfolio, TradeBooksAndTemplates)
{
    const std::string books[] = {
        "symbol,isin,trade_date,exchange,segment,series,trade_type,auction,quantity,price,trade_id,order_id,time\n"
        "ACC,INE012A01025,2025-06-10,NSE,EQ,EQ,buy,false,10.000000,1900.5,123,456,2025-06-10T10:00:00\n",
        "Trade ID,Time,Type,Instrument,Product,Qty.,Avg. Price\n123,2025-06-10 10:00:00,BUY,ACC,CNC,10,1900.5\n"};
    for (const std::string& book : books) {
        spoilt::text(book, 200, [](const std::string& csv) {
            for (const TradeBookFile::Row& row : readTradeBookCsv(csv, "AB1234").rows)
                spoilt::expectFinite(row.cells[TradeBookFile::quantity] + " " + row.cells[TradeBookFile::price]);
        });
    }

    files::replaceLines(fire + "merge.csv",
                        {"Name,Date,Quantity,Price,Age,P&L,Account", "ACC,2025-06-10,10,90.5,1,5,A"});
    spoilt::file(fire + "merge.csv", spoilt::few, [&] {
        run("#PORT", [&] {
            auto& boxes = dynamic_cast<frmBox&>(*desktop::loadedWindows().front());
            boxes.lvP->setCurrent(boxes.lvP->row(boxes.lvP->count() - 1));
            choose("mnuImport");
            choose("mnuMergeLoadColumns");
            desktop::loadedWindows().back()->menus()("mnuLoadFile").click();
            chooseFile(fire + "merge.csv");
            settle();
            choose("mnuMergeSave");
        });
    });

    spoilt::page(suite, server, "/in99/JexExcel.zip", 20, [&] {
        files::replace(fire + "mine.xls", "mine");
        if (!events::runToEnd(downloadTemplate(suite, advancedTemplate, fire + "mine.xls")))
            EXPECT_EQ(files::read(fire + "mine.xls"), "mine");
    });
}

TEST_F(SpoiltPortfolio, CommandsAndSettings)
{
    run("#PORT", [&] {
        events::SystemClock real;
        programs::Programs sender(real, root(), "Test");
        spoilt::text("BUY|ACC|1900.5", spoilt::few, [&](const std::string& command) {
            events::runToEnd(sender.execute("TUPKA|DDELink", command, std::chrono::seconds(20)));
            spoilt::lookAtWindows();
            while (desktop::loadedWindows().size() > 1)
                desktop::loadedWindows().back()->unload();
        });
    });
    spoilSettings({{"filterDays", "3"}, {"box.lvpWidth", "6000"}, {"Box.Account", "A1"}}, spoilt::few,
                  choosing({"mnuFilterLastnDaysPosition"}));
}

TEST_F(SpoiltPortfolio, TheCrumbAndTheMappings)
{
    QuoteService service(suite);
    const auto fetch = [&] { return events::runToEnd(service.fetch({"ACC", "OLD"}, QuoteCache::boxes)); };
    spoilt::page(
        suite, server, "/public/yahoo/v1/test/getcrumb", 4,
        [&] {
            config.YahooCrumb.clear();
            fetch();
            server.heal();
            EXPECT_FALSE(fetch().empty()) << "A wrong crumb is not kept";
        },
        "Xq7.m2/LpA9");

    files::writeIni(fox + "yo-mapping.ini", "Settings", {{"OLD", "3MINDIA.NS"}, {"MM", "M%26M.NS"}});
    spoilt::file(fox + "yo-mapping.ini", 20, [&] {
        EXPECT_TRUE(fetch().contains("ACC"));
        events::runToEnd(service.buildMapping({"ACC", "OLD"}));
    });
    files::writeIni(fox + "mf-mapping.ini", "Settings", {{"100101", "TOP 100 FUND"}, {"100105", "WOUND UP"}});
    spoilt::file(fox + "mf-mapping.ini", 20,
                 [&] { box(path).storePrices(events::runToEnd(service.fetchFunds()), box::NewNames::add); });
}

// LibreOffice takes long to start: the feed and the import start it once each, for all files.
TEST_F(SpoiltPortfolio, Workbooks)
{
    const auto purchase = [](Moment day, double figure) {
        return spreadsheet::Row{"",    "ACC",   "IN",   day,    "NSE",  "EQ", "EQ",
                                "buy", "false", figure, figure, figure, 1.0,  day};
    };
    const std::string good = writeWorkbook(
        folder / "good.xls",
        {{"Equity", {purchase(text::moment(2025, 6, 2), 10), purchase(text::moment(9999, 12, 31), 1e308)}},
         {"Config", {{"#View"}, {"", "Price", 1e308}}},
         {"View", {{"NAME"}, {"ACC"}, {1e308}, {spreadsheet::Faulty()}}}});
    std::vector<std::string> books;
    files::makeFolder(folder / "books");
    spoilt::text(files::readBytes(good), 3, [&](const std::string& bytes) {
        books.push_back(folder / ("books/" + std::to_string(books.size()) + ".xls"));
        files::replace(books.back(), bytes);
    });

    {
        NotingScreen& screen = NotingScreen::install(suite);
        Scripts scripts(suite);
        scripts.LoadFiles();
        spreadsheet::Office office(clock, bridgeFolder(), spreadsheet::Whose::own);
        start::Sibling sibling(suite, scripts);
        frmTupka feed(sibling, office);
        feed.LoadMe();
        for (const std::string& book : books) {
            feed.findChild<QLineEdit*>()->setText(desktop::qt(book));
            feed.menus()("mnuFeedAllViewSheet").click();
            waitLong([&] { return feed.isIdle(); });
            const bool isGood = book == books.front();
            EXPECT_EQ(feed.statusBar().text(1), isGood ? "Feed All Excel Sheet Done" : "ready...") << book;
            EXPECT_EQ(screen.boxes.size(), isGood ? 0 : 1) << book;
            spoilt::lookAtWindows(&screen);
        }
        events::runToEnd(office.closeSpreadsheets(), officePatience);
    }

    std::filesystem::copy(bridgeFolder() + "/" + spreadsheet::bridgeProgram, fox);
    run("#PORT", [&] {
        auto& boxes = dynamic_cast<frmBox&>(*desktop::loadedWindows().front());
        boxes.lvP->setCurrent(boxes.lvP->row(boxes.lvP->count() - 1));
        choose("mnuImport");
        auto& imports = dynamic_cast<frmImportManager&>(*desktop::loadedWindows().back());
        imports.menus()("mnuOpen").click();
        chooseFile(books.front()); // and with it all of its folder
        waitLong([&] { return imports.isIdle(); });
        EXPECT_EQ(imports.lv->count(), 1);
    });
}

TEST_F(SpoiltPortfolio, WhatTheBridgeAnswers)
{
    using namespace spreadsheet;
    const std::string reply = folder / "reply";
    const auto ask = [&](const std::string& bytes, auto request) {
        files::replace(reply, bytes);
        Bridge bridge(clock, "/bin/cat", {reply});
        const Book book(bridge, "any.xls");
        return events::runToEnd(request(book));
    };
    // Spoils the whole message, then only its content, with a length before it that fits.
    const auto spoil = [&](const Rows& rows, const std::function<void(const std::string&)>& read) {
        const std::string whole = wire::encode({}, rows);
        spoilt::text(whole, 4, read);
        spoilt::text(whole.substr(sizeof(wire::Count)), spoilt::few, [&](const std::string& content) {
            std::string framed;
            wire::put(framed, wire::Count(content.size()));
            read(framed + content);
        });
    };
    spoil({{"View"}},
          [&](const std::string& bytes) { ask(bytes, [](const Book& book) { return book.activeSheet(); }); });
    spoil({{"Config", "View"}},
          [&](const std::string& bytes) { ask(bytes, [](const Book& book) { return book.sheets(); }).at(0); });
    const Row trade{"", "ACC", "IN", text::moment(2025, 6, 2), "NSE", "EQ", "EQ", "buy", "", 10.0, 90.5, "1", "1", ""};
    for (const int rows : {Book::toLastRow, 2}) {
        spoil({trade, trade}, [&](const std::string& bytes) {
            const Rows cells = ask(bytes, [&](const Book& book) { return book.read("View", {}, rows, sheetColumns); });
            EXPECT_TRUE(rows == Book::toLastRow || cells.size() == 2);
            readTradeBookSheet(cells);
        });
    }
}

}
