#pragma once
// The notifications window: the day's groups of rows, the newest on top. Closing only hides it.

#include <deque>

#include "platform/desktop/Window.h"
#include "shared/launch/StockActions.h"
#include "shared/windows/list/ListTools.h"

class Notifications;

class frmNotify : public desktop::Window
{
public:
    frmNotify(Suite& suite, Notifications& notifications, StockActions actions);

    /// Groups were added. They are listed together once the refresh is over, and a hidden window comes back.
    void showNewRows();
    /// The notes were replaced.
    void listAnew();
    /// Stores the layout and the notes, and ends the window for good.
    void saveAndUnload();

    desktop::ListView* const lv = new desktop::ListView(body());

protected:
    void onLoad() override;
    void onResize() override;
    desktop::Closing onClose(desktop::ClosedBy by) override;

private:
    void addMenus();
    Task<void> listSoon();
    void listNewRows();
    void saveSettings();
    const desktop::ListRow* rowBelow(const desktop::ListRow& row) const;
    void listKey(desktop::Key& key);
    void act(std::string_view tag);

    Suite& m_suite;
    Notifications& m_notifications;
    StockActions m_actions;
    ListTools m_tools;
    /// What the list's rows stand for: a place from the top, not a note. So new notes add rows at the list's end, which
    /// costs the same however long the day has been.
    std::deque<int> m_places;
    bool m_listingSoon = false;
    bool m_ending = false;
    events::Tasks m_tasks;
};
