// The result window's automatic re-scan.

#include "platform/desktop/StatusBar.h"
#include "scanner/loop/Progress.h"
#include "scanner/scans/frmAutoScanSettings.h"
#include "scanner/scans/frmScanResult.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

using namespace std::chrono_literals;

namespace scanner {

namespace {

/// Why a re-scan has no answer; empty when it has one, or the user has ended it.
std::string problemOf(const Outcome& outcome, const IndicatorScan& scan, bool pricesCame)
{
    if (outcome.error)
        return *outcome.error + "(" + std::to_string(scan.step()) + ")";
    if (!outcome.done)
        return {};
    if (!pricesCame)
        return "No prices came"; // Hits at old prices would be announced as new ones.
    return scan.allFailed() ? scan.failures().summary() : scan.notice();
}

}

Task<void> frmScanResult::startAutoScan()
{
    frmAutoScanSettings dialog(m_suite, m_scans.lastAutoScanChoice);
    co_await dialog.showDialog(this);
    m_scans.lastAutoScanChoice = dialog.choice();
    if (!dialog.OKClicked)
        co_return;
    m_autoChoice = dialog.choice();
    m_auto = Auto::started;
    m_missedScan.clear();
    Timer1.start(1min);
    statusBar().setText(messagePanel, "In Auto Scan");
    m_suite.common.PostServerLog("Scanner - Auto Scan Started", 6);
}

/// A re-scan that is under way is finished, and is the last.
void frmScanResult::stopAutoScan()
{
    m_auto = Auto::stopped;
    m_missedScan.clear();
    Timer1.stop();
    statusBar().setText(messagePanel, "Auto Scan Stopped");
}

/// Scans again when the interval is over, while new prices are to be expected.
Task<void> frmScanResult::minutePassed()
{
    AutoScanChoice choice = m_autoChoice;
    if (!m_missedScan.empty())
        choice.AutoScanEvery = 0; // the shortest interval, so that a scan that failed is repeated soon
    if (co_await dataIsOld(m_suite))
        Timer1.stop(); // `RefreshPrices` tells the user.
    else if (m_prices.isDue() && choice.isDue(m_suite.marketTime.now(), LastAutoScan))
        co_await AutoScan();
}

Task<void> frmScanResult::rescan(IndicatorScan& scan, Show show, bool& pricesCame)
{
    pricesCame = co_await fetchLivePrices(m_scans.sibling.scripts, Records::reload);
    if (pricesCame)
        co_await scan.run([choice = m_autoChoice](const Script& stock) { return choice.takes(stock); }, show);
}

/// Says in the status bar why there is no new result. The rows of the last scan stay.
void frmScanResult::tellMissedScan(const std::string& why)
{
    m_suite.common.PostServerLog("BrackmoorB - AutoScan - Error - " + why, 3);
    m_missedScan =
        "Not scanned at " + text::format(m_suite.marketTime.now(), "hh:mm") + ": " + why.substr(0, why.find(". "));
    statusBar().setText(messagePanel, m_missedScan);
    statusBar().setPanelToolTip(messagePanel, why);
}

Task<void> frmScanResult::AutoScan()
{
    m_suite.common.PostServerLog("Scanner - Auto Scanning", 3);
    if (const std::string notice = noBarsYet(m_suite, m_question->tp.iMinutes); !notice.empty())
        co_return tellMissedScan(notice);
    IndicatorScan scan(m_scans.sibling.scripts, *m_question, IndicatorScan::MinuteFiles::update);
    bool pricesCame = false;
    const Outcome outcome =
        co_await withProgress("Auto Scanning Started", [&](Show show) { return rescan(scan, show, pricesCame); });
    if (const std::string problem = problemOf(outcome, scan, pricesCame); !problem.empty())
        co_return tellMissedScan(problem);
    m_missedScan.clear();
    LastAutoScan = m_suite.marketTime.now();
    if (!outcome.done)
        co_return;

    LoadIndicatorRows(scan.hits());
    setCaption("Auto Scanned - Brackmoor Indicators  - " + m_question->frame());
    if (m_auto == Auto::started)
        statusBar().setText(messagePanel, "In Auto Scan");
    showTime();
    toFront();
    m_suite.common.PlaySound("talert.wav");

    // A box comes only when more stocks fail than before, since the same few may fail at every scan.
    statusBar().setPanelToolTip(messagePanel, scan.failures().summary());
    if (scan.failures().count() > m_failuresTold) {
        m_failuresTold = scan.failures().count();
        m_tasks.start(m_suite.tell(failureNotice(scan.failures())));
    }
    m_suite.common.ShowAlertPopup({.name = leadingIndex,
                                   .title = "Brackmoor",
                                   .text = "Auto Scanned Finished",
                                   .details = "Please check your indicators in Scanned Window",
                                   .seconds = 20});
}

}
