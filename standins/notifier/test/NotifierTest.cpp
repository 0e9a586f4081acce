#include "standins/notifier/Notifier.h"

#include <QScreen>
#include <gmock/gmock.h>

#include "platform/desktop/StatusBar.h"
#include "shared/alerts/CallFile.h"
#include "testing/Installation.h"
#include "testing/WindowDriver.h"

using namespace std::chrono_literals;
using testing::ElementsAre;

namespace {

struct NotifierTest : testing::Test, Installation, WindowDriver {
    /// One start of the program.
    struct Process {
        Process(Suite& suite, std::string command) : notifier(suite) { tasks.start(notifier.run(std::move(command))); }
        Notifier notifier;
        events::Tasks tasks;
    };

    ~NotifierTest() override
    {
        for (desktop::Window* card : shown())
            card->unload();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }

    static std::vector<std::string> cards()
    {
        std::vector<std::string> titles;
        for (desktop::Window* card : shown())
            titles.push_back(card->caption());
        return titles;
    }
    void call(std::string_view title, std::string_view seconds)
    {
        AppendCall(file, {"ACC", title, "North Cross", "GreenColor", "", "GreenColor", seconds, "0", "0"});
    }

    Suite suite{root(), clock};
    const std::string file = root() + "/fire/Call.txt";
};

TEST_F(NotifierTest, AFewStandAndTheRestWaitForTheirWholeTime)
{
    for (const char* title : {"1", "2", "3", "4", "5"})
        call(title, *title == '1' ? "60" : "20");
    Process first(suite, "");
    EXPECT_FALSE(files::exists(file));
    EXPECT_THAT(cards(), ElementsAre("1", "2", "3", "4"));
    EXPECT_FALSE(shown()[0]->geometry().intersects(shown()[1]->geometry()));
    EXPECT_LT(shown()[0]->geometry().bottom() + desktop::StatusBar().sizeHint().height(),
              shown()[0]->screen()->availableGeometry().bottom());

    Process second(suite, "|6|You have one new Message.|0|more|0|20|0");
    EXPECT_TRUE(second.tasks.idle());
    clock.advance(15s);
    QTest::mouseClick(shown()[2]->windowHandle(), Qt::LeftButton);
    clock.advance(1s);
    EXPECT_THAT(cards(), ElementsAre("1", "2", "4", "5"));
    clock.advance(5s);
    EXPECT_THAT(cards(), ElementsAre("1", "5", "6"));
    clock.advance(38s);
    EXPECT_THAT(cards(), ElementsAre("1"));
    EXPECT_FALSE(first.tasks.idle());
    clock.advance(2s);
    EXPECT_TRUE(first.tasks.idle());

    Process third(suite, "ACC|7|text|0||0|nonsense|0");
    EXPECT_THAT(cards(), ElementsAre("7"));
}

TEST_F(NotifierTest, AlertsDoNotWaitBehindAFloodOfNotes)
{
    for (int spike = 1; spike <= 100; ++spike)
        call(std::to_string(spike), "20");
    Process process(suite, "");
    call("ACC - 99.00 - Jex.Alert", "60");
    call("ACC - 100.00 - Alert", "60");
    clock.advance(21s);
    EXPECT_THAT(cards(), ElementsAre("ACC - 100.00 - Alert", "ACC - 99.00 - Jex.Alert", "5", "6"));
}

TEST_F(NotifierTest, OnlyNotesLapseWhileTheyWait)
{
    for (const char* title : {"1", "2", "3", "4"})
        call(title, "660");
    Process process(suite, "");
    for (const char* title : {"ACC - 1.00 - Note", "ACC - 2.00 - Jex.Alert", "ACC - 3.00 - ", "ACC - 4.00 - S.Alert",
                              "ACC - 5.00 - Alert", "New Messages - Brackmoor"})
        call(title, "20");
    clock.advance(5min);
    call("ACC - 6.00 - Note", "20");
    clock.advance(6min + 1s);
    EXPECT_THAT(cards(), ElementsAre("ACC - 5.00 - Alert", "ACC - 2.00 - Jex.Alert", "ACC - 4.00 - S.Alert",
                                     "New Messages - Brackmoor"));
    clock.advance(21s);
    EXPECT_THAT(cards(), ElementsAre("ACC - 6.00 - Note"));
}

TEST_F(NotifierTest, ACodeAlertThatFiresAgainWaitsOnceWithItsNewPrice)
{
    for (const char* title : {"1", "2", "3", "4"})
        call(title, "660");
    Process process(suite, "");
    call("ACC - 1.00 - Jex.Alert", "60");
    AppendCall(file, {"SBIN", "SBIN - 2.00 - Jex.Alert", "North Cross", "", "", "", "60"});
    AppendCall(file, {"ACC", "ACC - 3.00 - Jex.Alert", "Another alert", "", "", "", "60"});
    clock.advance(10min);
    call("ACC - 4.00 - Jex.Alert", "60");
    clock.advance(1min + 1s);
    EXPECT_THAT(cards(), ElementsAre("ACC - 4.00 - Jex.Alert", "SBIN - 2.00 - Jex.Alert", "ACC - 3.00 - Jex.Alert"));
}

TEST_F(NotifierTest, ShowsItsCommandWhenTheFileCannotBeWritten)
{
    files::makeFolder(file);
    Process process(suite, "ACC|title|text|0||0|6|0");
    EXPECT_THAT(cards(), ElementsAre("title"));
    clock.advance(7s);
    EXPECT_TRUE(process.tasks.idle());
}

}
