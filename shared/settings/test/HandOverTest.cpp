#include <filesystem>
#include <gtest/gtest.h>

#include "platform/files/Files.h"
#include "platform/files/IniFile.h"
#include "testing/Installation.h"
#include "testing/Waiting.h"

namespace {

std::string stored(const Installation& installation, std::string_view key)
{
    return files::readIni(installation.iniFile(), "Settings", key, "-");
}

TEST(HandOver, AStartedProgramGetsTheValuesOfTheDayOnce)
{
    Installation installation;
    Suite parent(installation.root(), installation.clock);
    Configuration& given = parent.config;
    given.ServerTime = 29444444;
    given.MarketStartTime = 29444000;
    given.Files123Date = 20447;
    given.MARKET_CLOSE_MINUTE = 900;
    given.tickSource = 3;
    given.UID = "4711";
    given.AdminUser = true;
    given.RequestHeader = "9876";
    given.backUrl = "https://back.example/get?";
    given.useBackUrl = 1;
    given.RefreshON = true;
    given.useYahoo = true;
    given.FlushIni();
    EXPECT_EQ(stored(installation, "au"), "-1");
    EXPECT_EQ(stored(installation, "RefreshON"), "True");
    EXPECT_EQ(stored(installation, "useYahoo"), "1");
    EXPECT_EQ(stored(installation, "RequestHeader").size(), 12U); // scrambled

    Suite child(installation.root(), installation.clock);
    Configuration& taken = child.config;
    taken.GetIniSettings();
    EXPECT_EQ(taken.ServerTime, 29444444);
    EXPECT_EQ(taken.MarketStartTime, 29444000);
    EXPECT_EQ(taken.Files123Date, 20447);
    EXPECT_EQ(taken.MARKET_CLOSE_MINUTE, 900);
    EXPECT_EQ(taken.tickSource, 3);
    EXPECT_EQ(taken.UID, "4711");
    EXPECT_TRUE(taken.AdminUser);
    EXPECT_EQ(taken.RequestHeader, "9876");
    EXPECT_EQ(taken.backUrl, "https://back.example/get?");
    EXPECT_EQ(taken.useBackUrl, 1);
    EXPECT_TRUE(taken.RefreshON);
    EXPECT_TRUE(taken.useYahoo);
    EXPECT_FALSE(taken.UserName.empty());
    EXPECT_FALSE(taken.ComputerName.empty());

    Suite stranger(installation.root(), installation.clock);
    stranger.config.GetIniSettings();
    EXPECT_EQ(stranger.config.UID, "0");
    EXPECT_FALSE(stranger.config.AdminUser);
    EXPECT_EQ(stranger.config.backUrl, "");
    EXPECT_EQ(stranger.config.RequestHeader, "");
    EXPECT_EQ(stranger.config.ServerTime, 29444444);
}

TEST(HandOver, OfTwoProgramsStartedAtOnceTheSlowerKnowsTheUserToo)
{
    Installation installation;
    Suite parent(installation.root(), installation.clock);
    parent.config.UID = "4711";
    parent.config.AdminUser = true;
    parent.config.RequestHeader = "9876";
    parent.config.backUrl = "https://back.example/get?a=b";
    const std::string program = parent.config.ZorvExe();
    files::replace(program, "#!/bin/sh\nprintf %s \"$BRACKMOOR_NOTE\" > \"$0.tmp\"\nmv \"$0.tmp\" \"$0.note\"\n");
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    parent.common.StartProgram(program, "");
    ASSERT_TRUE(waitFor([&] { return files::exists(program + ".note"); }));

    Suite quicker(installation.root(), installation.clock);
    quicker.config.GetIniSettings();
    ASSERT_EQ(stored(installation, "UID"), "0");

    setenv("BRACKMOOR_NOTE", files::read(program + ".note").c_str(), 1);
    Suite slower(installation.root(), installation.clock);
    slower.config.GetIniSettings();
    EXPECT_EQ(slower.config.UID, "4711");
    EXPECT_TRUE(slower.config.AdminUser);
    EXPECT_EQ(slower.config.RequestHeader, "9876");
    EXPECT_EQ(slower.config.backUrl, "https://back.example/get?a=b");
    EXPECT_EQ(getenv("BRACKMOOR_NOTE"), nullptr) << "A browser that it opens would inherit it";
}

TEST(HandOver, WhatIsMissingOrNoNumberKeepsItsValue)
{
    Installation installation;
    files::writeIni(installation.iniFile(), "Settings", "ServerTime", "abc");
    files::writeIni(installation.iniFile(), "Settings", "Source1", "not scrambled");
    Suite child(installation.root(), installation.clock);
    child.config.Source1 = "kept";
    child.config.GetIniSettings();
    EXPECT_EQ(child.config.ServerTime, Configuration::GetMinutes(installation.clock.now()));
    EXPECT_EQ(child.config.MARKET_OPEN_MINUTE, 555);
    EXPECT_EQ(child.config.LogLevel, 8);
    EXPECT_EQ(child.config.tickSource, 2);
    EXPECT_EQ(child.config.BackFillingInterval, 10);
    EXPECT_EQ(child.config.Source1, "kept");
    EXPECT_EQ(child.config.Source2, "kept") << "Every other request for the feed would go nowhere";
    EXPECT_EQ(child.config.UID, "");
}

}
