#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/files/IniFile.h"
#include "platform/text/Error.h"
#include "testing/Installation.h"
#include "testing/Opened.h"
#include "testing/Recorder.h"
#include "testing/Waiting.h"

namespace {

using events::runToEnd;

class Launching : public testing::Test
{
protected:
    Launching()
    {
        // On line, whatever the machine that runs the tests.
        files::writeIni(installation.iniFile(), "Addresses", "WebUrl", "http://127.0.0.1:9/");
    }

    Installation installation;
    Suite suite{installation.root(), installation.clock};
    NotingScreen& screen = NotingScreen::install(suite);
    Recorder recorder{suite};
};

TEST_F(Launching, AStartedProgramFindsTheValuesOfTheDayAndItsCommand)
{
    suite.config.UID = "4711";
    recorder.standIn(suite.config.ZorvExe());
    suite.common.StartProgram(suite.config.ZorvExe(), "SCAN|\"a b\" $HOME `id`|M&M");
    EXPECT_EQ(recorder.next(), "zorv SCAN|\"a b\" $HOME `id`|M&M");
    EXPECT_EQ(files::readIni(installation.iniFile(), "Settings", "UID", ""), "4711");

    EXPECT_THROW(suite.common.StartProgram(suite.config.OxaExe(), ""), Error);
}

TEST_F(Launching, WebPagesOpenInTheExtensionProgram)
{
    std::string ostryn = suite.config.OstrynExe();
    runToEnd(suite.common.ShowWebPage("https://a.example/x|y", "Help", 8000, 16000));
    ASSERT_EQ(screen.boxes.size(), 1U);
    EXPECT_THAT(screen.boxes[0].text, testing::StartsWith("ostryn.exe file is missing."));

    recorder.standIn(ostryn);
    runToEnd(suite.common.ShowWebPage("file:///etc/passwd", "Help", 8000, 16000));
    EXPECT_EQ(screen.boxes.size(), 2U);
    EXPECT_THAT(recorder.rest(), testing::IsEmpty());

    runToEnd(suite.common.ShowWebPage("https://a.example/x|y", "Help", 8000, 16000));
    EXPECT_EQ(recorder.next(), "ostryn ~2412261030|0|BROWSEWEB|https://a.example/x%7Cy&&8000&&16000&&0&&0&&Help|WEB|0");
}

TEST_F(Launching, StocksOpenInTheBrowserAtTheOutsideServices)
{
    std::size_t seen = 0;
    auto nextPage = [&] { return waitFor([&] { return opened().size() > seen; }) ? opened()[seen++] : ""; };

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
        EXPECT_EQ(nextPage(), c.address);
    }
    suite.common.OpenInBrowser("https://a.example/?b=1&&800&&600&&Caption");
    EXPECT_EQ(nextPage(), "https://a.example/?b=1");
}

TEST_F(Launching, TheNotifierGetsItsEightFields)
{
    recorder.standIn(suite.config.CallExe());
    Common::AlertPopup alert;
    alert.name = "ACC";
    alert.title = "Alert | Brackmoor";
    alert.text = "crossed 100";
    alert.details = "up";
    alert.kind = 3;
    suite.common.ShowAlertPopup(alert);
    EXPECT_EQ(recorder.next(), "quistel ACC|Alert / Brackmoor|crossed 100|3|up|0|6|0");
}

}
