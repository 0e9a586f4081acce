// Each command as the started program gets it.

#include <filesystem>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/text/Text.h"
#include "shared/launch/Calls.h"
#include "testing/Exchange.h"

namespace {

struct Launcher : testing::Test, Exchange {
    Launcher()
    {
        add("M&M").Price = 1234.5;
        scripts.Item("M&M").dClose = 1200;
        scripts.Item("M&M").dHigh = 1240;
        suite.config.YahooChartUrl = "https://chart.example/";
        suite.config.RefreshON = true;
        path = std::getenv("PATH");
        setenv("PATH", (root() + ":" + path).c_str(), 1); // The browser comes from here too.
        for (const std::string& program : {suite.config.WendleExe(), suite.config.OxaExe(), suite.config.PelmarExe(),
                                           folder / "fox/quenby", suite.config.BrackmoorExe(), folder / "xdg-open"}) {
            files::replace(program, "#!/bin/sh\nprintf '%s\\n' \"${0##*/}\" \"$@\" > \"" + note + ".tmp\"\nmv \"" +
                                        note + ".tmp\" \"" + note + "\"\n");
            std::filesystem::permissions(program, std::filesystem::perms::owner_all);
        }
    }
    ~Launcher() override { setenv("PATH", path.c_str(), 1); }

    /// The program that started and its command, unscrambled: "wendle BAR|ACC|5".
    std::string started()
    {
        events::SystemClock real;
        std::function<bool()> noted = [this] { return files::exists(note); };
        EXPECT_TRUE(
            events::runToEnd(events::until(real, noted, std::chrono::milliseconds(5), std::chrono::seconds(10))));
        std::vector<std::string> lines = files::lines(note, files::EmptyLines::keep);
        files::remove(note);
        if (lines.size() != 2)
            return "not one argument";
        try {
            lines[1] = Common::UnscrambleText(lines[1], suite.config.commandKey());
        } catch (const Error&) {
            // It goes out as it is.
        }
        return lines[0] + " " + lines[1];
    }

    std::string path;
    const std::string note = folder / "started";
    Calls calls{suite, scripts};
};

TEST_F(Launcher, TheMenuStartsEachProgramWithItsCommand)
{
    const std::pair<const char*, std::string> cases[] = {
        {"B2", "wendle BAR|M&M|2"},
        {"BW", "wendle BAR|M&M|200"},
        {"E15", "oxa EXCEL|M&M|15|Settings"},
        {"ED", "oxa EXCEL|M&M|100|Settings"},
        {"DMAOXA", "oxa DMAOXA|M&M|0|0"},
        {"PELMAR", "pelmar PELMAR|M&M|0"},
        {"EI", "Brackmoor IC|M&M"},
        {"EG", "Brackmoor GANN|M&M"},
        {"STKY", "quenby M&M|M%26M.NS|1234.5|1200|True|https://chart.example/|" + suite.config.JoinFile()},
        {"SCREENER", "xdg-open https://www.screener.in/company/M%26M"},
        {"GOOGLEFINANCE", "xdg-open https://www.google.com/finance?q=NSE:M%26M"},
        {"YAHOOFINANCE", "xdg-open https://finance.yahoo.com/chart/M%26M.NS"},
        {"TRADINGVIEW", "xdg-open https://in.tradingview.com/chart?symbol=NSE:M_M"},
        {"GOOGLESEARCH", "xdg-open https://www.google.com/search?q=M%26M+Stock+Market+News&tbm=nws"},
    };
    scripts.Item("M&M").GoogleName = "M%26M";
    for (const auto& [tag, expected] : cases) {
        calls.RightClick("M&M", tag);
        EXPECT_EQ(started(), expected) << tag;
    }
}

TEST_F(Launcher, TextsArriveAsOneArgument)
{
    calls.tradeBookTransaction("^A\"B$HOME", 1234.5, "BUY", "up | `id` & 50% \"now\"");
    EXPECT_EQ(started(), "Brackmoor BUY|^A\"B$HOME|1234.5|up / `id` & 50% \"now\"");
    calls.Oxa("^NIFTY", 1000, "Scanner");
    EXPECT_EQ(started(), "oxa DMAOXA|^NIFTY|0|0");
    calls.Oxa("^NIFTY", 5, "Scanner");
    EXPECT_EQ(started(), "oxa EXCEL|^NIFTY|5|Scanner");
    calls.Wendle("^NIFTY", 300);
    EXPECT_EQ(started(), "xdg-open https://in.tradingview.com/chart?symbol=NSE:NIFTY");
}

TEST_F(Launcher, TheProgramsOwnAlertsTakeTheDaysHigh)
{
    calls.RightClick("M&M", "AAN"); // This program has none.
    std::string alert;
    calls.onAddAlert = [&](const std::string& name, double price, const std::string& text, int days) {
        alert = name + " " + std::to_string(static_cast<int>(price)) + text + " " + std::to_string(days);
    };
    calls.RightClick("M&M", "AAN");
    EXPECT_EQ(alert, "M&M 1240 5");
}

TEST_F(Launcher, NothingStartsWithoutAStockOrAProgram)
{
    for (const char* tag : {"DDB", "b2", "BUY", ""})
        calls.RightClick("M&M", tag);
    calls.Wendle("", 5);
    calls.Oxa("", 5, "Settings");
    calls.Oxa("", 1000, "Settings");
    calls.Pelmar("");
    EXPECT_FALSE(files::exists(iniFile())); // The hand-over of the day's values did not run either.
    EXPECT_THROW(calls.OpenSticky("NONE"), Error);
    files::remove(suite.config.WendleExe());
    EXPECT_THROW(calls.Wendle("M&M", 5), Error);
    EXPECT_FALSE(files::exists(note));
}

}
