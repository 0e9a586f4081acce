#include "main/refresh/CommandServer.h"

#include <gmock/gmock.h>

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
        bool never = co_await answer;
        co_return never;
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
        suite.screen = std::move(opened);
        suite.config.Files123Date = server::sampleDay;
        clock.set(server.now());
        for (std::string_view name : {"SBIN", "M&M"})
            scripts.Add(name, name).Price = 500;
    }
    void send(std::string_view command)
    {
        events::runToEnd(sender.execute("Brackmoor|DDELink", std::string(command), 20s));
    }

    events::SystemClock real;
    programs::Programs sender{real, root(), "wendle"};
    CommandServer commands{program, window};
    std::vector<std::string>* boxes;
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

    send("DELETEALERT|SBIN|512|0|0"); // no such price
    EXPECT_EQ(alerts.Count(), 2);
    send("DELETEALERT|SBIN|512.35|0|0");
    EXPECT_EQ(alerts.Count(), 1);
    send("DELETEALLALERT|M&M|0|0|0");
    EXPECT_EQ(alerts.Count(), 0);
    send("");
    EXPECT_EQ(window.inFront, 1);
}

TEST_F(CommandServerTest, WhatCantBeCarriedOutIsToldWhereItHelps)
{
    commands.start();
    const struct {
        const char* command;
        const char* status;
        const char* box;
    } cases[] = {
        {"BACKFILL|0", "BACKFILL", ""},
        {"BACKFILL", "BACKFILL", ""},
        {"backfill|0", "", ""},
        {" BACKFILL", "", ""},
        {"NONSENSE|1", "", ""},
        {"|", "", ""},
        {"ADDALERT|SBIN|512", "", "needs more fields"},
        {"ADDALERT|SBIN|512|x|32768", "", "Overflow"},
        {"DELETEALERT", "", "needs more fields"},
    };
    for (const auto& row : cases) {
        window.panels[1].clear();
        boxes->clear();
        send(row.command);
        EXPECT_THAT(window.panels[1], HasSubstr(row.status)) << row.command;
        EXPECT_EQ(window.panels[1].empty(), *row.status == 0) << row.command;
        if (*row.box)
            EXPECT_THAT(*boxes, ElementsAre(HasSubstr(row.box))) << row.command;
        else
            EXPECT_THAT(*boxes, IsEmpty()) << row.command;
    }
    EXPECT_EQ(alerts.Count(), 0);
}
