#pragma once
// The pre-open market of all stocks, refreshed by the clock from 14 minutes before the market opens until 4 before. The
// next day its prices are old ones.

#include <optional>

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
    void onResize() override { m_tools.useColorsOf("frmGoogle"); }
    void onUnload() override;

private:
    void LoadColumns();
    void RefreshList();
    void showStart();
    /// Whether it is at most so many minutes until the market opens.
    bool isAt(int minutesToOpen) const;
    enum class By { clock, user };
    void refresh(By by) { m_tasks.startIfIdle(bringPrices(by)); }
    Task<void> bringPrices(By by);
    void becomeOld();

    Suite& m_suite;
    Scripts& m_scripts;
    PreOpen m_market;
    ListTools m_tools;
    events::Timer Timer1;
    std::optional<Moment> m_refreshed; // when the prices came, by the market's time
    bool m_isFinal = false;
    events::Tasks m_tasks;
};

}
