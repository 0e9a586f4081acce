#pragma once
// Where the subsystems plug into the main window, which knows none of them. Everything is plugged in once, when the
// program is made, and serves every main window that follows. Tasks that it returns end with that window.

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "main/hooks/CommandFields.h"
#include "main/hooks/MenuBar.h"
#include "main/hooks/RefreshSteps.h"
#include "platform/desktop/Action.h"
#include "platform/desktop/Keys.h"

/// Steps that follow one event, in the order of their adding. One that fails is reported, and the next one runs.
template <class... Arguments>
class Steps
{
public:
    void add(desktop::ActionOf<Arguments...> step) { m_steps.push_back(std::move(step)); }
    void run(events::Tasks& tasks, Arguments... arguments) const
    {
        for (const auto& step : m_steps)
            events::guarded([&] { step.run(&tasks, arguments...); });
    }
    /// For a caller that is a task itself: one step after the other, and an error is the caller's.
    Task<void> await(Arguments... arguments) const
    {
        for (const auto& step : m_steps)
            co_await step.await(arguments...);
    }

private:
    std::vector<desktop::ActionOf<Arguments...>> m_steps;
};

enum class Ending {
    updateFiles, // a new main window follows
    program,
};

struct ListKey {
    int code;
    int shift; // exactly these of desktop::keys
    desktop::Action action;
};

struct Hooks {
    MenuBar menus;
    RefreshSteps refresh;

    /// What other programs may ask for, by its exact word. An error is told in a box.
    std::map<std::string, desktop::ActionOf<CommandFields>, std::less<>> words;
    /// Keys of the market watch's list that are no menu's shortcut.
    std::vector<ListKey> listKeys;
    desktop::Action doubleClick; // on its current row

    /// The stocks are loaded and listed; the window is about to show. At the start, and again after "Update Files".
    Steps<> opened;
    /// The new day's files were loaded under the open window. Its rows are rebuilt already.
    Steps<> newFiles;
    /// A reply of the scanner has changed the records, with the text for a status bar, or none.
    Steps<std::string> replyRead;
    /// The market's clock, as the status bar shows it now.
    Steps<std::string> clockShown;
    /// The window goes, and no refresh follows. Save here, without waiting.
    Steps<Ending> closing;

    /// What the status says in place of "Ready...", unless that is empty.
    std::function<std::string()> readyNotice;
};
