#include "testing/Spoilt.h"
#include "chartfeed/bars/Backfill.h"
#include "chartfeed/bars/Writers.h"
#include "chartfeed/feeds/Commands.h"
#include "chartfeed/feeds/Snapshots.h"
#include "chartfeed/test/Fixture.h"
#include "platform/programs/Sockets.h"

namespace {

using SpoiltFeed = FeedProgram;

TEST_F(SpoiltFeed, SnapshotsAndTheLiveBar)
{
    open("#Feeding2", "~ACC~");
    push("Backfill && Start Feed All");
    const auto use = [&] {
        spoilt::expectFinite(files::readOrEmpty(folder / "fire/snap.txt"));
        spoilt::lookAtWindows(&screen);
    };
    spoilt::text(runToEnd(scripts.GetDataString()), 40, [&](const std::string& feed) {
        scripts.applyFeed(feed, true);
        ++config.ServerTime;
        runToEnd(snapMinutes(session(), ""));
        use();
    });
}

TEST_F(SpoiltFeed, TheBarsOfTheBackfill)
{
    open("#Feeding2", "~ACC~");
    const auto write = [&] {
        const Written written = runToEnd(Write2(session(), "ACC"));
        spoilt::expectFinite(written.dayRows);
    };
    write();
    for (const char* ending : {".doxa", ".woxa", ".15"})
        spoilt::file(config.DBDir() + "/A/ACC" + ending, spoilt::few, write);
}

TEST_F(SpoiltFeed, TheListOfStocks)
{
    files::replaceLines(config.fennickListFile(), {"~ACC~SBIN~"});
    spoilt::file(config.fennickListFile(), 4, [&] {
        open("#Feeding2", files::readBytes(config.fennickListFile()));
        settle();
        spoilt::lookAtWindows(&screen);
        delete std::exchange(window, nullptr);
    });
}

TEST_F(SpoiltFeed, TheAnswersOfTheChartingProgram)
{
    open("#Feeding2", "~ACC~");
    killBroker();
    const std::map<std::string, std::string> good = {
        {"tickers", "+ACC,3MINDIA"},
        {"quotations", "+29160600,100,105,99,104,500\n29160601,104,106,103,105,600\n"},
        {"active", "+ACC"},
        {"change", "+1"}};
    std::map<std::string, std::string> answers;
    const programs::Listener broker(
        programs::meetingFolder(std::filesystem::canonical(root())), "charting",
        [&](auto& question) { return answers.contains(question[0]) ? answers[question[0]] : "+1"; });
    Backfill backfill(session());
    session().MarketClosed = true;
    for (const auto& entry : good) {
        spoilt::text(entry.second, entry.first == "quotations" ? 13 : 4, [&](const std::string& answer) {
            answers = good;
            answers[entry.first] = answer;
            runToEnd(backfill.BackFill2({"ACC"}));
            runToEnd(OpenStock(session(), backfill, "ACC"));
            runToEnd(DeleteLastCandles(session(), "", false));
            runToEnd(UpdateClosePrices(session(), Asking::first));
            EXPECT_TRUE(answers != good || status().starts_with("Adjusted")) << status();
            spoilt::lookAtWindows(&screen);
        });
    }
    for (const char* word : {"visible", "path", "remove"}) {
        spoilt::text("+1", 4, [&](const std::string& answer) {
            answers = {{word, answer}};
            const bool allAreYes =
                runToEnd(AB().Visible()) && runToEnd(AB().GetBrokerPath()) == "1" && runToEnd(AB().Remove("ACC"));
            EXPECT_EQ(allAreYes, answer == "+1");
        });
    }
}

}
