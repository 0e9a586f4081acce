#include "main/notifications/NotifySwitches.h"

#include <algorithm>

#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

namespace {

using T = NotifyTicks;

constexpr std::string_view section = "Notify";

struct Switch {
    bool T::*tick;
    std::string_view key; // none: not stored
    std::string_view logText;
    bool T::*needs = nullptr; // a tick that is set along with this one
    bool T::*excludes = nullptr;
};

// The server's log is searched for these texts as they are spelled.
constexpr Switch switches[] = {
    {&T::IndicatorsNotificationON, "NotificationON", "Notifications - Indicators - Notificatiions "},
    {&T::NotifyFutureStocks, "NotifyFutureStocks", "Notification - Future Stocks ", &T::IndicatorsNotificationON},
    {&T::NotifyFavoriteStocks, "NotifyFavoriteStocks", "Notification - Favorite Stocks ", &T::IndicatorsNotificationON},
    {&T::AlertFavoriteStocks, "AlertFavoriteStocks", "Notification - Alert Favorite Stocks "},
    {&T::NotifySpikes, "", "Notification - Notify & Alerts - Spikes ", nullptr, &T::NotifySpikesHighLowBroken},
    {&T::NotifySpikesHighLowBroken, "", "Notification - Notify & Alerts - Spikes Only If High Or Low Broken ", nullptr,
     &T::NotifySpikes},
    {&T::NotifyWhenHighLowBroken, "", "Notification - Notify & Alerts - When day''s High Or Low Broken"},
    {&T::NotifyWhenOpenBroken, "", "Notification - Notify & Alerts - When day''s Open Broken"},
};

std::string storedForm(int number)
{
    return "|" + std::to_string(number) + "|";
}

}

void NotifySwitches::LoadNotifications()
{
    for (const Switch& each : switches)
        this->*each.tick = !each.key.empty() && m_suite.common.ReadIniValue(each.key, section) == "True";

    const std::string stored = m_suite.common.ReadIniValue("Notifications", section);
    for (int number = 1; number <= removeAll; ++number)
        NotifyFlags[number] = text::contains(stored, storedForm(number));
    m_suite.config.NotifyLoaded = NotifyFlags.any();
}

void NotifySwitches::SaveNotifications() const
{
    std::string stored;
    for (int number = 1; number <= removeAll; ++number) {
        if (NotifyFlags[number])
            stored += storedForm(number);
    }
    m_suite.common.StoreChoice("Notifications", stored, section);
    m_suite.common.PostServerLog("Notifications - Save - " + stored, 4);
}

void NotifySwitches::toggle(bool NotifyTicks::*tick)
{
    const Switch& chosen = *std::ranges::find(switches, tick, &Switch::tick);
    const bool on = this->*tick = !(this->*tick);
    m_suite.common.PostServerLog(std::string(chosen.logText) + (on ? "ON" : "OFF"), 4);
    if (on && chosen.excludes)
        this->*chosen.excludes = false;
    if (on && chosen.needs && !(this->*chosen.needs))
        toggle(chosen.needs);
    if (!chosen.key.empty())
        m_suite.common.StoreChoice(chosen.key, on ? "True" : "False", section);
}

void NotifySwitches::pick(int number)
{
    if (number != removeAll) {
        NotifyFlags.flip(number).reset(removeAll);
        m_suite.config.NotifyLoaded = NotifyFlags.any();
    } else if (!NotifyFlags[removeAll]) {
        NotifyFlags.reset().set(removeAll);
        m_suite.config.NotifyLoaded = false;
    }
}

bool NotifySwitches::indicatorsOn() const
{
    return IndicatorsNotificationON && m_suite.config.NotifyLoaded;
}

bool NotifySwitches::NotificationsOn() const
{
    return NotifySpikes || NotifySpikesHighLowBroken || NotifyWhenHighLowBroken || NotifyWhenOpenBroken ||
           indicatorsOn();
}
