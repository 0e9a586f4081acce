#include <gtest/gtest.h>

#include "platform/files/IniFile.h"
#include "testing/Installation.h"

namespace {

class ConfigurationTest : public testing::Test
{
protected:
    void write(const std::string& key, const std::string& value)
    {
        files::writeIni(installation.iniFile(), "Settings", key, value);
    }

    Installation installation;
};

TEST_F(ConfigurationTest, OptionsHaveLimits)
{
    using Option = int (Configuration::*)() const;
    struct Case {
        std::string key, stored;
        Option option;
        int expected;
    };
    const Case cases[] = {
        {"Interval", "5", &Configuration::Interval, 10},
        {"Interval", "abc", &Configuration::Interval, 10},
        {"Interval", "30", &Configuration::Interval, 30},
        {"Interval", "99999999999999999999", &Configuration::Interval, 10},
        {"FontSize", "4", &Configuration::FontSize, 8},
        {"FontSize", "5", &Configuration::FontSize, 5},
        {"FilterWindowsSize", "4", &Configuration::FilterWindowsSize, 1},
        {"FilterWindowsSize", "0", &Configuration::FilterWindowsSize, 0},
        {"FilterWindowsSize", "3", &Configuration::FilterWindowsSize, 3},
    };
    Suite suite(installation.root(), installation.clock);
    EXPECT_EQ(suite.config.Interval(), 20);
    EXPECT_EQ(suite.config.FontSize(), 8);
    for (const Case& c : cases) {
        write(c.key, c.stored);
        suite.config.reload();
        EXPECT_EQ((suite.config.*c.option)(), c.expected) << c.key << "=" << c.stored;
    }
}

TEST_F(ConfigurationTest, OptionsOutliveTheProgram)
{
    {
        Suite suite(installation.root(), installation.clock);
        suite.config.Interval(7);
        suite.config.FontSize(11);
        suite.config.AlertON(1);
        suite.config.Favorite(1);
        suite.config.ChartEMA("e9");
        suite.config.SetLastChartView("Mine");
        EXPECT_EQ(suite.config.Interval(), 7); // only a start asks for ten seconds at least
    }
    Suite suite(installation.root(), installation.clock);
    EXPECT_EQ(suite.config.Interval(), 10);
    EXPECT_EQ(suite.config.FontSize(), 11);
    EXPECT_EQ(suite.config.AlertON(), 1);
    EXPECT_EQ(suite.config.Favorite(), 0);
    EXPECT_EQ(suite.config.ChartEMA(), "e9");
    EXPECT_EQ(suite.config.ChartType(), "c");
    EXPECT_EQ(suite.config.GetLastChartView(), "Mine");
}

TEST_F(ConfigurationTest, AChoiceThatCantBeStoredIsToldOnceUntilStoringWorksAgain)
{
    Suite suite(installation.root(), installation.clock);
    NotingScreen& screen = NotingScreen::install(suite);
    const std::string inTheWay = installation.folder / "fox/.Brackmoor.ini.new"; // where a new file would be written
    for (std::size_t round = 1; round <= 2; ++round) {
        files::makeFolder(inTheWay);
        suite.common.WriteIniValue("ServerTime", "1", "Settings"); // nobody's choice
        EXPECT_EQ(screen.boxes.size(), round - 1);
        for (int on : {1, 0, 1})
            suite.config.AlertON(on);
        EXPECT_EQ(suite.config.AlertON(), 1);
        EXPECT_EQ(screen.boxes.size(), round);

        std::filesystem::remove(inTheWay);
        suite.config.AlertON(1);
        suite.config.AlertON(0);
    }
}

TEST_F(ConfigurationTest, WithoutBothDataFilesTheyCountAsMissing)
{
    write("LocalFilesDate", "19500");
    write("LocalFilesVersion", "12");
    files::replace(installation.folder / "fire/dtessap", "x");
    Suite suite(installation.root(), installation.clock);
    EXPECT_EQ(suite.config.LocalFilesDate, 0);
    EXPECT_EQ(suite.config.LocalFilesVersion, "0000");
    EXPECT_EQ(suite.config.Files123Date, 19500);
    EXPECT_EQ(suite.config.Files123CloseTime(), 19500 * 1440 + 930);

    files::replace(installation.folder / "fire/wtessap", "x");
    suite.config.reload();
    EXPECT_EQ(suite.config.LocalFilesDate, 19500);
    EXPECT_EQ(suite.config.LocalFilesVersion, "12");
}

TEST_F(ConfigurationTest, ThePriceFolderIsChosenOnce)
{
    write("DBDir", installation.folder / "prices");
    Suite suite(installation.root(), installation.clock);
    EXPECT_EQ(suite.config.DBDir(), installation.folder / "DB4");
    files::makeFolder(installation.folder / "prices");
    EXPECT_EQ(suite.config.DBDir(), installation.folder / "DB4");
    EXPECT_EQ(suite.config.DBIniFile(), installation.folder / "DB4/$/^NIFTY.3");
    EXPECT_TRUE(files::folderExists(installation.folder / "DB4/$"));

    Suite later(installation.root(), installation.clock);
    EXPECT_EQ(later.config.DBDir(), installation.folder / "prices");
}

TEST_F(ConfigurationTest, StocksAtOutsideServicesComeFromTheJoinFile)
{
    std::string join = installation.folder / "fire/Join.ini";
    Suite suite(installation.root(), installation.clock);
    EXPECT_EQ(suite.common.GetYahooSymbol("M&M"), "M%26M.NS");
    EXPECT_EQ(suite.common.GetGoogleSymbol("M&M"), "NSE:M&M");
    files::writeIni(join, "YAHOO", "M&M", "MM.NS");
    files::writeIni(join, "Settings", "M&M", "BOM:500520");
    EXPECT_EQ(suite.config.GetYahooName("M&M"), "MM.NS");
    EXPECT_EQ(suite.common.GetGoogleSymbol("M&M"), "BOM:500520");
}

TEST_F(ConfigurationTest, AMissingProgramIsNamedToTheUser)
{
    Suite suite(installation.root(), installation.clock);
    NotingScreen& screen = NotingScreen::install(suite);
    EXPECT_FALSE(events::runToEnd(suite.config.AppExists(suite.config.ZorvExe(), "Zorv")));
    ASSERT_EQ(screen.boxes.size(), 1U);
    EXPECT_EQ(screen.boxes[0].text.substr(0, 5), "Zorv\n");
    EXPECT_EQ(screen.boxes[0].secondButton, "");

    files::replace(suite.config.ZorvExe(), "x");
    EXPECT_TRUE(events::runToEnd(suite.config.AppExists(suite.config.ZorvExe(), "Zorv")));
    EXPECT_EQ(screen.boxes.size(), 1U);
}

TEST_F(ConfigurationTest, MessageBoxes)
{
    Suite suite(installation.root(), installation.clock);
    NotingScreen& screen = NotingScreen::install(suite);
    screen.answer = false;
    EXPECT_FALSE(events::runToEnd(suite.common.ShowMsgBox("ARE YOU SURE?\\nReally?", 260, "OK", "Cancel")));
    EXPECT_EQ(screen.boxes[0].text, "ARE YOU SURE?\nReally?");
    EXPECT_EQ(screen.boxes[0].firstButton, "&Yes");
    EXPECT_EQ(screen.boxes[0].secondButton, "&No");
    EXPECT_TRUE(screen.boxes[0].secondIsDefault);
}

TEST_F(ConfigurationTest, TheLocalLogStartsAgainWhenItIsFull)
{
    std::string log = installation.folder / "fire/log.txt";
    Suite suite(installation.root(), installation.clock);
    files::replace(log, std::string(10000000, 'x'));
    suite.common.WriteLog("a");
    EXPECT_EQ(files::size(log), 10000003);
    suite.common.WriteLog("b");
    EXPECT_EQ(files::read(log), "b\r\n");
}

}
