#pragma once
// A tracker: stocks with their price and rank at up to five moments that the user picked, and how far they have come
// since.

#include "portfolio/common/ListWindow.h"

namespace portfolio {

class frmTracker : public ListWindow
{
public:
    frmTracker(Session& session, Tracker tracker);

    /// Shows and fills the window.
    void LoadMe();

    /// Puts fresh quotes into the rows as they stand, and into the database.
    Task<void> UpdateUsingYahoo();

protected:
    void onLoad() override;

private:
    enum class Only { all, stocks, funds };

    void BuildColumns();
    desktop::MenuLines menuLines();
    void compute(const TrackedStock& stock, int column, desktop::Cell& cell) const;
    void LoadList();
    void sortBy(int column);
    void toggleDays();
    void showOnly(Only only);
    /// Also shows and keeps the time of the prices.
    void storePrices(const Quotes& prices, const std::optional<Moment>& time);
    void showStoredTime();
    /// False when no prices came; the status bar says so.
    Task<bool> fetchPrices();

    Task<void> trackHere();
    Task<Names> storeMarketPrices();
    Task<void> rankHere();
    Task<void> clearTracker();
    Task<void> addNewStock();
    Task<void> deleteSelected();

    const Tracker m_tracker;
    const std::string m_timeKey;        // in the settings
    std::vector<TrackedStock> m_stocks; // those of the list
    bool m_showsDays = false;
    Only m_only = Only::all;
    events::milliseconds LastSortTime{0};
};

}
