// Sounds, with a player that only notes what it was asked to play.

#include <QTest>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

#include "platform/desktop/Sound.h"
#include "testing/TestFolder.h"

namespace {

struct Sound : testing::Test {
    Sound()
    {
        setenv("PATH", (folder.path() + ":" + path).c_str(), 1);
        std::ofstream(alert) << "RIFF";
        std::ofstream(note) << "RIFF";
    }
    ~Sound() override { setenv("PATH", path.c_str(), 1); }

    void makePlayer(const std::string& rest)
    {
        std::ofstream(folder / "paplay") << "#!/bin/sh\necho \"$*\" >> '" << played << "'\n" << rest << "\n";
        std::filesystem::permissions(folder / "paplay", std::filesystem::perms::owner_all);
    }
    int timesPlayed(const std::string& sound) const
    {
        std::ifstream lines(played);
        int times = 0;
        for (std::string line; std::getline(lines, line);)
            times += line == sound;
        return times;
    }

    const TestFolder folder;
    const std::string path = std::getenv("PATH");
    const std::string alert = folder / "an alert.wav";
    const std::string note = folder / "note.wav";
    const std::string played = folder / "played";
};

TEST_F(Sound, IsPlayedHoweverManyCameBefore)
{
    makePlayer("");
    for (int times = 1; times <= 30; ++times) {
        desktop::playSound(alert);
        ASSERT_TRUE(QTest::qWaitFor([&] { return timesPlayed(alert) == times; })) << times;
    }
}

TEST_F(Sound, ThatHangsWithItsServerKeepsFewPlayersAndIsFollowedByLaterOnes)
{
    const std::string hangs = folder / "hangs";
    std::ofstream(hangs) << "while it is here";
    makePlayer("while [ -e '" + hangs + "' ]; do sleep 0.01; done");
    for (int times = 1; times <= 60; ++times)
        desktop::playSound(alert);
    EXPECT_TRUE(QTest::qWaitFor([&] { return timesPlayed(alert) > 1; }));

    std::filesystem::remove(hangs);
    EXPECT_TRUE(QTest::qWaitFor([&] {
        desktop::playSound(note);
        return timesPlayed(note) > 0;
    }));
    EXPECT_LT(timesPlayed(alert), 30);
}

}
