#pragma once

#include <deque>

#include "platform/desktop/Window.h"
#include "scanner/loop/Live.h"
#include "scanner/scans/ResultRow.h"
#include "scanner/scans/Scans.h"
#include "shared/windows/list/ListTools.h"

namespace scanner {

/// The stocks that a scan found, with live prices. After an indicator scan, the window can repeat it by the clock.
class frmScanResult : public desktop::Window
{
public:
    explicit frmScanResult(Scans& scans);

    // One of these fills the window, once.
    void showHits(ScanQuestion question, const std::vector<Hit>& hits);
    void showTrends(const std::vector<TrendHit>& hits);

    /// Opens a stock's chart table with the scan's parameters; for a trend, with those of the chart tables' settings.
    void OpenOxa(std::string_view iName, int iMinutes);

    bool isWorking() const { return !m_refreshing.idle() || !m_rescanning.idle(); }

    desktop::ListView* lv = new desktop::ListView(body());

protected:
    void onLoad() override;
    void onUnload() override;
    void onKeyDown(desktop::Key& key) override;

private:
    // frmScanResult.cpp
    desktop::MenuLines fileMenu();
    desktop::MenuLines scanMenu();
    void LoadIndicatorRows(const std::vector<Hit>& hits);
    void add(ResultRow row);
    void paint(const ResultRow& row, int column, desktop::Cell& cell) const;
    void SetStatusBar();
    void showTime();
    void open(const std::string& name);
    TechParams LoadTechParams(const std::string& file, std::string_view section) const;
    Task<void> follow();
    Task<void> RefreshPrices();
    Task<void> CopyToClipboard(bool all);
    Task<void> scanIndicators();
    Task<void> scanTrends();
    void saveScanList() const;

    // Rescanning.cpp
    Task<void> startAutoScan();
    void stopAutoScan();
    Task<void> minutePassed();
    Task<void> AutoScan();
    Task<void> rescan(IndicatorScan& scan, Show show, bool& pricesCame);
    void tellMissedScan(const std::string& why);

    enum Panel {
        messagePanel = 1,
        barPanel,
        excelPanel,
        macdPanel,
        stochasticsPanel,
        rsiPanel,
        noticePanel,
        timePanel
    };
    enum class Auto { never, started, stopped };

    Scans& m_scans;
    Suite& m_suite;
    ListTools m_tools;
    std::optional<ScanQuestion> m_question; // none for trends
    std::deque<ResultRow> m_rows;           // the list's records
    bool m_showsPrices = false;
    PriceWatch m_prices;

    Auto m_auto = Auto::never;
    AutoScanChoice m_autoChoice;
    std::optional<Moment> LastAutoScan;
    std::string m_missedScan; // when and why the last re-scan failed
    int m_failuresTold = 0;

    events::Timer tmrRefresh;
    events::Timer Timer1; // of the re-scan
    events::Tasks m_refreshing;
    events::Tasks m_rescanning;
    events::Tasks m_trendScan;
    events::Tasks m_tasks;
};

}
