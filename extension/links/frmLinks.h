#pragma once
// The knowledge links. Everybody finds, opens and copies them; administrators change the server's list here.

#include "extension/links/LinkList.h"
#include "platform/desktop/Window.h"
#include "shared/windows/list/ListTools.h"

namespace extension {

class frmLinks : public desktop::Window
{
public:
    static constexpr std::string_view title = "Knowledge Links - Brackmoor";

    explicit frmLinks(Suite& suite);

    /// Fills the list anew, in the server's order.
    Task<void> LoadMe();
    /// The row takes the target's place; the server learns of it with "Update All".
    void LVDragDropSingle(desktop::ListRow& dragged, desktop::ListRow* target);

protected:
    void onLoad() override;
    void onResize() override;
    void onUnload() override { m_tools.saveLayout(); }

private:
    Task<void> open();
    void copy();
    Task<void> find();

    /// An administrator's command; one at a time, so that its row stays what it was.
    desktop::MenuLine adminLine(std::string_view name, std::string_view caption, Task<void> (frmLinks::*command)());
    Task<bool> confirmTwice(std::string question, std::string again);
    Task<void> add();
    Task<void> edit();
    Task<void> remove();
    Task<void> updateAll();

    Suite& m_suite;
    desktop::ListView* lv = new desktop::ListView(body());
    ListTools m_tools;
    std::string m_lastSearch;
    bool m_isServers = false;
    events::Tasks m_change; // an administrator's command
    events::Tasks m_tasks;
};

}
