#pragma once
// The day's log of everything that fires: the engine's notes, the user's alerts, stocks that enter or leave a filter.
// Each becomes a group of rows for the notifications window and, if it is urgent, a line for the outside notifier. It
// lives as long as the program, and knows no window: the notifications window watches it through the two events.

#include <functional>

#include "main/notifications/DayNotes.h"
#include "main/notifications/Engine.h"
#include "main/notifications/NotifySwitches.h"
#include "platform/events/Task.h"
#include "shared/settings/windows/ColorSettings.h"

class Notifications
{
public:
    explicit Notifications(Suite& suite);
    Notifications(const Notifications&) = delete;

    /// Shows one fired alert or note. `bAlert` sends it to the notifier whatever its type. Never fails.
    void Add(const Script& os, const Alert& oa, bool bAlert);
    /// Rows were added. The refresh plays a sound for that, and clears this.
    bool NotifyShown = false;

    /// The engine's look at a stock that the feed has changed.
    void DisplayNotifications(Script& record);

    /// Reads the day's notes and the window's options, unless that was done; from then on the notes are saved every
    /// five minutes. False, and the user is told, when they can't be read.
    bool load();
    /// Writes the day's notes now. A failure is logged, and the next save tries again.
    void save();
    /// Drops the rows and takes those of the day's file. A replay saves before it begins, and ends with this.
    void readBack();
    /// To be called when other data files are in use: the notes of their day take the place of another day's.
    void followTheDay();
    void clear();
    const DayNotes& notes() const { return m_notes; }

    NotifySwitches switches;

    // The window's options.
    bool HideAdditional = false; // groups have no row with the stock's signals
    bool BlankRow = false;       // two empty rows between groups
    bool StopNotifications = false;
    bool StopAlerts = false;
    GridColors Colors;

    std::function<void()> onAdded = [] {};    // a group was put on top
    std::function<void()> onReplaced = [] {}; // the rows changed in another way

private:
    void addGroup(const Script& record, Alert& alert);
    void callNotifier(const Script& record, const Alert& alert);
    Moment now() const;

    Suite& m_suite;
    DayNotes m_notes;
    bool m_unreadable = false; // the user was told so
    events::Timer m_saving;
    events::Tasks m_tasks;
};
