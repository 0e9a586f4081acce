#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QScopeGuard>

#include "main/Program.h"
#include "main/commands/BanList.h"
#include "main/formulas/UnitTest.h"
#include "main/formulas/frmSQLTracker.h"
#include "main/hooks/Hooks.h"
#include "main/maintenance/Maintenance.h"
#include "main/marketwatch/frmGoogle.h"
#include "main/refresh/LiveRefresh.h"
#include "main/replay/Replay.h"
#include "main/startup/DataFiles.h"
#include "main/tradebook/TradeSheet.h"
#include "main/views/ViewFile.h"
#include "main/world/frmWorld.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "shared/alerts/Alerts.h"
#include "shared/launch/Package.h"
#include "shared/settings/Scramble.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/filters/FilterFile.h"
#include "shared/windows/filters/ServerCopy.h"
#include "testing/HastyClock.h"
#include "testing/Recorder.h"
#include "testing/ServedInstallation.h"
#include "testing/Spoilt.h"
#include "testing/Waiting.h"

namespace {

using events::runToEnd;

struct SpoiltMain : testing::Test, ServedInstallation {
    SpoiltMain() : ServedInstallation({.stocks = 12})
    {
        EXPECT_TRUE(runToEnd(suite.config.Start()));
        runToEnd(CheckAndUpdateFiles(suite, [](std::string_view) {}));
        runToEnd(DownloadFactoryLayouts(suite));
        runToEnd(DownloadLayoutFiles(suite));
        recorder.standInForAll();
    }

    /// One start of the program, up to its first refresh and what the user does then.
    void run(const spoilt::Use& then = {})
    {
        Suite own(root(), clock);
        screen = &NotingScreen::install(own);
        runToEnd(own.config.Start());
        own.config.Files123Date = suite.config.Files123Date;
        own.config.RefreshON = true;
        Program started(own);
        program = &started;
        started.scripts.LoadFiles();
        window = desktop::makeWindow<frmGoogle>(started).get();
        const auto end = qScopeGuard([this] {
            tasks.stop();
            closeOthers();
            delete window;
            while (!desktop::loadedWindows().empty())
                delete desktop::loadedWindows().front();
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        });
        window->LoadMe();
        window->show();
        waitFor([&] { return window->Activated && !started.refresh.refreshing(); });
        if (then)
            then();
        spoilt::lookAtWindows(screen);
    }

    void closeOthers()
    {
        while (desktop::loadedWindows().size() > 1 && !desktop::loadedWindows().back()->isUnloaded()) {
            desktop::Window* newest = desktop::loadedWindows().back();
            newest->unload();
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
            if (desktop::loadedWindows().back() == newest)
                break; // It only hides.
        }
    }
    void refresh()
    {
        clock.advance(std::chrono::seconds(7));
        waitFor([&] { return !program->refresh.refreshing(); });
        if (!program->refresh.running()) // It has given up after some failures.
            program->refresh.start();
    }
    void choose(std::string_view entry) { window->menus()(entry).click(); }
    void look()
    {
        waitFor([] {
            return std::ranges::none_of(desktop::loadedWindows(), [](desktop::Window* each) {
                const auto* world = dynamic_cast<frmWorld*>(each);
                return world && world->busy();
            });
        });
        spoilt::lookAtWindows(screen);
        closeOthers();
    }
    spoilt::Use opening(std::string entry)
    {
        return [=, this] { choose(entry), look(); };
    }
    void command(const std::string& text)
    {
        const CommandFields fields(text);
        if (const auto word = program->hooks.words.find(fields.word()); word != program->hooks.words.end())
            tasks.start(word->second.await(fields));
        look();
    }

    HastyClock hasty;
    Suite suite{root(), hasty};
    const std::string fire = suite.config.fireDir(), fox = suite.config.foxDir();
    Recorder recorder{suite};
    Program* program = nullptr;
    frmGoogle* window = nullptr;
    NotingScreen* screen = nullptr;
    events::Tasks tasks;
};

TEST_F(SpoiltMain, TheValuesOfTheDay)
{
    const std::string start = runToEnd(suite.request.GetText(suite.config.aspUrl() + "start.php", {}, 10,
                                                             suite.config.setting(defaults::StartHeader)));
    // The feed's addresses stay: without them a refresh waits for its second try.
    std::string kept = "start==1~~~end==1~~~", values = settings::reversed(start);
    for (const std::string_view value : text::split(values, "~~~"))
        if (value.starts_with("Source") || value.starts_with("encrKey"))
            kept.append(value).append("~~~");
    spoilt::text(values, spoilt::few, [&](const std::string& reply) {
        server.heal();
        server.fail("/190/start.php", server::Fault::body(settings::reversed(kept + reply)));
        run();
    });
}

TEST_F(SpoiltMain, Settings)
{
    run([&] {
        for (const char* entry : {"mnuNotificationsOpen", "mnuAlertsManager", "mnutradebookOpen"})
            choose(entry);
    });
    files::IniEntries keys{{"Notifications", "|1|2|9|"}};
    for (const char* key : {"Interval", "FontSize", "FilterWindowsSize", "FilterLeft", "FilterTop", "MiTupkaIndex",
                            "Tupka.DoubleClick", "TupkaRightClick", "SQL.txtSQL.FontSize", "maxTradeGain", "BackColor"})
        keys.emplace_back(key, "10");
    files::writeIni(iniFile(), "Settings", keys);
    spoilt::file(iniFile(), spoilt::few, [&] {
        server.writeSettings(iniFile());
        run([&] { choose("mnuFiltersOpen"), choose("mnuMiTupka"), look(), command("BUY|ACC|100|"); });
    });
}

TEST_F(SpoiltMain, LayoutsAndColours)
{
    run([&] {
        const spoilt::Use use = [&] {
            window->applyColors();
            choose("mnuView2");
            choose("mnuAlertsManager");
            look();
        };
        use();
        for (const char* name : {"Columns.ini", "Colors.ini"})
            spoilt::file(fox + name, spoilt::few, use);
    });
}

TEST_F(SpoiltMain, TheDaysFilesReplaceNothingUnlessTheyAreWhole)
{
    const std::string daily = suite.config.DailyFile();
    for (const char* page : {"/190/getfile.php?id=11", "/190/getfile.php?id=12"}) {
        spoilt::page(suite, server, page, spoilt::few, [&] {
            const std::string before = files::read(daily);
            const auto check = qScopeGuard([&] { EXPECT_GT(files::size(daily), std::ssize(before) / 10); });
            runToEnd(UpdateNewFiles(suite));
        });
    }
    for (const char* list : {"Join.txt", "futures.txt", "Gann.txt", "primes.txt", "dbVersion.txt"})
        spoilt::page(suite, server, std::string("/190/in/") + list, 4, [&] { runToEnd(UpdateNewFiles(suite)); });
    spoilt::page(suite, server, "/190/in/fox/Columns.ini.txt", 4, [&] { runToEnd(DownloadFactoryLayouts(suite)); });
}

TEST_F(SpoiltMain, PricesGoThroughAlertsNotificationsAndLevels)
{
    run([&] {
        program->alerts.AddAlert("ACC", 1900, "Mine", 0);
        choose("mnuNotificationsOpen");
        choose("mnuIndicatorsNotificationON");
        const std::string feed = runToEnd(program->scripts.GetDataString());
        program->suite.config.encrKey11.clear();
        const auto answerFeed = [&](const std::string& text) {
            server.heal();
            for (const char* page : {"/190/feed1.php", "/190/feed2.php"})
                server.fail(page, server::Fault::body(text));
        };
        spoilt::text(feed, spoilt::few, [&](const std::string& text) {
            answerFeed(text);
            refresh();
            command("IC|ACC");
        });
        answerFeed(feed);
        spoilt::file(suite.config.DailyFile(), spoilt::few, [&] {
            program->scripts.LoadFiles();
            window->LoadScripts(Rows::rebuild);
            refresh();
            command("IC|ACC");
        });
        program->scripts.LoadFiles();
        spoilt::file(suite.config.GannFile(), spoilt::few, [&] { command("GANN|ACC"); });
    });
}

TEST_F(SpoiltMain, CommandsAndRepliesOfOtherPrograms)
{
    run([&] {
        for (const char* good : {"ADDALERT|ACC|1900|Mine|20260", "DELETEALERT|ACC|1900", "ALERT|ACC|1900|Mine",
                                 "BUY|ACC|1900.5|Reason", "OPENOXA|ACC|5"})
            spoilt::text(good, spoilt::few, [&](const std::string& text) { command(text); });

        files::replaceLines(folder / "mc.txt", {"id:AC18", "lastvalue:1900.5"});
        spoilt::file(folder / "mc.txt", 13, [&] { choose("mnuStartLogging"); });

        const std::string minute = std::to_string(suite.config.Files123OpenTime() + 1);
        const std::string_view replies[][3] = {{"back1.txt", "BACKFILL", "ACC&&~100'101'99'5'5~101'102'100'7'12&&#&&#"},
                                               {"bpsp.txt", "LOADBPSP", "ACC,1905.5,1890"},
                                               {"quotes.txt", "UpdateDB2", "ACC,1,2,1,2,500,#,#,#"}};
        for (const auto& reply : replies) {
            const std::string path = fire + std::string(reply[0]);
            files::replaceLines(path, {text::replace(reply[2], "#", minute)});
            spoilt::file(path, spoilt::few, [&] { command(std::string(reply[1])); });
        }
    });
}

TEST_F(SpoiltMain, AlertsAndTradesKeepTheLinesThatCannotBeRead)
{
    run([&] {
        Alerts& alerts = program->alerts;
        alerts.AddAlert("ACC", 1900, "Mine", 0);
        alerts.addCodeAlert("Rising", "Price > 100");
        const auto expectKept = [](const std::string& path, const std::string& before) {
            if (before.find_first_of("<\x01") != before.npos && !text::contains(before, "~~~"))
                EXPECT_TRUE(text::contains(files::readBytes(path), files::linesIn(before, files::EmptyLines::skip)[0]));
        };
        spoilt::file(fox + "alerts.db", spoilt::few, [&] {
            const std::string before = files::readBytes(fox + "alerts.db");
            alerts.LoadAlerts(true);
            refresh();
            alerts.Write2File();
            expectKept(fox + "alerts.db", before);
            choose("mnuAlertsManager");
            look();
        });

        files::replaceLines(fire + "SAlerts.txt", {"0310 a line of the scanner's"});
        spoilt::file(fire + "SAlerts.txt", 20, [&] { alerts.LoadSmartAlerts(); });
        files::replaceLines(suite.config.alMessageFile(), {"Breakout above 52 weeks", "Stop"});
        spoilt::file(suite.config.alMessageFile(), 4, [&] { command("ALERT|ACC|1900|Mine"); });

        const std::string book = fox + "otradebook.db", key = suite.config.setting(defaults::TradeBookKey);
        spoilt::text("ACC|BUY|10|1900.00|1910.00|100|0.5|12000|2000|-8000|1800|Mine|3|1.5|Reason|2025-06-10",
                     spoilt::few, [&](const std::string& trade) {
                         files::replaceLines(book, {Common::ScrambleText(trade, key)});
                         opening("mnutradebookOpen")();
                     });
        files::replaceLines(book, {Common::ScrambleText("ACC|BUY|10|1900", key)});
        spoilt::file(book, 4, [&] {
            const std::string before = files::readBytes(book);
            opening("mnutradebookOpen")();
            expectKept(book, before);
        });
    });
}

TEST_F(SpoiltMain, ViewsFiltersTrackersAndNotes)
{
    ViewFile{"Mine", {ColumnRow::read("Gain~Price / 2~0.00~900~Right~~×~~×~Note")}}.write(suite, 1);
    files::replaceLines(suite.config.SQLFile(), {"Dear~~~Price > 1000"});
    files::writeIni(fox + "mine.us", "Settings",
                    {{"Left", "300"}, {"Top", "1000"}, {"Height", "5000"}, {"Width", "6000"}, {"Script", "Price > 5"}});
    run([&] {
        spoilt::file(fox + "View1.ini", spoilt::few, opening("mnuMiTupka"));
        spoilt::file(suite.config.SQLFile(), spoilt::few, opening("mnuSQLFilters"));
        files::replace(suite.config.FavoriteFile(), "|ACC|SBIN|");
        spoilt::file(suite.config.FavoriteFile(), 4, opening("mnuAddToFavorites"));
        spoilt::file(fox + "mine.us", spoilt::few, [&] {
            desktop::makeWindow<frmSQLTracker>(*program)->OpenFile(fox + "mine.us");
            look();
        });
    });
    files::replaceLines(fire + "note.20250611.txt", {"ACC --- New high 1900.5 --- 255"});
    spoilt::file(fire + "note.20250611.txt", spoilt::few, [&] { run([&] { choose("mnuNotificationsOpen"); }); });

    for (const char* old : {"JexScripts2.txt", "FreeScripts.txt"}) {
        files::replaceLines(fox + old, {"Price > 1000"});
        spoilt::file(fox + old, 20, [&] { RestoreOldVersion(suite); });
    }

    runToEnd(ViewFile::upload(suite, "2888", 1));
    spoilt::page(suite, server, "/data/2888.txt", 20, [&] {
        runToEnd(ViewFile::download(suite, "2888", ViewFile::online));
        ViewFile::read(suite, ViewFile::online);
    });
    runToEnd(storeFilters(suite, "2888", "Dear~~~Price > 1000\r\n"));
    spoilt::page(suite, server, "*", 20, [&] { filtersIn(runToEnd(fetchFilters(suite, "2888"))); });
}

TEST_F(SpoiltMain, PackagesAreRefused)
{
    const Package::Source source{suite.config.WebUrl() + "downloads/Lorrik.zip", "a=b"};
    int taken = 0;
    for (const char* page : {"/downloads/Lorrik.zip", "/downloads/Lorrik.zip.sig"}) {
        spoilt::page(suite, server, page, 4, [&] {
            runToEnd(Package::fetch(suite, source));
            ++taken;
        });
    }
    EXPECT_EQ(taken, 4) << "each page's own answer, and its sample";
}

TEST_F(SpoiltMain, WorldThemesAndBans)
{
    run([&] {
        files::replaceLines(suite.config.WorldFile(), {"^N225,Japan,1234.50,5,-0.35%", ",,", "^NIFTY,India"});
        spoilt::file(suite.config.WorldFile(), spoilt::few, opening("mnudailyWorld"));
        spoilt::page(suite, server, "/public/finance", spoilt::few, opening("mnudailyWorld"));
        spoilt::page(suite, server, "/public/nse/archives/fo/sec_ban/fo_secban_11062025.csv", spoilt::few,
                     [&] { runToEnd(showBanList(*program)); });
        spoilt::page(suite, server, "/theme/Black.txt", spoilt::few, [&] {
            screen->boxes.clear();
            choose("mnuThemeBlack");
            waitFor([&] { return screen->boxes.size() > 1 || window->statusBar().text(1).starts_with("Theme"); });
            look();
        });
    });
}

TEST_F(SpoiltMain, TheCountOfMessagesAndTheAdministratorsLists)
{
    run([&] {
        Suite& own = program->suite;
        program->refresh.stop();
        own.common.WriteIniValue("cm", "1", "Settings");
        spoilt::page(
            suite, server, "/190/cm.php", spoilt::few,
            [&] {
                server.clearLog();
                program->minutes = 0; // It asks in its first minute.
                clock.advance(std::chrono::minutes(1));
                waitFor([&] { return server.count("/190/cm.php") > 0 && server.requests("/190/cm.php")[0].status; });
                runToEnd(own.request.GetText(own.config.aspUrl() + "st.php", {})); // comes in behind that reply
                spoilt::expectFinite(files::readOrEmpty(fire + "Call.txt"));
            },
            "2,0");
        EXPECT_EQ(window->statusBar().text(int(StatusPanel::messages)), "New Messages");

        own.config.AdminUser = true;
        files::replaceLines(fox + "SQLTest.txt", {"Name", "Price=100", "IF2(LDC>5,1,2)"});
        spoilt::file(fox + "SQLTest.txt", 13, [&] {
            runToEnd(RunUnitTest(own));
            spoilt::expectFinite(files::read(fire + "testu.txt"));
        });
        files::replaceLines(folder / "install.txt", {"\\fox\\SQLTest.txt", "/fire/dtessap"});
        spoilt::file(folder / "install.txt", 13, [&] { runToEnd(maintenance::copyForInstall(*program)); });
    });
}

TEST_F(SpoiltMain, AReplayBeginsOnlyOnWholeFiles)
{
    run([&] {
        Configuration& config = program->suite.config;
        program->refresh.stop();
        config.RefreshON = false;
        const std::string minute = std::to_string(config.Files123OpenTime() + 1);
        files::replaceLines(fire + "back2.txt", {"ACC&&100'101'99'5'5~101'102'100'7'12~&&" + minute + "&&" + minute});
        for (const int id : {11, 12, 31, 32}) {
            server.setTime(id < 31 ? "16:30" : "20:30"); // Once the day is filed, its morning is 31 and 32.
            std::string begun;
            spoilt::page(suite, server, "/190/getfile.php?id=" + std::to_string(id), spoilt::few, [&] {
                Common::DeleteFile(config.BakDailyFile());
                Common::DeleteFile(fire + "newdtessap");
                config.ServerTime = text::minutes(server.now());
                runToEnd(program->replay.Simulate());
                begun += program->replay.running() ? '+' : '-';
                if (!program->replay.running())
                    return;
                program->refresh.RefreshSheet();
                spoilt::lookAtWindows(screen);
                runToEnd(program->replay.Simulate());
            });
            // The page's own answer and its sample; empty, cut, garbage, an error page. Absurd figures are taken.
            EXPECT_EQ(begun.substr(0, 6), "++----") << id;
        }
    });
}

}
