#pragma once
// The history window: a row a stock over the chosen days. Its prices are those of the moment at which they were chosen.

#include "platform/desktop/Window.h"
#include "shared/windows/list/ListTools.h"

namespace extension {

class Application;

class frmHistory : public desktop::Window
{
public:
    explicit frmHistory(Application& application);

    /// On a live day the stocks' records go into the figures. `notice` stands behind the heading.
    void UpdateListView(std::string_view history, bool liveDay, std::string_view notice);

protected:
    void onLoad() override;
    void onUnload() override;
    void onKeyDown(desktop::Key& key) override;

private:
    void LoadColumns();
    void addMenus();
    /// An empty text stands for the history's heading.
    void ShowStatus(std::string_view text);
    Task<void> followDay();
    /// Without a number the user is asked.
    Task<void> chooseDays(std::optional<int> days);
    void closeAtOnce();

    Application& m_application;
    Suite& m_suite;
    desktop::ListView* lv = new desktop::ListView(body());
    ListTools m_tools;
    std::string StatusText;
    bool m_savesLayout = true;
    events::Timer m_watch;
    events::Tasks m_tasks;
};

}
