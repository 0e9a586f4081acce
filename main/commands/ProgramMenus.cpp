// The menus whose entries start the suite's other programs.

#include "main/commands/Commands.h"
#include "main/commands/Lines.h"
#include "main/commands/Menus.h"
#include "main/handover/SaveFiles.h"
#include "main/launcher/Charts.h"
#include "shared/settings/windows/ConfirmationCode.h"
#include "shared/windows/history/HistoryDays.h"

using desktop::MenuLines;

// --- File

MenuLines fileLines(Program& program)
{
    return {
        {1, "mnuPreOpen", "Pre-Open", [&] { return LaunchPreOpen(program); }},
        {1,
         "mnuFutureFile",
         "",
         starts(program, BrackmoorB::Futures),
         {.caption = [&] { return BrackmoorB::futuresCaption(program); }}},
    };
}

// --- DB and Intra

namespace {

Task<void> loadBuyAndSellPrices(Program& program)
{
    constexpr int firstMinutes = 30; // the buy and sell prices are their high and low
    Configuration& config = program.suite.config;
    co_await config.SyncServerTime();
    if (program.suite.marketTime.minute() >= config.Files123OpenTime() + firstMinutes)
        co_await BrackmoorB::BPSP(program, "0");
    else
        co_await program.suite.tell("Please try this after 30 Minutes of Market Start");
}

}

MenuLines dbMenu(Program& program)
{
    return {
        {0, "mnuDB", "DB..."},
        {1, "mnuDBSettings", "Settings", starts(program, BrackmoorB::DBSettings)},
        {1, "mnuUpdateLocalDB", "Update", starts(program, BrackmoorB::UpdateDB)},
        {1, "mnuBuildStandardCharts", "Build Excel", starts(program, BrackmoorB::BuildOxa)},
    };
}

MenuLines intraMenu(Program& program)
{
    return {
        {0, "mnuIntra", "Intra"},
        {1, "mnuBackfill", "Backfill - Brackmoor", starts(program, BrackmoorB::IntraBackFill), withMinutes(program)},
        {1, "mnuLoadBPSP", "Load - BP && SP", [&] { return loadBuyAndSellPrices(program); }, withMinutes(program)},
        separator(),
        placeFor("mnuSimulate"),
    };
}

// --- Scan

Task<void> ScannerIndicators(Program& program)
{
    WriteScripts2File(program);
    if (co_await program.suite.common.ActivateWindow("Scanner - Brackmoor"))
        co_return;
    if (program.suite.config.RefreshON)
        SaveFiles(program);
    co_await BrackmoorB::ScanOxa(program);
}

Task<void> ScanWendle(Program& program)
{
    co_await saveFreshPrices(program);
    WriteScripts2File(program);
    co_await BrackmoorB::ScanWendle(program);
}

namespace {

Task<void> trackPercentages(Program& program, Period period)
{
    const bool weekly = period == Period::weekly;
    co_await (weekly ? BrackmoorB::ScanPercTrackerWeekly : BrackmoorB::ScanPercTrackerDaily)(program);
    program.suite.common.PostServerLog(weekly ? "%Tracker2 - Weekly" : "%Tracker2 - Daily", 3);
}

/// The scanner answers with LOADSMARTALERTS.
Task<void> findSmartAlerts(Program& program)
{
    co_await saveFreshPrices(program);
    co_await BrackmoorB::LoadSmartAlerts(program);
}

}

MenuLines scanMenu(Program& program)
{
    return {
        {0, "mnuScan", "Scan..."},
        {1, "mnuScannerIndicators", "Indicators", [&] { return ScannerIndicators(program); }},
        {1, "mnuScannerIntradayTrend", "Intraday Trend", [&] { return ScanWendle(program); }, withMinutes(program)},
        separator(),
        {1, "mnuScanPercTracker", "% Tracker - Hourly", starts(program, BrackmoorB::ScanPercTracker),
         withMinutes(program)},
        {1, "mnuScanPercTrackerDaily", "% Tracker - Daily", [&] { return trackPercentages(program, Period::daily); }},
        {1, "mnuScanPercTrackerWeekly", "% Tracker - Weekly",
         [&] { return trackPercentages(program, Period::weekly); }},
    };
}

MenuLines smartAlertsLines(Program& program)
{
    return {{1, "mnuLoadSmartAlerts", "Load - SMART", [&] { return findSmartAlerts(program); },
             forAdministrators(program)}};
}

// --- History

namespace {

/// Without `days` the user is asked.
Task<void> showHistory(Program& program, std::optional<int> days)
{
    if (!co_await program.suite.config.InternetCheck())
        co_return;
    if (!days && co_await AskConfirmationCode(program.suite, 3, program.watch().asWindow()))
        days = co_await askHistoryDays(program.suite, program.watch().asWindow());
    if (days.value_or(0) == 0)
        co_return;
    SaveFiles(program);
    co_await LaunchHistory(program, *days);
}

}

MenuLines historyMenu(Program& program)
{
    return BuildHistoryMenu([&program](std::optional<int> days) { return showHistory(program, days); });
}

// --- Feed and Feeder

namespace {

Task<void> feedExcel(Program& program)
{
    if (co_await program.suite.common.ShowMsgBox("Try TUPKA and add your own calculated columns.", Common::twoButtons,
                                                 "Yes Try", "No"))
        program.watch().runMenu("mnuMiTupka");
    else
        co_await BrackmoorB::FeedExcel(program);
}

Task<void> startForAuthor(Program& program, const BrackmoorB::Launch& launch)
{
    if (!program.suite.config.AdminUser)
        co_return co_await program.suite.tell("This option is only for Author use.");
    SaveFiles(program);
    co_await launch(program);
}

}

MenuLines feedMenu(Program& program)
{
    auto forAuthor = [&](const BrackmoorB::Launch& launch) {
        return [&program, &launch] { return startForAuthor(program, launch); };
    };
    return {
        {0, "mnuFeed", "Feed"},
        {1, "mnuFeedAmiBroker", "1. Amibroker", starts(program, BrackmoorB::FeedAmibroker), withMinutes(program)},
        {1, "mnuFeedAmiSnapShot", "2. Amibroker - SnapShot", starts(program, BrackmoorB::FeedAmibrokerSnapShot),
         withMinutes(program)},
        {1, "mnuFeedExcel", "3. Microsoft - Excel", [&] { return feedExcel(program); }},
        separator(),
        {1, "mnuFeedMiTupka", "4. Portfolio", forAuthor(BrackmoorB::Portfolio)},
        {1, "mnuTrackerBrackmoor", "5. Tracker - Brackmoor", forAuthor(BrackmoorB::BrackmoorTracker)},
        {1, "mnuTrackerPortfolio", "6. Tracker - Portfolio", forAuthor(BrackmoorB::PortfolioTracker)},
    };
}

MenuLines feederMenu(Program& program)
{
    return {
        {0, "mnuFeeder", "Feeder"},
        {1, "mnuServerFeeder", "Feed - Server",
         [&] { return tellingErrors(program.suite, "Feeder Error: ", BrackmoorB::ServerFeed2(program)); }},
        placeFor("mnuDownloadFeeder"),
    };
}
