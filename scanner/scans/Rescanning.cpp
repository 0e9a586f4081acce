// The result window's automatic re-scan.

#include "platform/desktop/StatusBar.h"
#include "scanner/loop/Progress.h"
#include "scanner/scans/RowChoices.h"
#include "scanner/scans/frmAutoScanSettings.h"
#include "scanner/scans/frmScanResult.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

using namespace std::chrono_literals;

namespace scanner {

Task<void> frmScanResult::startAutoScan()
{
    frmAutoScanSettings dialog(m_suite, m_scans.lastAutoScanChoice);
    co_await dialog.showDialog(this);
    m_scans.lastAutoScanChoice = dialog.choice();
    if (!dialog.OKClicked)
        co_return;
    m_autoChoice = dialog.choice();
    m_auto = Auto::started;
    Timer1.start(1min);
    statusBar().setText(messagePanel, "In Auto Scan");
    m_suite.common.PostServerLog("Scanner - Auto Scan Started", 6);
}

/// A re-scan that is under way is finished, and is the last.
void frmScanResult::stopAutoScan()
{
    m_auto = Auto::stopped;
    Timer1.stop();
    statusBar().setText(messagePanel, "Auto Scan Stopped");
}

/// Only while the market moves.
Task<void> frmScanResult::minutePassed()
{
    if (co_await dataIsOld(m_suite))
        Timer1.stop(); // The refresh of the prices says so.
    else if (m_prices.isDue() && m_autoChoice.isDue(m_suite.marketTime.now(), LastAutoScan))
        co_await AutoScan();
}

Task<void> frmScanResult::rescan(IndicatorScan& scan, Show show, bool& pricesCame)
{
    pricesCame = co_await fetchLivePrices(m_scans.sibling.scripts, Records::reload);
    if (pricesCame)
        co_await scan.run([choice = m_autoChoice](const Script& stock) { return choice.takes(stock); }, show);
}

Task<void> frmScanResult::AutoScan()
{
    m_suite.common.PostServerLog("Scanner - Auto Scanning", 3);
    IndicatorScan scan(m_scans.sibling.scripts, *m_question, IndicatorScan::MinuteFiles::update);
    bool pricesCame = false;
    const Outcome outcome =
        co_await withProgress("Auto Scanning Started", [&](Show show) { return rescan(scan, show, pricesCame); });
    if (outcome.error) {
        Timer1.stop();
        LoadIndicatorRows(scan.hits());
        const std::string error = *outcome.error + "(" + std::to_string(scan.step()) + ")";
        m_suite.common.PostServerLog("BrackmoorB - AutoScan - Error - " + error, 3);
        co_await m_suite.tell("Following Error occured during Scanning\n" + error + "\n\nPlease contact author.");
        co_return;
    }
    if (outcome.done && !pricesCame) {
        // Hits at old prices would be announced as new ones. The next minute tries again.
        statusBar().setText(messagePanel, "No prices at " + text::format(m_suite.marketTime.now(), "hh:mm:ss"));
        co_return;
    }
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

    // The same few would bring a box at every scan.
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
