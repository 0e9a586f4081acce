#include "scanner/scans/Scans.h"

#include "scanner/loop/Live.h"
#include "scanner/loop/Progress.h"
#include "scanner/scans/frmScanResult.h"
#include "scanner/scans/frmScanner.h"
#include "scanner/scans/frmScanner2.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

using text::fromNumber;

namespace scanner {

namespace {

std::string logLine(const ScanQuestion& question)
{
    const TechParams& tp = question.tp;
    return "zorv - ScanOxa - " + question.frame() + " - MACD(" + fromNumber(tp.i12EMA) + ", " + fromNumber(tp.i26EMA) +
           ", " + fromNumber(tp.i9EMA) + ") - EMA(" + fromNumber(tp.i5EMA) + ", " + fromNumber(tp.i20EMA) + ") - SS(" +
           fromNumber(tp.iK) + ", " + fromNumber(tp.iD) + ") - RSI(" + fromNumber(tp.iRSI) + ")";
}

Task<void> scanListedStocks(Scripts& scripts, IndicatorScan& scan, Show show)
{
    const Suite& suite = scripts.market().suite;
    // Fetched only now, since the dialog may have been open for hours.
    scan.addsLivePrices = !needsLivePrices(suite) || co_await PriceWatch(scripts).take();
    co_await scan.run(readScanList(suite.config), std::move(show));
}

}

std::string failureNotice(const Failures& failures)
{
    return "Not every stock was scanned: " + failures.summary();
}

Task<void> Scans::ScanOxa()
{
    const auto dialog = desktop::makeWindow<frmScanner>(*this);
    dialog->Initialize();
    dialog->toFront();
    co_return;
}

Task<bool> Scans::ScanOxa2(ScanQuestion question, IndicatorScan::MinuteFiles minuteFiles)
{
    if (co_await tellPastDay())
        co_return true;
    if (const std::string notice = noBarsYet(suite, question.tp.iMinutes); !notice.empty()) {
        co_await suite.tell(notice);
        co_return false;
    }
    IndicatorScan scan(sibling.scripts, question, minuteFiles);
    const Outcome outcome = co_await withProgress(
        "Scanning Indicators....", [&](Show show) { return scanListedStocks(sibling.scripts, scan, show); });
    if (outcome.error)
        co_await tellError(*outcome.error, scan.step());
    if (!outcome.done)
        co_return !outcome.error;

    question.tp.UpdateDBIni("Scanned");
    if (!scan.hits().empty()) {
        suite.common.PostServerLog(logLine(question), 5);
        desktop::makeWindow<frmScanResult>(*this)->showHits(question, scan.hits());
    } else if (!scan.notice().empty()) {
        co_await suite.tell(scan.notice());
    } else if (!scan.allFailed()) {
        co_await suite.tell("No Result found in Scanning Results From visible list of Stocks in Brackmoor.\n\n"
                            "If you have applied Filtes in Brackmoor then remove the filters and try again.");
    }
    if (scan.failures().count() > 0)
        co_await suite.tell(failureNotice(scan.failures()));
    if (!scan.addsLivePrices)
        co_await suite.tell("The live prices didn't come. Only the stored ones were scanned.");
    co_return scan.notice().empty();
}

Task<bool> Scans::tellPastDay()
{
    const bool isOld = co_await dataIsOld(suite);
    if (isOld)
        co_await suite.tell(suite.marketTime.oldDataNotice());
    co_return isOld;
}

Task<void> Scans::tellError(std::string description, int step)
{
    suite.common.PostServerLog("zorv - ScanOxa - Error - " + description, 3);
    co_await suite.tell("Following Error occured during Scanning\n" + description +
                        "\nError Line: " + std::to_string(step) + "\nPlease contact author.");
}

Task<void> Scans::ScanWendle()
{
    frmScanner2 dialog(sibling.scripts);
    co_await dialog.showDialog();
    if (!dialog.OKClicked || co_await tellPastDay())
        co_return;

    TrendScan scan;
    scan.update = dialog.chkUpdateDB->isChecked();
    const Outcome outcome =
        co_await withProgress(loadingText, [&](Show show) { return scan.run(sibling.scripts, show); });
    if (outcome.error)
        throw Error(errors::network, *outcome.error);
    if (!outcome.done)
        co_return;
    desktop::makeWindow<frmScanResult>(*this)->showTrends(scan.hits);
    if (scan.metOldFiles)
        co_await suite.tell(
            "Stocks whose minutes are missing or older than today's trading were left out. Please tick \"Update DB "
            "Before Scan\".");
    if (scan.failures.count() > 0)
        co_await suite.tell(failureNotice(scan.failures));
}

}
