#include "shared/settings/FaultReport.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/text/Error.h"
#include "shared/settings/test/Installation.h"

namespace {

/// Its boxes stay open until a test answers.
class OpenScreen final : public Screen
{
public:
    Task<bool> ask(MessageBox box) override
    {
        boxes.push_back(std::move(box));
        events::Answer<bool> pressed;
        answer = pressed;
        co_return co_await pressed;
    }
    std::unique_ptr<LoadingWindow> loading(std::string_view, int, int) override { return nullptr; }

    std::vector<MessageBox> boxes;
    events::Answer<bool> answer;
};

TEST(FaultReport, AFaultThatRepeatsShowsOneBoxAtATime)
{
    Installation installation;
    Suite suite(installation.root(), installation.clock);
    suite.screen = std::make_unique<OpenScreen>();
    auto& screen = static_cast<OpenScreen&>(*suite.screen);
    FaultReport report(suite);

    auto fault = [] { throw Error(5, "No such file"); };
    events::guarded(fault);
    events::guarded(fault);
    ASSERT_EQ(screen.boxes.size(), 1U);
    EXPECT_EQ(screen.boxes[0].text, "No such file");
    EXPECT_EQ(files::lines(installation.folder / "fire/log.txt", files::EmptyLines::skip).size(), 2U);

    screen.answer.give(true);
    events::guarded(fault);
    EXPECT_EQ(screen.boxes.size(), 2U);
}

}
