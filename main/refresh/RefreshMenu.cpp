#include "main/hooks/Hooks.h"
#include "main/refresh/LiveRefresh.h"

desktop::MenuLines refreshMenu(LiveRefresh& refresh)
{
    auto pace = [&](std::string_view name, int setting, const char* live, const char* replayed) {
        return desktop::MenuLine(
            1, name, "", [&refresh, setting] { refresh.RefreshInterval(setting); },
            {.checked = [&refresh, setting] { return refresh.pace() == setting; },
             .caption = [&refresh, live, replayed] { return refresh.simulating() ? replayed : live; }});
    };
    desktop::MenuLine stop = pace("mnuStop", 0, "", "");
    stop.state.caption = [&] { return refresh.pace() == 0 ? "Stopped..." : "Stop"; };
    return {
        {0, "mnuRefresh", "&Refresh", {.visible = [&] { return refresh.offered(); }}},
        {1, "mnuRefreshNow", "&Now", "F5", [&] { refresh.RefreshSheet(); }},
        {1, "", "-"},
        stop,
        // The settings 10 and 20 go faster than their numbers.
        pace("mnu10Seconds", 10, "Every 07 Seconds...", "Every 1 Seconds..."),
        pace("mnu20Seconds", 20, "Every 10 Seconds...", "Every 2 Seconds..."),
        pace("mnu30Seconds", 30, "Every 30 Seconds...", "Every 3 Seconds..."),
        pace("mnu40Seconds", 40, "Every 40 Seconds...", "Every 5 Seconds..."),
        pace("mnu60Seconds", 60, "Every minute...", "Every 10 Seconds..."),
    };
}
