#pragma once
// What the chart table and the tracker have in common: a window that is one list of one stock's bars.

#include <memory>

#include "platform/desktop/Window.h"
#include "shared/settings/Screen.h"
#include "shared/windows/list/ListTools.h"
#include "shared/windows/start/Sibling.h"

namespace charttable {

class StockWindow : public desktop::Window
{
public:
    desktop::ListView* const lv = new desktop::ListView(body());

protected:
    /// `section` names the list in the colours file and the columns file. A stock's name that could lead out of the
    /// price database is an error.
    StockWindow(start::Sibling& sibling, const std::string& name, std::string section);

    /// Runs the window's first filling among its `tasks`, then shows it. The answer is false when the window was closed
    /// before that; it is the filling's error when that failed, and the window is gone then.
    events::Answer<bool> open(events::Tasks& tasks, Task<void> filling);

    /// The Bar and Excel menus, and the right-click menu without the `disabled` tags.
    void addStockMenus(events::Tasks& tasks, std::initializer_list<std::string_view> disabled = {});
    /// The note with which a trade at this row goes into the trade book.
    virtual std::string TradeNote(const desktop::ListRow&) const { return {}; }

    void loadPrimes();
    /// Whether the whole part of the price, as it is shown, is a prime number.
    bool isPrime(double price) const;

    void onResize() override { KeepTitleOnScreen(*this); }
    void onUnload() override;

    start::Sibling& m_sibling;
    Suite& m_suite;
    const std::string m_name;
    ListTools m_tools;

private:
    Task<void> fillAndShow(Task<void> filling);
    Task<void> trade(std::string side, std::string priceColumn);

    events::Answer<bool> m_opened;
    bool m_wasFilled = false;
};

/// The loading window of this program, at the foot of the screen.
std::unique_ptr<LoadingWindow> showLoading(Suite& suite, std::string_view message);

}
