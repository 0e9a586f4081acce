#include "main/notifications/frmNotifySettings.h"

#include <algorithm>

#include "main/notifications/NotifySwitches.h"

namespace {

/// The room above the first row of a group, in twips.
double AddTop(int row)
{
    if (row == 3)
        return 80;
    return row == 5 || row == 14 || row == 23 ? 100 : 0;
}

const NotifyCondition& condition(int number)
{
    return *std::ranges::find(notifyConditions(), number, &NotifyCondition::number);
}

}

frmNotifySettings::frmNotifySettings(NotifySwitches& switches) : m_switches(switches)
{
    setCaption("Notification Settings - Brackmoor");
}

void frmNotifySettings::onLoad()
{
    auto column = [](std::string_view title, int offset) {
        Column made{title};
        for (int row = 1; row <= NotifyCondition::perPeriod; ++row) {
            const NotifyCondition& each = condition(offset + row);
            made.entries.push_back({each.number, numbered(row, each.caption), each.toolTip, AddTop(row)});
        }
        return made;
    };
    std::vector<Entry> below;
    for (int number = 2 * NotifyCondition::perPeriod + 1; number <= NotifyCondition::last; ++number)
        below.push_back({number, std::string(condition(number).caption), {}, below.empty() ? 100.0 : 0});
    below.push_back({NotifySwitches::removeAll, "Notifications - Remove All", {}, 150});
    layOut({.columnWidth = 4500, .entryHeight = 240, .fontSize = 10}, column("Daily Indicators", 0),
           column("Weekly Indicators", NotifyCondition::perPeriod), below);
}

bool frmNotifySettings::isChosen(int number) const
{
    return m_switches.NotifyFlags[std::size_t(number)];
}

void frmNotifySettings::pick(int number)
{
    m_switches.pick(number);
}
