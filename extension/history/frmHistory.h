#pragma once
// The history window: a row a stock over the chosen days. It has no timer; choosing days brings fresh prices.

#include "platform/desktop/Window.h"
#include "shared/windows/list/ListTools.h"

namespace extension {

class Application;

class frmHistory : public desktop::Window
{
public:
    explicit frmHistory(Application& application);

    void UpdateListView(std::string_view history);

protected:
    void onLoad() override;
    void onUnload() override;
    void onKeyDown(desktop::Key& key) override;

private:
    void LoadColumns();
    void addMenus();
    /// An empty text stands for the history's heading.
    void ShowStatus(std::string_view text);
    /// Without a number the user is asked.
    Task<void> chooseDays(std::optional<int> days);
    Task<void> editColors();
    void closeAtOnce();

    Application& m_application;
    Suite& m_suite;
    desktop::ListView* lv = new desktop::ListView(body());
    ListTools m_tools;
    std::string StatusText;
    std::optional<events::milliseconds> LastQuoteRefresh;
    bool m_savesLayout = true;
    events::Tasks m_tasks;
};

}
