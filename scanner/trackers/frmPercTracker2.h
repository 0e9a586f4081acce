#pragma once

#include <memory>

#include "scanner/trackers/TrackerWindow.h"
#include "scanner/trackers/Tracking.h"

namespace scanner {

/// The daily or weekly percentage tracker: where and when each stock crossed the chosen indicator.
class frmPercTracker2 : public TrackerWindow
{
public:
    frmPercTracker2(start::Sibling& sibling, Period period);

protected:
    void onLoad() override;
    void ApplyFilter() override;
    std::string oldPrices() const override { return m_prices.oldNotice(); }

private:
    void LoadColumns();
    void addMenus();
    void choose(const Indicator& indicator);
    Task<void> toggleCross();

    /// A stock that failed has no line in the day's file. Asking for it again is left to the user.
    enum class Missing { leave, compute };
    Task<void> PercScanner(Missing missing);
    Task<bool> compute(std::function<bool(const Script&)> wanted);

    Period m_period;
    const Indicator* m_indicator = &trackerIndicators().front();
    bool m_wasChosen = false;
    std::unique_ptr<Tracking> m_tracking;
    int m_crossDays = 0; // 0: no such filter
};

}
