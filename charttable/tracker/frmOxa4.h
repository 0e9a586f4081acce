#pragma once
// The window of the moving-average tracker. No timer refreshes it, but one watches for the day to pass, so that old
// prices are marked as old.

#include "charttable/common/StockWindow.h"

class Script;

namespace charttable {

struct TrackerSheet;

std::string trackerCaption(std::string_view name);
/// A stock that the data files don't have is an error.
Task<void> OpenDMATracker(start::Sibling& sibling, std::string name);

class frmOxa4 : public StockWindow
{
public:
    frmOxa4(start::Sibling& sibling, const std::string& name);

    /// Fills the list and shows the window: see StockWindow::open.
    events::Answer<bool> LoadMe();

protected:
    void onLoad() override;
    void onUnload() override;

private:
    void LoadColumns();
    enum class Quote { known, fresh };
    Task<void> RefreshSheet(Quote quote, bool needsAllDays = false);
    Task<bool> takeNewDay();
    Task<void> watchDay();
    void showWarning();
    std::string warning() const;
    void fill(const TrackerSheet& sheet);
    void markPrimes();

    Script& m_stock;
    bool m_loading = false;
    std::int64_t m_day;    // of the files that the rows are of
    std::string m_warning; // what is wrong with them; empty when all is well
    events::Timer m_dayWatch;
    events::Tasks m_watching;
    events::Tasks m_tasks;
};

}
