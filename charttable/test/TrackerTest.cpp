#include "charttable/test/Fixture.h"
#include "charttable/tracker/frmOxa4.h"
#include "shared/settings/windows/Look.h"

namespace {

using namespace charttable;

struct Tracker : TableProgram {
    frmOxa4& openTracker()
    {
        EXPECT_TRUE(serve("DMAOXA|M&M|0|0"));
        return newest<frmOxa4>();
    }
};

TEST_F(Tracker, MarksTheDaysOnWhichAveragesCrossed)
{
    // A day's averages are those of the days before it, so a jump shows a day later.
    std::vector<std::string> days(120, "100,101,99,100,1");
    for (const char* close : {"90", "130", "40", "97.5"})
        days.push_back("100,140,30," + std::string(close) + ",1");
    writeDays("M&M", days);
    files::replaceLines(suite.config.PrimesFile(), {"89", "97"});
    suite.config.Files123Date = suite.config.DOxa123Date1;
    frmOxa4& window = openTracker();
    EXPECT_EQ(window.lv->count(), 122);
    EXPECT_EQ(cell(window, 0, "4DMA"), "90.00");
    EXPECT_EQ(cell(window, 0, "5x50%"), "-7.26%");
    EXPECT_EQ(cell(window, 0, "20x100%"), "-1.61%");
    EXPECT_EQ(cell(window, 0, "LDC%"), "143.75%");
    EXPECT_EQ(color(window, 0, "Low"), colors.RedColor);
    EXPECT_EQ(color(window, 1, "High"), colors.GreenColor);
    EXPECT_EQ(color(window, 2, "Low"), desktop::noColor); // They were level before.

    window.menus()("mnuMarkPrimes").click();
    EXPECT_EQ(color(window, 0, "Close"), colors.BlueColor);
    EXPECT_EQ(color(window, 3, "Close"), colors.TextColor);
    window.menus()("mnurClickSELL").click();
    EXPECT_EQ(recorder.next(), "Brackmoor SELL|M&M|30|");

    // A theme from another program gives the marks its colours, and takes none away.
    const Look look(suite);
    ColorSettings theme;
    theme.colors.BlueColor = desktop::rgb(1, 2, 3);
    WriteColorSettings(suite, "frmOxa4", theme);
    waitFor([&] { return color(window, 0, "Close") == theme.colors.BlueColor; });
}

TEST_F(Tracker, RefreshBringsTodaysRow)
{
    frmOxa4& window = openTracker();
    EXPECT_EQ(window.lv->count(), 451);
    window.menus()("mnuRefresh").click();
    waitFor([&] { return cell(window, 0, "Date") == "2025-06-11"; });
    const server::Quote quote = server.market().quote(*server.market().find("M&M"), server.now());
    EXPECT_EQ(text::strictNumber(cell(window, 0, "Close")), quote.price);
    EXPECT_EQ(cell(window, 1, "Date"), "2025-06-10");
}

TEST_F(Tracker, OpensOnTheStoredFileWhenTheUpdateFailsAndSaysSo)
{
    files::replaceLines(priceFile("M&M", 100), {"20003,1,1,1,1,1", "20002,1,1,1,1,1", "20001,1,1,1,1,1"});
    server.fail("*", server::Fault::status(404));
    frmOxa4& window = openTracker();
    EXPECT_EQ(window.lv->count(), 1);
    EXPECT_TRUE(window.statusBar().isVisible());
}

TEST_F(Tracker, SaysWhenNoNewPricesComeAndWhenItIsOfAPastDay)
{
    suite.common.WriteIniValue("SavedPricesTime", std::to_string(suite.marketTime.minute()), "Settings");
    frmOxa4& window = openTracker();
    const auto refresh = [&](bool warns) {
        window.menus()("mnuRefresh").click();
        return waitFor([&] { return window.statusBar().isVisible() == warns; });
    };
    server.fail("*", server::Fault::errorPage());
    EXPECT_TRUE(refresh(true));
    EXPECT_EQ(window.statusBar().text(1), "No new prices come: these are the last ones");
    server.heal();
    EXPECT_TRUE(refresh(false));

    sleep(std::chrono::hours(1));
    clock.advance(std::chrono::seconds(10));
    waitFor([&] { return window.statusBar().isVisible(); });
    EXPECT_EQ(window.statusBar().text(1), "No new prices since 10:30: Refresh brings them");
    EXPECT_TRUE(refresh(false));

    const std::string close = cell(window, 0, "Close");
    sleep(std::chrono::hours(24));
    clock.advance(std::chrono::seconds(10));
    EXPECT_TRUE(refresh(true));
    EXPECT_EQ(window.statusBar().text(1), "Old prices: this window is of 11-06. Today's will follow.");
    EXPECT_EQ(cell(window, 0, "Close"), close);

    fetchFiles("id=11", "id=12"); // as the main program does
    const std::int64_t day = suite.config.Files123Date;
    files::writeIni(iniFile(), "Settings",
                    {{"Files123Date", std::to_string(day + 1)},
                     {"DOxa123Date1", std::to_string(day)},
                     {"DOxa123Date2", std::to_string(day - 1)}});
    server.fail("/190/getoxa123.php", server::Fault::errorPage()); // Without the last day's row the old ones stay.
    server.clearLog();
    clock.advance(std::chrono::seconds(10));
    waitFor([&] { return server.count("/190/getoxa123.php") > 0; });
    server.heal();
    EXPECT_TRUE(waitFor([&] {
        clock.advance(std::chrono::seconds(1));
        return cell(window, 0, "Date") == "2025-06-12";
    }));
    EXPECT_EQ(cell(window, 1, "Date"), "2025-06-11");
    EXPECT_FALSE(window.statusBar().isVisible());
}

}
