#pragma once
// What every program of the suite has. main() makes one and hands it down; so does a test, on a temporary folder, a
// clock that it sets, and the local server (whose addresses it writes into the folder's settings file first):
//
//     events::TestClock clock;
//     Suite suite(folder, clock);

#include <memory>
#include <string>

#include "platform/events/Clock.h"
#include "shared/settings/Common.h"
#include "shared/settings/Configuration.h"
#include "shared/settings/MarketTime.h"
#include "shared/settings/Request.h"
#include "shared/settings/Screen.h"

namespace programs {
class Programs;
}

class Suite
{
public:
    /// `root` is the installation's folder, with or without "/" at its end: the one that holds the main program, "fox"
    /// and "fire". `commandLine` is the program's whole command text.
    Suite(std::string root, events::Clock& clock, std::string commandLine = {});
    Suite(const Suite&) = delete;
    Suite& operator=(const Suite&) = delete;

    /// A notice in the suite's message box. It goes by itself after `seconds`, unless that is 0.
    Task<void> tell(std::string text, int seconds = 0);
    /// What Enter answers: `no` where a mistake would cost something.
    enum class Enter { yes, no };
    /// A question with "&Yes" and "&No".
    Task<bool> confirm(std::string text, Enter enter = Enter::yes);

    events::Clock& clock;
    const std::string root; // ends in "/"
    const std::string commandLine;

    /// Never null. A program with windows replaces it before it shows anything.
    std::unique_ptr<Screen> screen;

    /// The way to the windows of the installation's other programs. Null where a program, such as a test, has none.
    programs::Programs* siblings = nullptr;

    Common common;
    Configuration config;
    const MarketTime marketTime;
    Request request; // last, so that its requests under way end before the rest is gone
};
