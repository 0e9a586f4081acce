#include <gmock/gmock.h>

#include "main/hooks/Hooks.h"
#include "main/levels/frmIndicators.h"
#include "main/test/MainWindowTest.h"
#include "shared/alerts/Alerts.h"

using namespace std::chrono_literals;

namespace {

struct LevelWindowsTest : MainWindowTest {
    LevelWindowsTest()
    {
        open();
        program.refresh.RefreshInterval(0);
    }
    static frmIndicators& levels(const std::string& caption) { return static_cast<frmIndicators&>(dialog(caption)); }
    static double value(const desktop::ListRow& row) { return text::strictNumber(row.text(1)); }

    Script& stock = scripts.Item(12);
    const std::string indicators = stock.iName + ": Excel - Indicators";
    const std::string gann = stock.iName + " - Gann Square Of 9";
};

TEST_F(LevelWindowsTest, severalWindowsFollowThePriceAndEachOpensOnce)
{
    select(stock.iName);
    clickMenu("mnuChartDailyIndicators");
    frmIndicators& first = levels(indicators);
    send("GANN| " + stock.iName);
    frmIndicators& second = levels(gann);
    send("IC|" + text::lower(stock.iName));
    EXPECT_EQ(&levels(indicators), &first);
    EXPECT_EQ(shown().size(), 3u);

    stock.Price = 2 * value(first.lv->row(0)) + value(second.lv->row(0));
    clock.advance(10s);
    for (frmIndicators* window : {&first, &second}) {
        EXPECT_EQ(window->lv->row(0).key(), "Price");
        EXPECT_EQ(window->lv->row(0).text(1), text::format(stock.Price, text::Pattern::decimals2));
        const desktop::ListRow& below = window->lv->row(1);
        EXPECT_NEAR(text::leadingNumber(below.text(3)), (stock.Price / value(below) - 1) * 100, 0.006);
    }
}

TEST_F(LevelWindowsTest, aMarkedLevelBecomesAnAlertAndShakesItsWindow)
{
    send("GANN|" + stock.iName);
    frmIndicators& window = levels(gann);
    const double level = value(window.lv->row(0));
    window.lv->setCurrent(window.lv->row(0));
    QTest::keyClick(window.lv, Qt::Key_A);
    ASSERT_TRUE(waitFor([] { return shown().size() == 3; }));
    desktop::Window& alertDialog = dialog(shown().back()->caption());
    press(alertDialog, Qt::Key_Return);
    ASSERT_TRUE(waitFor([&] { return window.lv->row(0).text(4) == "ALERT ON - H"; }));
    EXPECT_EQ(program.alerts.Item(1).Price, level);
    EXPECT_THAT(program.alerts.Item(1).Text2, testing::StartsWith("Indicator Chart: TARGET 6"));

    const double left = window.Left();
    stock.Price = level + 1;
    clock.advance(10s);
    EXPECT_EQ(window.lv->current()->text(4), "ALERT FIRED - H");
    clock.advance(10ms);
    EXPECT_LT(window.Left(), left);
    clock.advance(1s);
    EXPECT_TRUE(waitFor([&] { return window.Left() == left; }));
}

TEST_F(LevelWindowsTest, onlyANewDayBringsNewLevels)
{
    send("IC|" + stock.iName);
    frmIndicators& window = levels(indicators);
    stock.dR2 = 2 * value(window.lv->row(0));
    events::Tasks tasks;
    program.hooks.newFiles.run(tasks);
    EXPECT_NE(window.lv->row(0).text(0), "dR2  ");

    stock.dHigh = 3 * value(window.lv->row(0));
    clock.advance(10s);
    EXPECT_EQ(window.lv->row(0).text(0), "dHIGH  ") << "but the day's own prices are those of now";
    stock.dHigh = stock.Price;

    ++suite.config.Files123Date;
    program.hooks.newFiles.run(tasks);
    EXPECT_EQ(window.lv->row(0).text(0), "dR2  ");
    EXPECT_NEAR(value(window.lv->row(0)), stock.dR2, 0.006);

    stock.Price = 0;
    ++suite.config.Files123Date;
    program.hooks.newFiles.run(tasks);
    EXPECT_EQ(shown().size(), 1u);
}

TEST_F(LevelWindowsTest, anAdministratorsOwnQuoteHidesNoMoveFromTheAlerts)
{
    suite.config.AdminUser = true;
    send("IC|" + stock.iName);
    const desktop::ListView& list = *levels(indicators).lv;
    const double before = stock.Price;
    server.setTime("14:30");
    clock.advance(10s);
    EXPECT_TRUE(waitFor([&] { return value(*list.find("Price")) != before; }));
    EXPECT_EQ(stock.Price, before);
}

TEST_F(LevelWindowsTest, beforeTheFirstTradeAnOwnQuoteBringsNoHighOfToday)
{
    suite.config.AdminUser = true;
    send("IC|" + stock.iName);
    const desktop::ListView& list = *levels(indicators).lv;
    const double before = stock.Price;
    for (double ScriptFields::*figure : {&Script::dOpen, &Script::dHigh, &Script::dLow, &Script::dVolume})
        stock.*figure = 0;
    server.setTime("14:30");
    clock.advance(10s);
    EXPECT_TRUE(waitFor([&] { return value(*list.find("Price")) != before; }));
    for (int row = 0; row < list.count(); ++row)
        EXPECT_NE(list.row(row).text(0), "dHIGH  ");
}

TEST_F(LevelWindowsTest, aTradeIsOfferedAtTheCurrentLevel)
{
    std::string asked;
    program.hooks.words["BUY"] = program.hooks.words["SELL"] = [&](const CommandFields& fields) {
        asked = fields.word() + " " + fields.text(1) + " " + text::format(fields.number(2), text::Pattern::decimals2);
    };
    send("IC|" + stock.iName);
    frmIndicators& window = levels(indicators);
    window.lv->setCurrent(window.lv->row(2));
    window.menus()("mnurClickSELL").click();
    EXPECT_EQ(asked, "SELL " + stock.iName + " " + window.lv->row(2).text(1));
}

TEST_F(LevelWindowsTest, theUserIsToldWhyNoWindowOpens)
{
    auto refusal = [&](const std::string& command) {
        screen.boxes.clear();
        send(command);
        return waitFor([&] { return !screen.boxes.empty(); }) ? screen.boxes[0].text : "";
    };
    const std::string file = suite.config.GannFile();
    const std::string series = files::read(file);
    files::remove(file);
    EXPECT_THAT(refusal("GANN|" + stock.iName), testing::StartsWith("Gann Square Of 9 Series not found."));
    files::replace(file, "1\r\n<html>\r\n");
    EXPECT_THAT(refusal("GANN|" + stock.iName), testing::StartsWith("Oops, some error occured. "));
    EXPECT_THAT(refusal("IC|NOSUCH"), testing::StartsWith("Oops, some error occured. "));
    EXPECT_EQ(shown().size(), 1u);

    files::replace(file, series);
    send("GANN|" + stock.iName);
    EXPECT_EQ(levels(gann).lv->count(), 19);
}

}
