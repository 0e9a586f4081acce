#include <filesystem>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/files/IniFile.h"
#include "platform/text/Error.h"
#include "platform/text/Text.h"
#include "testing/Installation.h"

namespace {

using events::runToEnd;
using testing::ElementsAre;

class Launching : public testing::Test
{
protected:
    Launching()
    {
        // On line, whatever the machine that runs the tests.
        files::writeIni(installation.iniFile(), "Addresses", "WebUrl", "http://127.0.0.1:9/");
    }

    /// A program that notes its arguments, one a line.
    void makeProgram(const std::string& path)
    {
        files::replace(path, "#!/bin/sh\nprintf '%s\\n' \"$@\" > \"$0.tmp\"\nmv \"$0.tmp\" \"$0.arguments\"\n");
        std::filesystem::permissions(path, std::filesystem::perms::owner_all);
    }
    std::vector<std::string> argumentsOf(const std::string& path)
    {
        events::SystemClock clock;
        std::function<bool()> started = [&] { return files::exists(path + ".arguments"); };
        EXPECT_TRUE(runToEnd(events::until(clock, started, std::chrono::milliseconds(10), std::chrono::seconds(10))));
        return files::lines(path + ".arguments", files::EmptyLines::keep);
    }

    Installation installation;
    Suite suite{installation.root(), installation.clock};
    NotingScreen& screen = NotingScreen::install(suite);
};

TEST_F(Launching, AStartedProgramFindsTheValuesOfTheDayAndItsCommand)
{
    suite.config.UID = "4711";
    makeProgram(suite.config.ZorvExe());
    suite.common.StartProgram(suite.config.ZorvExe(), "SCAN|\"a b\" $HOME `id`|M&M");
    EXPECT_THAT(argumentsOf(suite.config.ZorvExe()), ElementsAre("SCAN|\"a b\" $HOME `id`|M&M"));
    EXPECT_EQ(files::readIni(installation.iniFile(), "Settings", "UID", ""), "4711");

    EXPECT_THROW(suite.common.StartProgram(suite.config.OxaExe(), ""), Error);
}

TEST_F(Launching, WebPagesOpenInTheExtensionProgram)
{
    std::string ostryn = suite.config.OstrynExe();
    runToEnd(suite.common.ShowWebPage("https://a.example/x|y", "Help", 8000, 16000));
    ASSERT_EQ(screen.boxes.size(), 1U);
    EXPECT_THAT(screen.boxes[0].text, testing::StartsWith("ostryn.exe file is missing."));

    makeProgram(ostryn);
    runToEnd(suite.common.ShowWebPage("file:///etc/passwd", "Help", 8000, 16000));
    EXPECT_EQ(screen.boxes.size(), 2U);
    EXPECT_FALSE(files::exists(ostryn + ".arguments"));

    runToEnd(suite.common.ShowWebPage("https://a.example/x|y", "Help", 8000, 16000));
    std::vector<std::string> arguments = argumentsOf(ostryn);
    ASSERT_EQ(arguments.size(), 1U);
    std::string command = Common::UnscrambleText(arguments[0], suite.config.commandKey());
    EXPECT_THAT(text::split(command, "|"),
                ElementsAre("2412261030", "0", "BROWSEWEB", "https://a.example/x%7Cy&&8000&&16000&&0&&0&&Help", "WEB",
                            testing::_));
}

TEST_F(Launching, StocksOpenInTheBrowserAtTheOutsideServices)
{
    std::string browser = installation.folder / "xdg-open";
    makeProgram(browser);
    std::string path = std::getenv("PATH");
    setenv("PATH", (installation.root() + ":" + path).c_str(), 1);

    struct Case {
        void (Configuration::*open)(std::string_view);
        std::string address;
    };
    const Case cases[] = {
        {&Configuration::OpenInTradingView, "https://in.tradingview.com/chart?symbol=NSE:M_M"},
        {&Configuration::OpenInYahooFinance, "https://finance.yahoo.com/chart/M%26M.NS"},
        {&Configuration::OpenInScreener, "https://www.screener.in/company/M%26M"},
        {&Configuration::OpenInGoogleFinance, "https://www.google.com/finance?q=NSE:M%26M"},
    };
    for (const Case& c : cases) {
        (suite.config.*c.open)("M&M");
        EXPECT_THAT(argumentsOf(browser), ElementsAre(c.address));
        files::remove(browser + ".arguments");
    }
    suite.common.OpenInBrowser("https://a.example/?b=1&&800&&600&&Caption");
    EXPECT_THAT(argumentsOf(browser), ElementsAre("https://a.example/?b=1"));
    setenv("PATH", path.c_str(), 1);
}

TEST_F(Launching, TheNotifierGetsItsEightFields)
{
    makeProgram(suite.config.CallExe());
    Common::AlertPopup alert;
    alert.name = "ACC";
    alert.title = "Alert | Brackmoor";
    alert.text = "crossed 100";
    alert.details = "up";
    alert.kind = 3;
    suite.common.ShowAlertPopup(alert);
    EXPECT_THAT(argumentsOf(suite.config.CallExe()), ElementsAre("ACC|Alert / Brackmoor|crossed 100|3|up|0|6|0"));
}

}
