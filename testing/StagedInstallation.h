#pragma once
// A whole installation with the suite's real programs, as `./run` lays it out, for tests across programs. What still
// runs from it when the test ends is killed.

#include "platform/programs/Programs.h"
#include "testing/ServedInstallation.h"

struct StagedInstallation : ServedInstallation {
    explicit StagedInstallation(const server::Options& options = {.stocks = 20});
    ~StagedInstallation();

    /// How many processes of that program ("Brackmoor", "wendle") run from here.
    std::size_t running(std::string_view name) const;
    /// Whether one of them has a window with this caption, which then comes to the front.
    bool raise(std::string caption);

    events::SystemClock realClock;
    programs::Programs siblings{realClock, root(), "Test"};
};
