// Every entry of the real main window that starts a program, with recorders in the programs' places.

#include <QLineEdit>
#include <gmock/gmock.h>

#include "main/commands/BanList.h"
#include "main/test/MainWindowTest.h"
#include "platform/desktop/Clipboard.h"
#include "shared/launch/StockActions.h"
#include "testing/Opened.h"
#include "testing/Recorder.h"
#include "testing/Unplugged.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

struct CommandsTest : MainWindowTest {
    explicit CommandsTest(const server::Options& options = {.stocks = 20}) : MainWindowTest(options)
    {
        recorder.standInForAll();
        open();
        select("M&M");
    }

    std::string stamp() const
    {
        return "~" + text::format(clock.now(), "DDMMYYHHNN") + (suite.config.AdminUser ? "|1|" : "|0|");
    }
    std::string lastBox() const { return screen.boxes.empty() ? "" : screen.boxes.back().text; }
    void waitForBox(std::string_view start)
    {
        waitFor([&] {
            clock.advance(std::chrono::milliseconds(20)); // A download pauses between its tries.
            return lastBox().starts_with(start);
        });
    }
    void answer(std::string_view caption, const char* text)
    {
        desktop::Window& box = dialog(caption);
        box.findChild<QLineEdit*>()->setText(desktop::qt(text));
        press(box, Qt::Key_Return);
    }

    Recorder recorder{suite};
};

struct AdministratorTest : CommandsTest {
    AdministratorTest() : CommandsTest({.stocks = 20, .administrator = true}) {}
};

}

TEST_F(AdministratorTest, EveryEntryStartsItsProgramWithItsCommand)
{
    const std::string ostryn = "ostryn " + stamp(), harnock = "harnock " + stamp();
    auto page = [&](const std::string& path, const std::string& rest) {
        return ostryn + "BROWSEWEB|" + (path.starts_with("http") ? "" : server.url()) + path + rest + "|WEB|0";
    };
    const std::string size = "&&8000&&16000&&0&&0&&";
    constexpr bool saves = true;
    const struct {
        const char* entry;
        std::string start;
        bool saves = false;
    } rows[] = {
        {"mnuPreOpen", "oxa ~PREOPEN|0|0|0", saves},
        {"mnuFutureFile", ostryn + "FUTURES|123|WEB|0"},
        {"mnuDownLoadBhavCopyForMetaStock", "oxa ~BHAVCOPY|NULL|0|0"},
        {"mnuDBSettings", "zorv ~DBSETTINGS|NULL"},
        {"mnuUpdateLocalDB", "zorv ~UPDATEDB|NULL"},
        {"mnuBuildStandardCharts", "zorv ~BUILDOXA|NULL"},
        {"mnuBackfill", "zorv ~BACKFILL|0"},
        {"mnuLoadBPSP", "zorv ~BPSP|0"},
        {"mnuScannerIndicators", "zorv ~SCANOXA|NULL", saves},
        {"mnuScannerIntradayTrend", "zorv ~SCANWENDLE|NULL", saves},
        {"mnuScanPercTracker", "zorv ~%TRACKER|NULL"},
        {"mnuScanPercTrackerDaily", "zorv ~%TRACKER2|NULL"},
        {"mnuScanPercTrackerWeekly", "zorv ~%TRACKER3|NULL"},
        {"mnuLoadSmartAlerts", "zorv ~LOADSMART|NULL", saves},
        {"mnuBar5", "wendle ~BAR|M&M|5", saves},
        {"mnuExcel200", "oxa ~EXCEL|M&M|200|Settings", saves},
        {"mnuExcel1000", "oxa ~DMAOXA|M&M|0|0", saves},
        {"mnuDaysHistory360", ostryn + "HISTORY|360|WEB|0", saves},
        {"mnuKnowledgeLinks", ostryn + "LINKS|ABCD|WEB|0"},
        {"mnuMarketHolidays", page("holidays.htm", "&&6500&&11600&&0&&0&&Market Holidays")},
        {"mnuLiveCNBCTV18", page(suite.config.CNBCTV18Url, "&&ie=1" + size + "CNBCTV18 - Brackmoor")},
        {"mnuLiveCNBCAWAAZ", page(suite.config.CNBCAwaajUrl, "&&ie=1" + size + "CNBC AWAAZ - Brackmoor")},
        {"mnuFeedAmiBroker", "fennick #Feeding"},
        {"mnuFeedAmiSnapShot", "fennick #Feeding2"},
        {"mnuFeedMiTupka", "tupka #PORT", saves},
        {"mnuTrackerBrackmoor", "tupka #TRACKER2", saves},
        {"mnuTrackerPortfolio", "tupka #TRACKER1", saves},
        {"mnuServerFeeder", "vantry " + stamp() + "SERVERFEED2|ABCD|WEB|0"},
        {"mnuDailyUpdate", harnock + "ADMINUPDATE|0|0|0"},
        {"mnuEmailCompanion", harnock + "COMPANION|^NIFTY|WEB|0"},
        {"mnuEQLocalData", harnock + "EQTABLE|M&M|WEB|0"},
        {"mnuNewFiles", harnock + "NEWFILES|123|WEB|0"},
        {"mnuSettingsTable", harnock + "SETTINGS|ABCD|WEB|0"},
        {"mnuUsers", harnock + "USERS|ABCD|WEB|0"},
        {"mnuLog500", harnock + "LOG|500|0|0"},
        {"frmQueryAnalyzer", harnock + "QUERY|^NIFTY|WEB|0"},
        {"mnuAdminEQTable", harnock + "EQTABLE|M&M|WEB|0"},
        {"mnuExtraAdmin2", "zorv ~CT|NULL", saves},
        {"mnuBrackmoorHelp", page("help.htm?", size + "Brackmoor Help")},
        {"mnuMessages", ostryn + "MESSENGER|ABCD|WEB|0"},
        {"mnuBrackmoorWeb", page("public/maker/home", "&&ie=1" + size + "Brackmoor Home")},
        {"mnuOpenYouTube", page("public/maker/youtube", "&&ie=1" + size + "Brackmoor YouTube")},
        {"mnuHelpFaceBookLike", page("public/maker/facebook", "&&ie=1" + size + "Brackmoor - On Facebook")},
        {"mnuHelpTermAndConditions", page("emails/terms.htm", size + "Brackmoor - Terms & Conditions")},
        {"mnuBrowserBMFilesStatus", ostryn + "FILESSTATUS|^NIFTY|WEB|0"},
        {"mnurClickB15", "wendle ~BAR|M&M|15", saves},
        {"mnurClickBW", "wendle ~BAR|M&M|200", saves},
        {"mnurClickE2", "oxa ~EXCEL|M&M|2|Settings", saves},
        {"mnurClickED", "oxa ~EXCEL|M&M|100|Settings", saves},
        {"mnurClickDMAOXA", "oxa ~DMAOXA|M&M|0|0", saves},
        {"mnurClickDDB", "zorv ~DELETEDB|M&M"},
    };
    for (const auto& row : rows) {
        files::remove(suite.config.DailyFile());
        clickMenu(row.entry);
        EXPECT_EQ(recorder.next(), row.start) << row.entry;
        EXPECT_EQ(files::exists(suite.config.DailyFile()), row.saves) << row.entry;
    }
    EXPECT_EQ(screen.boxes.size(), 1u) << "the question before deleting";

    const std::pair<const char*, std::string> actions[] = {
        {"DEFAULT", "wendle ~BAR|ACC|2"},    {"PELMAR", "pelmar ~PELMAR|ACC|NULL"},
        {"EQWEEK", harnock + "EQ2|ACC|W|0"}, {"EQMONTH", harnock + "EQ2|ACC|M|0"},
        {"EQYEAR", harnock + "EQ2|ACC|Y|0"},
    };
    for (const auto& [tag, started] : actions) {
        start(program.actions.RightClick("ACC", tag));
        EXPECT_EQ(recorder.next(), started);
    }
    const std::pair<const char*, std::string> words[] = {
        {"OPENOXA| ACC ", "oxa ~EXCEL|ACC|200|Settings"},
        {"OPENWENDLE|ACC", "wendle ~BAR|ACC|2"},
        {"SCANWENDLE", "zorv ~SCANWENDLE|NULL"},
        {"OPENMESSAGES", ostryn + "MESSENGER|ABCD|WEB|0"},
    };
    for (const auto& [word, started] : words) {
        send(word);
        EXPECT_EQ(recorder.next(), started);
    }
    clickMenu("mnurClickSTKY");
    EXPECT_THAT(recorder.next(), StartsWith("quenby M&M|M%26M.NS|"));
    EXPECT_THAT(recorder.rest(), IsEmpty());
}

TEST_F(CommandsTest, WhatCantStartIsTold)
{
    for (const char* entry : {"mnuAdmin", "mnuAdmin2", "mnuLoadSmartAlerts"})
        EXPECT_FALSE(menu(entry).visible()) << entry;
    const Configuration& config = suite.config;
    for (const std::string& missing : {config.WendleExe(), config.OstrynExe(), config.VantryExe(), config.HarnockExe()})
        files::remove(missing);
    screen.answer = false;
    const std::pair<const char*, const char*> rows[] = {
        {"mnuBar100", "Bar Chart\nOops"},
        {"mnuFutureFile", "Files - Futures\nOops"},
        {"mnuDaysHistory5", "History\nOops"},
        {"mnuEQLocalData", "Admin Tool\nOops"},
        {"mnuServerFeeder", "Feeder not installed."},
        {"mnuFeedMiTupka", "This option is only for Author use."},
        {"mnurClickDDB", "You Should Delete DB File only"},
    };
    for (auto [entry, box] : rows) {
        clickMenu(entry);
        EXPECT_THAT(lastBox(), StartsWith(box));
    }
    window->ShowMessage("New Message", StatusPanel::messages);
    clickPanel(StatusPanel::messages);
    EXPECT_THAT(lastBox(), StartsWith("Brackmoor - Messenger\nOops"));
    EXPECT_EQ(status(StatusPanel::messages), "Messenger");
    EXPECT_THAT(recorder.rest(), IsEmpty());

    clickMenu("mnuFeedExcel");
    EXPECT_EQ(recorder.next(), "tupka #EXCELFEED");
    suite.config.useYahoo = false;
    EXPECT_FALSE(menu("mnuBackfill").enabled());
    EXPECT_TRUE(menu("mnuScanPercTrackerDaily").enabled());
}

TEST_F(CommandsTest, BuyAndSellPricesNeedHalfAnHourAndTheConnection)
{
    suite.config.MARKET_OPEN_MINUTE = 10 * 60 + 1;
    clickMenu("mnuLoadBPSP");
    waitForBox("Please try this after 30 Minutes");
    suite.config.MARKET_OPEN_MINUTE -= 1;
    suite.config.MarketStartTime += 1440; // as in the evening
    clickMenu("mnuLoadBPSP");
    EXPECT_EQ(recorder.next(), "zorv ~BPSP|0");

    const std::string reply = suite.config.fireDir() + "bpsp.txt";
    files::replace(reply, "SBIN,1,2");
    suite.common.WriteIniValue("WebUrl", "http://brackmoor.invalid/", "Addresses");
    Unplugged unplugged;
    if (!unplugged)
        GTEST_SKIP() << "Only root may pull the plug";
    screen.boxes.clear();
    clickMenu("mnuLoadBPSP");
    waitFor([&] { return !files::exists(reply); });
    EXPECT_THAT(screen.boxes, IsEmpty());
    clickMenu("mnuUpdateLocalDB");
    EXPECT_THAT(lastBox(), StartsWith("You are not connected"));
    EXPECT_THAT(recorder.rest(), IsEmpty());
}

TEST_F(AdministratorTest, AScanGetsFreshPricesOfTheListedStocks)
{
    for (const Script* stock : window->rows())
        window->showRow(*stock, stock->iName == "SBIN" || stock->iName == "M&M");
    const double volume = scripts.Item("SBIN").dVolume;
    server.setTime("11:30");
    clock.set(server.now());
    clickMenu("mnuScannerIntradayTrend");
    recorder.next();
    Scripts saved(suite);
    saved.LoadFiles();
    EXPECT_GT(saved.Item("SBIN").dVolume, volume);
    const std::string first = lv->row(0).key(), second = lv->row(1).key();
    EXPECT_EQ(files::read(suite.config.fireDir() + "Scripts2.txt"), first + "," + second + ",");
    clickMenu("mnuCopyStockList");
    EXPECT_EQ(text::replace(desktop::copiedText(), "\r", ""), first + "\n" + second + "\n");
}

TEST_F(CommandsTest, TheLastChosenIntervalCanBecomeThatOfTheDoubleClick)
{
    auto doubleClick = [&] {
        lv->onDoubleClick(*lv->current(), 0);
        return recorder.next();
    };
    EXPECT_EQ(doubleClick(), "wendle ~BAR|M&M|2");
    EXPECT_EQ(menu("mnuBarDefault").caption(), "Set DAILY Default");
    clickMenu("mnuBar200");
    recorder.next();
    EXPECT_EQ(doubleClick(), "wendle ~BAR|M&M|2");
    clickMenu("mnuBarDefault");
    EXPECT_EQ(status(), "Set WEEKLY Default");
    EXPECT_EQ(doubleClick(), "wendle ~BAR|M&M|200");
    press(Qt::Key_Return);
    EXPECT_EQ(recorder.next(), "wendle ~BAR|M&M|2");
    press(Qt::Key_Y, Qt::ControlModifier);
    EXPECT_EQ(recorder.next(), "oxa ~EXCEL|M&M|200|Settings");

    clickMenu("mnuBar300");
    waitFor([] { return !opened().empty(); });
    EXPECT_THAT(opened(), ElementsAre(HasSubstr("NSE:M_M")));
    lv->clear();
    clickMenu("mnuBar5");
    clickMenu("mnuEQLocalData");
    EXPECT_EQ(menu("mnuBarDefault").caption(), "Set TradingView Default");
    EXPECT_THAT(recorder.rest(), IsEmpty());
}

TEST_F(AdministratorTest, TheHistoryOfAnyNumberOfDays)
{
    for (const char* days : {"abc", "0.4", "40000"}) {
        screen.boxes.clear();
        clickMenu("mnuDaysHistoryCustom");
        answer("Days", days);
        waitForBox("Please enter valid Numeric Days");
    }
    clickMenu("mnuDaysHistoryCustom");
    answer("Days", "2.4");
    EXPECT_THAT(recorder.next(), HasSubstr("|HISTORY|2|WEB|"));
}

TEST_F(CommandsTest, SaveKeepsPricesColumnsAndView)
{
    press(Qt::Key_3);
    lv->setColumnWidth(lv->column("Price"), 1500);
    files::remove(suite.config.DailyFile());
    press(Qt::Key_S, Qt::ControlModifier);
    EXPECT_EQ(status(), "file has been saved successfully...");
    EXPECT_TRUE(files::exists(suite.config.DailyFile()));
    open();
    EXPECT_EQ(window->caption(), "Brackmoor - daily-View 3");
    EXPECT_EQ(lv->columnWidth(lv->column("Price")), 1500);
}

TEST_F(CommandsTest, AThemeComesBackAsItWasSavedAndNothingElseTakesItsPlace)
{
    auto apply = [&](const char* entry) {
        clickMenu(entry);
        waitFor([&] { return status() == "Theme applied successfully..."; });
        return lv->look().backColor;
    };
    const desktop::Color black = apply("mnuThemeBlack");
    files::writeIni(suite.config.ColorsIniFile(), "frmNotify", "FontName", "A+B & 100% ₹");
    const std::string own = files::read(suite.config.ColorsIniFile());
    clickMenu("mnuSaveAsMyTheme");
    waitForBox("Theme has been saved successfully.");
    EXPECT_NE(apply("mnuThemeWhite"), black);

    server.fail("/theme/post.php", server::Fault::errorPage());
    clickMenu("mnuSaveAsMyTheme");
    waitForBox("Error: The server has not stored");
    EXPECT_EQ(apply("mnuMyTheme"), black);

    server.fail("/theme/Gray.txt", server::Fault::errorPage());
    clickMenu("mnuThemeGray");
    waitForBox("Error: The server sent something else");
    suite.config.UID = "../190/in/Join";
    clickMenu("mnuMyTheme");
    EXPECT_THAT(lastBox(), StartsWith("Error: "));
    EXPECT_EQ(files::read(suite.config.ColorsIniFile()), own);
}

TEST(BanList, NamesWholeStocks)
{
    const std::string heading = "Securities in Ban For Trade Date 11-JUN-2025:";
    EXPECT_THAT(*bannedStocks(heading + "\n1,ABCD\r\n2,M&M"), ElementsAre("ABCD", "M&M"));
    EXPECT_THAT(*bannedStocks(heading + " NIL\n"), IsEmpty());
    for (const char* other : {"", "Not found,ACC", "<HTML lang=en>in Ban,ACC"})
        EXPECT_FALSE(bannedStocks(other)) << other;
}

struct BanListTest : CommandsTest {
    BanListTest() : CommandsTest({.stocks = 500}) {}
};

TEST_F(BanListTest, MarksTheListedStocksAndNoneAfterAFailure)
{
    auto marked = [&] {
        std::string names;
        int count = 0;
        for (const Script& stock : scripts)
            if (stock.inBan)
                names += std::to_string(++count) + ". " + stock.iName + "\n";
        return names;
    };
    const std::string before = marked();
    server.fail("*", server::Fault::errorPage());
    clickMenu("mnuFnOBanSecurities");
    waitForBox("Failed to retrieve data");
    EXPECT_EQ(marked(), before);

    server.heal();
    for (Script& stock : scripts)
        stock.inBan = false;
    clickMenu("mnuFnOBanSecurities");
    waitForBox("Securities in Ban For Trade Date 11-JUN-2025:\n1. ");
    const std::string name(text::piece(lastBox(), '\n', 1).substr(3));
    EXPECT_TRUE(scripts.Item(name).inBan);
    EXPECT_EQ(lv->find(name)->toolTip(), name + " in Ban For F&O Trade");
}

TEST_F(AdministratorTest, MoneycontrolIdsAreLearntByThePrice)
{
    EXPECT_THROW(clickMenu("mnuStartLogging"), Error);
    scripts.Item("SBIN").Price = scripts.Item("M&M").Price = 812.5;
    scripts.Item("ACC").Price = 0;
    files::replace(folder / "mc.txt",
                   "ID:X1\nshortname:lastvalue:1\nLastValue:812.5:\nid:X2\nlastvalue:none\n\nlastvalue:812.5\n");
    clickMenu("mnuStartLogging");
    EXPECT_EQ(files::read(folder / "mc2.txt"), "M&M=X1\r\n");
    EXPECT_EQ(scripts.Item("M&M").MCId, "X1");
}
