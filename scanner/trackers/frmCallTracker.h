#pragma once

#include "scanner/trackers/CallColumns.h"
#include "scanner/trackers/TrackerWindow.h"

class frmSQLFilters;

namespace scanner {

/// The calls of a group of stocks on five intervals side by side, each with its age in bars.
class frmCallTracker : public TrackerWindow
{
public:
    explicit frmCallTracker(start::Sibling& sibling);

protected:
    void onLoad() override;
    void onUnload() override;
    void ApplyFilter() override;
    void showTime() override;
    std::string oldPrices() const override { return m_group ? m_prices.oldNotice() : ""; }

private:
    void LoadColumns();
    void chooseColors();
    void addMenus();
    void paint(const Script& stock, int column, desktop::Cell& cell) const;
    void listKey(desktop::Key& key);

    Task<void> refresh(int group);
    Task<void> startAutoRefresh();
    void openFilterEditor();
    void removeFilter();
    bool isFiltered() const { return !text::trim(FilterScript).empty(); }

    void chooseView(int number);
    void OpenView(int number);
    std::string viewName() const; // empty until one was opened
    void saveView() const;

    struct Source {
        const CallColumn* column;
        bool isAge;
    };
    std::vector<Source> m_sources; // of the columns behind the change
    static constexpr GridColors onWhite{.RedColor = desktop::rgb(255, 0, 0)};
    GridColors m_colors = onWhite;
    std::optional<int> m_group; // that was refreshed last
    bool m_computing = false;
    int m_view = 0;
    std::string FilterScript;
    desktop::WindowRef<frmSQLFilters> m_editor;
    events::Timer Timer1; // of the automatic refresh
};

}
