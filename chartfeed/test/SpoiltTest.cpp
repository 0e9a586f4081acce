#include "testing/Spoilt.h"
#include "chartfeed/bars/Writers.h"
#include "chartfeed/feeds/Snapshots.h"
#include "chartfeed/test/Fixture.h"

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

}
