#pragma once
// What the user wants to be notified of: the ticks of the Notifications menu, and the conditions chosen in the picker.

#include <bitset>

#include "main/notifications/Conditions.h"

class Suite;

/// The ticks. The first four are stored; the others begin cleared at every start.
struct NotifyTicks {
    bool IndicatorsNotificationON = false; // the chosen conditions count
    bool NotifyFutureStocks = false;       // only these
    bool NotifyFavoriteStocks = false;
    bool AlertFavoriteStocks = false; // every note of a favourite goes to the notifier too
    bool NotifySpikes = false;
    bool NotifySpikesHighLowBroken = false;
    bool NotifyWhenHighLowBroken = false;
    bool NotifyWhenOpenBroken = false;
};

class NotifySwitches : public NotifyTicks
{
public:
    /// The picker's last entry. It is stored like a condition, and chooses nothing.
    static constexpr int removeAll = NotifyCondition::last + 1;

    explicit NotifySwitches(Suite& suite) : m_suite(suite) {}

    /// Ticks and conditions as a start of the program finds them.
    void LoadNotifications();
    /// Stores the conditions.
    void SaveNotifications() const;

    /// A click on the menu entry: stores and logs it, and sets the ticks that depend on it.
    void toggle(bool NotifyTicks::*tick);
    /// A click on an entry of the picker; it counts at once.
    void pick(int number);

    /// Whether the chosen conditions are looked at.
    bool indicatorsOn() const;
    /// Whether the engine has anything to look for. Worked out each time, so it is never behind the ticks.
    bool NotificationsOn() const;

    std::bitset<removeAll + 1> NotifyFlags; // by the condition's number

private:
    Suite& m_suite;
};
