#pragma once
// Dialogs as their user has them: opened by a task, then clicked and typed into.

#include <gmock/gmock.h>

#include "shared/settings/windows/SuiteScreen.h"
#include "testing/Installation.h"
#include "testing/WindowDriver.h"

class Dialogs : public testing::Test, protected WindowDriver
{
protected:
    Dialogs()
    {
        suite.screen = std::make_unique<SuiteScreen>(suite);
        suite.config.LogLevel = 0; // There is no server here.
    }
    ~Dialogs() override { stop(); }

    Installation installation;
    Suite suite{installation.root(), installation.clock};
};
