#pragma once

#include "main/world/WorldList.h"
#include "platform/desktop/MenuLine.h"
#include "platform/desktop/Window.h"
#include "shared/windows/list/ListTools.h"

class Program;

/// The world's indices in a small window of their own, with a refresh of its own.
class frmWorld : public desktop::Window
{
public:
    explicit frmWorld(Program& program);

    /// Fills the list, unless that was done, and starts its refresh.
    void LoadFileWI();
    /// One refresh now, unless one is under way.
    void RefreshSheet();
    bool busy() const { return m_busy; }

protected:
    void onLoad() override;
    void onKeyDown(desktop::Key& key) override;

private:
    void buildList();
    void takeColors();
    desktop::MenuLines refreshMenu();
    Task<void> loadAndRefresh();
    Task<std::string> readList();
    Task<void> UpdateSheet_WI();
    std::string oldNotice() const;
    Task<void> choosePace(int seconds);
    void setPace(int seconds);
    void fillCell(const WorldList::Row& row, int column, desktop::Cell& cell) const;

    Program& m_program;
    Suite& m_suite;
    WorldList m_list;
    desktop::ListView* lv = new desktop::ListView(body());
    ListTools m_tools{m_suite, *this, *lv, "frmGoogle", HeaderRule::none};
    GridColors m_colors;
    int m_pace = 0; // seconds
    bool m_busy = false;
    events::Timer m_timer;
    events::Timer m_reconnect;
    events::Tasks m_tasks;
};

/// "Global" in the File menu.
void plugInWorld(Program& program);
