#pragma once

#include "scanner/trackers/Hours.h"
#include "scanner/trackers/TrackerWindow.h"

namespace scanner {

/// The hourly percentage tracker, which follows the running hour while the market is open.
class frmPercTracker : public TrackerWindow
{
public:
    explicit frmPercTracker(start::Sibling& sibling);

protected:
    void onLoad() override;
    void onUnload() override;
    void ApplyFilter() override;
    void showTime() override;

private:
    void addMenus();
    void paint(const Script& stock, int column, desktop::Cell& cell) const;
    void list();

    Task<void> refreshIfAllowed();
    Task<void> PercScanner();
    Task<void> compute(Show show);
    Task<void> follow();
    bool isFinal() const;

    Hours m_hours;
    bool m_sortsItself = true;
    bool m_missedLivePrices = false; // so the hours were computed without the day's open and the newest price
    bool m_brokeOff = false;         // the last computation ended with an error
    events::Timer m_follower;        // of the clock and the prices
};

}
