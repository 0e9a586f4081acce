#pragma once
// The pre-open market of all stocks, refreshed by the clock from 14 minutes before the market opens until 4 before.

#include "charttable/exchange/PreOpen.h"
#include "platform/desktop/Window.h"
#include "shared/windows/list/ListTools.h"

namespace charttable {

class frmPreOpen : public desktop::Window
{
public:
    static constexpr std::string_view title = "PreOpen - Brackmoor";

    frmPreOpen(Suite& suite, Scripts& scripts);

    /// Fills in the names, and refreshes at once if it is time.
    void LoadScripts();
    bool refreshing() const { return !m_tasks.idle(); }

    desktop::ListView* const lv = new desktop::ListView(body());

protected:
    void onLoad() override;
    void onResize() override;
    void onUnload() override;

private:
    void LoadColumns();
    void RefreshList();
    void ShowMessage(std::string_view text);
    std::int64_t minutesToOpen() const;
    void tick();
    Task<void> refresh();

    Suite& m_suite;
    Scripts& m_scripts;
    PreOpen m_market;
    ListTools m_tools;
    events::Timer Timer1;
    events::Timer m_clock;
    events::Tasks m_tasks;
};

}
