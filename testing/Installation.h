#pragma once
// An installation of a test's own, on which it starts as many programs as it needs:
//
//     Installation installation;
//     Suite suite(installation.root(), installation.clock);

#include <string>
#include <vector>

#include "platform/files/Files.h"
#include "shared/settings/Suite.h"
#include "testing/TestFolder.h"

struct Installation {
    TestFolder folder;
    events::TestClock clock;

    Installation()
    {
        files::makeFolder(folder / "fox");
        files::makeFolder(folder / "fire");
    }
    const std::string& root() const { return folder.path(); }
    std::string iniFile() const { return folder / "fox/Brackmoor.ini"; }
};

/// Notes the boxes that it would show, and answers each with `answer`.
class NotingScreen final : public Screen
{
public:
    /// Puts a new one in place of the suite's own screen.
    static NotingScreen& install(Suite& suite)
    {
        auto screen = std::make_unique<NotingScreen>();
        NotingScreen& result = *screen;
        suite.screen = std::move(screen);
        return result;
    }

    Task<bool> ask(MessageBox box) override
    {
        boxes.push_back(std::move(box));
        co_return answer;
    }
    std::unique_ptr<LoadingWindow> loading(std::string_view message, int left, int top) override
    {
        return QuietScreen().loading(message, left, top);
    }

    std::vector<MessageBox> boxes;
    bool answer = true;
};
