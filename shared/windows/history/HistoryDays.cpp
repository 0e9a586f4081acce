#include "shared/windows/history/HistoryDays.h"

#include "platform/desktop/Dialogs.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"

desktop::MenuLines BuildHistoryMenu(std::function<Task<void>(std::optional<int> days)> onChoice)
{
    desktop::MenuLines lines{{0, "mnuHistory", "&History"}};
    for (int days : {1, 2, 3, 4, 5, 10, 15, 20, 25, 30, 50, 60, 90, 100, 180, 200, 360}) {
        const std::string number = std::to_string(days);
        lines.push_back({1, "mnuDaysHistory" + number, number + (days == 1 ? " Day" : " Day's..."),
                         [onChoice, days] { return onChoice(days); }});
    }
    lines.push_back({1, "mnuDaysHistoryCustom", "Custom...", [onChoice] { return onChoice({}); }});
    return lines;
}

Task<int> askHistoryDays(Suite& suite, desktop::Window* owner)
{
    constexpr double mostDays = 32767;
    const auto answer = co_await desktop::inputBox(owner, {"Please enter Days:", "Days"});
    if (!answer || answer->empty())
        co_return 0;
    const double days = text::leadingNumber(*answer);
    if (days > 0.5 && days <= mostDays)
        co_return int(text::whole(days));
    co_await suite.tell("Please enter valid Numeric Days");
    co_return 0;
}
