// The real scanner, beside others of its kind and the real main program.

#include <csignal>

#include "platform/text/Numbers.h"
#include "scanner/database/Tuning.h"
#include "scanner/test/Files.h"
#include "scanner/test/Scanner.h"
#include "testing/StagedInstallation.h"

namespace {

using namespace std::chrono_literals;
using namespace testing;

struct RealScanner : Test, WithDayValues<StagedInstallation> {
    RealScanner() : WithDayValues({.at = "16:00", .stocks = 60, .administrator = true}) { set("DBUPDATESET", "1"); }

    void send(const std::string& command) { suite.common.StartScrambled(suite.config.ZorvExe(), command); }
    void update()
    {
        send("UPDATEDB|NULL");
        const auto built = [&](int interval) { return files::exists(path(scripts.Item(60).iName, interval) + ".C"); };
        ASSERT_TRUE(waitFor([&] {
            return std::ranges::all_of(std::array{2, 5, 15, interval::daily, interval::weekly}, built) &&
                   running("zorv") == 0;
        }));
    }
};

TEST_F(RealScanner, AfterAKillEveryFileIsWholeAndTheNextUpdateWithItsFiveBuildsCompletes)
{
    server.fail("/public/chart/ACC.NS?interval=5m", server::Fault::stall(20s), 1);
    send("UPDATEDB|NULL");
    ASSERT_TRUE(waitFor([&] { return server.count("/public/chart/ACC.NS?interval=5m") == 1; }));
    ASSERT_TRUE(waitFor([&] { return files::exists(path("ACC", 15) + ".C"); })); // The builds so far have started.
    waitFor([&] {
        for (const programs::Running& program : siblings.running())
            if (program.name == "zorv")
                kill(program.pid, SIGKILL);
        return running("zorv") == 0;
    });
    for (const auto& [file, changed] : priceFiles(suite.config.DBDir())) {
        EXPECT_THAT(files::read(file), EndsWith("\r\n"));
        EXPECT_TRUE(scanner::IsValidPriceFile(files::read(file))) << file;
    }

    set("doxa", "0"); // or it would ask whether to go on
    update();
    EXPECT_EQ(priceFiles(suite.config.DBDir()).size(), 59 * 5);
    for (const char* key : {"DBUPDATESET", "doxa", "woxa", "15", "5", "2", "lastUpdated", "boxa"})
        EXPECT_GT(text::leadingNumber(setting(key)), 0) << key;
    EXPECT_EQ(setting("Default", "Version"), "1000");
}

TEST_F(RealScanner, BuildsThatStartInQuickSuccessionAreAllAnAdministrators)
{
    update();
    for (const auto& [file, changed] : priceFiles(suite.config.DBDir()))
        files::remove(file + ".C");
    set("doxa", "0");
    set("lastUpdated", "0");
    update();
}

TEST_F(RealScanner, ItsRepliesReachTheMainProgram)
{
    update();
    programs::start(suite.config.BrackmoorExe(), "");
    ASSERT_TRUE(waitFor([&] { return raise("Brackmoor - daily-View 1"); }));

    // The main program keeps a copy of a backfill that it could read, once the day is over.
    send("BACKFILL|0");
    ASSERT_TRUE(waitFor([&] { return files::exists(folder / "fire/back2.txt"); }));
    const std::vector<std::string> backFill = lines(folder / "fire/back2.txt");
    for (const char* name : {"M&M", "SUVARNA", "^NIFTY"}) {
        const auto line =
            std::ranges::find_if(backFill, [&](auto& text) { return text.starts_with(name + std::string("&&")); });
        ASSERT_NE(line, backFill.end()) << name;
        const auto entries = text::split(text::split(*line, "&&")[1], "~");
        const auto bars = server.market().minutes(*server.market().find(name), server::sampleDay);
        ASSERT_EQ(entries.size(), bars.size() + 1) << name;
        for (std::size_t minute = 0; minute < bars.size(); ++minute)
            ASSERT_THAT(
                std::string(entries[minute]),
                StartsWith(text::join({text::fromNumber(bars[minute].close), text::fromNumber(bars[minute].high),
                                       text::fromNumber(bars[minute].low), text::fromNumber(bars[minute].volume)},
                                      "'")))
                << name << " " << minute;
    }

    send("BPSP|1");
    server::Bar opening;
    for (const server::Bar& bar : server.market().minutes(*server.market().find("SBIN"), server::sampleDay))
        opening = bar.date % 1440 <= 600 ? server::joined(opening, bar) : opening;
    waitFor([&] { return scripts.LoadFiles({}, {}, "SBIN") && scripts.Item("SBIN").BP == opening.high; });
    EXPECT_EQ(scripts.Item("SBIN").SP, opening.low);

    send("LOADSMART|NULL");
    waitFor([&] { return text::contains(files::readOrEmpty(folder / "fox/alerts.db"), "K100001~~~1~~~"); });
}

}
