#pragma once
// The suite's own message box and loading window, and what becomes of faults that nobody caught. Each main() of a
// program with windows installs it before it shows anything, and takes on the suite's look:
//
//     suite.screen = std::make_unique<SuiteScreen>(suite);
//     Look look(suite);

#include <exception>
#include <list>
#include <memory>
#include <string_view>

#include "platform/events/Task.h"
#include "shared/settings/Screen.h"

class Suite;

class SuiteScreen final : public Screen
{
public:
    /// From now on a fault that nobody caught is told to the maker's server and shown to the user.
    explicit SuiteScreen(Suite& suite);
    ~SuiteScreen() override;

    /// Keeps the program's other windows from being used; their lists and timers go on. While a box is open, asking the
    /// same again shows no second one: both callers get its answer.
    Task<bool> ask(MessageBox box) override;

    std::unique_ptr<LoadingWindow> loading(std::string_view message, int left, int top) override;

private:
    struct OpenBox;
    Task<void> tell(std::exception_ptr fault);

    Suite& m_suite;
    std::list<OpenBox*> m_open;
    bool m_telling = false;
    events::Tasks m_tasks;
};
