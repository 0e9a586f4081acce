#include "main/hooks/Hooks.h"
#include "main/refresh/LiveRefresh.h"

desktop::MenuLines refreshMenu(LiveRefresh& refresh)
{
    auto pace = [&](std::string_view name, std::string_view caption, int setting) {
        return desktop::MenuLine(1, name, caption, [&refresh, setting] { refresh.RefreshInterval(setting); },
                                 {.checked = [&refresh, setting] { return refresh.pace() == setting; }});
    };
    desktop::MenuLine stop = pace("mnuStop", "Stop", 0);
    stop.state.caption = [&] { return refresh.pace() == 0 ? "Stopped..." : "Stop"; };
    return {
        {0, "mnuRefresh", "&Refresh", {.visible = [&] { return refresh.offered(); }}},
        {1, "mnuRefreshNow", "&Now", "F5", [&] { refresh.RefreshSheet(); }},
        {1, "", "-"},
        stop,
        // The settings 10 and 20 go faster than their numbers.
        pace("mnu10Seconds", "Every 07 Seconds...", 10),
        pace("mnu20Seconds", "Every 10 Seconds...", 20),
        pace("mnu30Seconds", "Every 30 Seconds...", 30),
        pace("mnu40Seconds", "Every 40 Seconds...", 40),
        pace("mnu60Seconds", "Every minute...", 60),
    };
}
