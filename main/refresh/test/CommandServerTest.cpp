#include "main/refresh/CommandServer.h"

#include <gmock/gmock.h>

#include "main/hooks/Hooks.h"
#include "main/refresh/test/Watch.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

/// The user is away: boxes stay open.
struct OpenScreen final : Screen {
    Task<bool> ask(MessageBox box) override
    {
        texts.push_back(box.text);
        answer = {};
        co_return co_await answer;
    }
    std::unique_ptr<LoadingWindow> loading(std::string_view, int, int) override { return nullptr; }

    events::Answer<bool> answer;
    std::vector<std::string> texts;
};

struct CommandServerTest : WatchTest {
    CommandServerTest()
    {
        auto opened = std::make_unique<OpenScreen>();
        boxes = &opened->texts;
        answer = &opened->answer;
        suite.screen = std::move(opened);
        suite.config.Files123Date = server::sampleDay;
        for (std::string_view name : {"SBIN", "M&M"})
            scripts.Add(name, name).Price = 500;
    }
    void send(std::string_view command)
    {
        events::runToEnd(sender.execute("Brackmoor|DDELink", std::string(command), 20s));
    }

    events::SystemClock real;
    programs::Programs sender{real, root(), "wendle"};
    CommandServer commands{program};
    std::vector<std::string>* boxes;
    events::Answer<bool>* answer; // to the box that is open
};

}

TEST_F(CommandServerTest, EveryCommandIsCarriedOutInItsOrder)
{
    // What comes before the window is ready waits for it.
    send("ADDALERT|SBIN|512.35|Cross up|20454");
    send("ADDALERT|NOBODY|1|x|0");
    send("ADDALERT| M&M |700|from the chart|0");
    EXPECT_EQ(alerts.Count(), 0);
    commands.start();
    ASSERT_EQ(alerts.Count(), 2) << "A box that waits for the user is in nobody's way";
    EXPECT_EQ(alerts.Item(1).Expired, 20454);
    EXPECT_EQ(alerts.Item(1).Text2, "Cross up");
    EXPECT_EQ(alerts.Item(2).aName, "M&M");
    EXPECT_EQ(alerts.Item(2).Expired, server::sampleDay + 10);
    EXPECT_EQ(boxes->size(), 1u);

    for (const std::string price : {"512", "abc", "", "0,5"})
        send("DELETEALERT|SBIN|" + price + "|0|0");
    EXPECT_EQ(alerts.Count(), 2);
    send("DELETEALERT|SBIN|512.35|0|0");
    EXPECT_EQ(alerts.Count(), 1);
    send("DELETEALLALERT|M&M|0|0|0");
    EXPECT_EQ(alerts.Count(), 0);
    send("");
    EXPECT_EQ(window.inFront, 1);
}

TEST_F(CommandServerTest, WhatCantBeCarriedOutIsTold)
{
    commands.start();
    const std::pair<const char*, std::string> cases[] = {
        {"addalert|SBIN", ""},
        {" ADDALERT|SBIN", ""},
        {"NONSENSE|1", ""},
        {"|", ""},
        {"ADDALERT|SBIN|512", "needs more fields"},
        {"ADDALERT|SBIN|512|x|32768", "Overflow"},
        {"DELETEALERT", "needs more fields"},
        {"DELETEALERT|SBIN|abc", "no number"},
    };
    for (const auto& [command, box] : cases) {
        boxes->clear();
        send(command);
        if (box.empty())
            EXPECT_THAT(*boxes, IsEmpty()) << command;
        else
            EXPECT_THAT(*boxes, ElementsAre(HasSubstr(box))) << command;
        answer->give(true);
    }
    EXPECT_EQ(alerts.Count(), 0);
}

TEST_F(CommandServerTest, ThirtyBadCommandsMakeTwoBoxes)
{
    commands.start();
    for (int i = 1; i <= 30; ++i)
        send("DELETEALERT|SBIN|x" + std::to_string(i));
    ASSERT_EQ(boxes->size(), 1u);
    answer->give(true);
    EXPECT_THAT(*boxes, ElementsAre(HasSubstr("x1"), testing::AllOf(HasSubstr("x9"), HasSubstr("and 21 more"))));
    answer->give(true);
    EXPECT_EQ(boxes->size(), 2u);
}

TEST_F(CommandServerTest, AWordThatWaitsHoldsUpNoOther)
{
    program.hooks.words["WAIT"] = [this] { return events::pause(clock, 1h); };
    commands.start();
    send("WAIT");
    send("");
    EXPECT_EQ(window.inFront, 1);
}
