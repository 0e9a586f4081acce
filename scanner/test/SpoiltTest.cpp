#include "scanner/Words.h"
#include "scanner/database/DBIni.h"
#include "scanner/scans/frmScanner.h"
#include "scanner/test/Watching.h"
#include "scanner/trackers/TrackerWindow.h"
#include "testing/FileChooser.h"
#include "testing/SpoiltProgram.h"

namespace {

struct SpoiltScanner : SpoiltProgram {
    SpoiltScanner() : SpoiltProgram(scanner::zorv, {.stocks = 2})
    {
        files::replace(config.FuturesFile(), "\r\n" + names() + "\r\n" + names() + "\r\n");
        confirm();
    }

    void confirm() { files::writeIni(config.DBIniFile(), "Settings", scanner::DBIni::confirmed, "1"); }
    std::string names()
    {
        std::string list;
        for (const std::string& line : files::lines(config.DailyFile(), files::EmptyLines::skip))
            list.append("|").append(text::piece(line, ',', 0));
        return list + "|";
    }
    bool isBusy(desktop::Window& window) override
    {
        const auto* tracker = dynamic_cast<scanner::TrackerWindow*>(&window);
        return tracker && tracker->isWorking();
    }
    void expectFinite(const char* reply) { spoilt::expectFinite(files::readOrEmpty(fire + reply)); }
    std::string prices(std::string_view ending) { return config.DBDir() + "/M/M&M" + std::string(ending); }
};

TEST_F(SpoiltScanner, ThePagesOfTheUpdate)
{
    const spoilt::Use update = [&] {
        files::writeIni(config.DBIniFile(), "Settings", "doxa", "20247");
        files::replaceLines(prices(".doxa"), {"20247,100,105,99,104,1.5"});
        run("UPDATEDB|NULL");
    };
    config.useYahoo = false;
    run("UPDATEDB|NULL");
    for (const char* page : {"/190/datelist.php", "/190/oxabydate.php", "/190/in/dbVersion.txt"})
        spoilt::page(suite, server, page, spoilt::few, update);
    spoilt::file(config.DBIniFile(), spoilt::few, [&] {
        confirm();
        run("UPDATEDB|NULL");
    });
}

TEST_F(SpoiltScanner, ThePricesOfItsReplies)
{
    spoilt::page(suite, server, "/public/chart/M&M.NS", spoilt::few, [&] {
        files::remove(prices(".1"));
        for (const char* command : {"BACKFILL|NULL", "BPSP|1", "UPDATEDB2|NULL"})
            run(command);
        for (const char* reply : {"back1.txt", "bpsp.txt", "quotes.txt"})
            expectFinite(reply);
    });
    config.useYahoo = false;
    run("UPDATEDB|NULL");
    run("BUILDOXA2|2");
    spoilt::file(prices(".woxa.C"), spoilt::few, [&] { run("LOADSMART|NULL"); });
}

TEST_F(SpoiltScanner, Trackers)
{
    run("%TRACKER2|NULL");
    spoilt::file(fire + "Tracking-LDC-DAILY-20250.txt", spoilt::few, [&] { run("%TRACKER2|NULL"); });
    spoilt::file(prices(".doxa"), spoilt::few, [&] { run("CT|NULL", [&] { choose("mnuRefreshFuturesOnly"); }); });
    spoilt::page(suite, server, "/public/chart/M&M.NS", spoilt::few, [&] {
        files::removeMatching(config.DBDir() + "/M", "*5");
        run("%TRACKER|NULL");
    });
}

TEST_F(SpoiltScanner, CommandsAndSettings)
{
    for (const char* command : {"BUILDOXA2|1", "^SENSEX|10", "DELETEDB|M&M"})
        spoilCommand(command, spoilt::few);
    spoilSettings({}, spoilt::few, [&] { run("%TRACKER|NULL"), run("BACKFILL|NULL"); });

    endsInDialog = true;
    files::writeIni(config.CSettingsIni(), "Scanner", "iScanIndex", "0");
    files::writeIni(config.CSettingsIni(), "Scanner0", {{"iScanFrom", "1"}, {"iScanTo", "2"}, {"iRSI", "14"}});
    spoilt::file(config.CSettingsIni(), spoilt::few, [&] { run("SCANOXA|NULL"); });
    files::writeIni(config.DBIniFile(), "Standard", {{"i12EMA", "12"}, {"iK", "14"}});
    spoilt::file(config.DBIniFile(), spoilt::few, [&] { run("DBSETTINGS|NULL"); });
}

struct SpoiltScan : Watching {
    SpoiltScan() : Watching({.stocks = 2}) {}
};

TEST_F(SpoiltScan, AFileIsOpenedAndVerified)
{
    send("SCANOXA");
    auto& dialog = window<scanner::frmScanner>();
    waitFor([&] { return dialog.cmdOK->isEnabled(); });
    files::replaceLines(folder / "mine.ss", {"1.Close > 2.20EMA And {Price > 100}"});
    spoilt::file(folder / "mine.ss", spoilt::few, [&] {
        dialog.txtScanScript->setPlainText(QStringLiteral("old"));
        click(dialog, "O");
        chooseFile(folder / "mine.ss");
        waitFor([&] { return dialog.txtScanScript->toPlainText() != QStringLiteral("old"); });
        click(dialog, "V");
        waitFor([&] { return !screen.boxes.empty(); });
        spoilt::lookAtWindows(&screen);
    });
}

}
