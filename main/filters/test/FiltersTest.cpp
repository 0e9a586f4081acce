#include "main/filters/Filters.h"

#include <QLabel>
#include <QScrollBar>
#include <gmock/gmock.h>

#include "main/filters/frmFilters.h"
#include "main/hooks/Hooks.h"
#include "main/notifications/Notifications.h"
#include "main/test/MainWindowTest.h"

using testing::HasSubstr;

namespace {

using Names = std::vector<std::string>;

struct FiltersTest : MainWindowTest {
    FiltersTest() : MainWindowTest({.stocks = 150}) { open(); }

    Names listed() const
    {
        Names names;
        for (const Script* stock : window->rows())
            names.push_back(stock->iName);
        return names;
    }
    Names sorted(Names names) const
    {
        std::ranges::sort(names);
        return names;
    }
    Names stocksWith(const std::function<bool(const Script&)>& property) const
    {
        Names names;
        for (const Script& stock : scripts)
            if (property(stock))
                names.push_back(stock.iName);
        return names;
    }
    Names all() const
    {
        return stocksWith([](const Script&) { return true; });
    }
    frmFilters& picker()
    {
        clickMenu("mnuFiltersOpen");
        return static_cast<frmFilters&>(dialog("Filters - Brackmoor"));
    }
    double priceAt(const std::string& stock, std::string_view time)
    {
        const Moment moment = server.now();
        server.setTime(time);
        const double price = server.market().quote(*server.market().find(stock), server.now()).price;
        server.setTime(text::format(moment, "hh:mm"));
        return price;
    }
    std::string setting(std::string_view key) const { return suite.common.ReadIniValue(key, "Settings"); }

    Filters& filters = program.filters;
};

TEST_F(FiltersTest, EachConditionLeavesTheStocksOfItsRule)
{
    // By the number of the daily condition, as formulas, with "#" for the period's letter.
    const std::map<int, std::string> rules = {
        {1,
         R"((#Call = "Buy" And #Close < #CP And Price >= #CP) Or (#Call = "Sell" And #Close > #CP And Price <= #CP))"},
        {2, R"((#Call = "Buy" And #CCPPerc <= 0) Or (#Call = "Sell" And #CCPPerc >= 0))"},
        {3, "#YCC"},
        {4, "#YCinC"},
        {5, "#CCPPerc > 0"},
        {6, "#CCPPerc < 0"},
        {7, "Price * #R1 <> 0 And #R1Perc > -0.2"},
        {8, "#5DMAPerc > -0.2 And #5DMADays < 0"},
        {9, "#5DMADays = 1"},
        {10, "#5DHMAPerc > -0.2 And #5DHMADays < 0"},
        {11, "#5DLMAPerc > -0.2 And #5DLMADays < 0"},
        {12, "#20DMAPerc > -0.2 And #20DMADays < 0"},
        {13, "Price * #S1 <> 0 And #S1Perc < 0.2"},
        {14, "#5DMAPerc < 0.2 And #5DMADays > 0"},
        {15, "#5DHMAPerc < 0.2 And #5DHMADays > 0"},
        {16, "#5DHMADays = -1"},
        {17, "#5DLMAPerc < 0.2 And #5DLMADays > 0"},
        {18, "#20DMAPerc < 0.2 And #20DMADays > 0"},
        {19, "#Close <> 0 And #RSI <= 30"},
        {20, "#RSI >= 70"},
        {21, "#Low * #Open * #High <> 0 And #Open >= #High - (#High - #Low) / 9"},
        {22, "#Low * #Open * #High <> 0 And #Open <= #Low + (#High - #Low) / 9"},
        {23, "#5DMA * #20DMA <> 0 And #5DMA > #20DMA"},
        {24, "#5DMA * #20DMA <> 0 And #5DMA < #20DMA"},
        {25, "#Low * Price * #High <> 0 And Price >= #High - (#High - #Low) / 9"},
        {26, "#Low * Price * #High <> 0 And Price <= #Low + (#High - #Low) / 9"},
        {27, "#Low * #LDL * Price * #Close <> 0 And #Low <= #LDL And Price >= #Close"},
        {28, "#High * #LDH * Price * #Close <> 0 And #High >= #LDH And Price <= #Close"},
        {29, "d52WL * Price * d52WH <> 0 And Price >= d52WH - (d52WH - d52WL) / 9"},
        {30, "d52WL * Price * d52WH <> 0 And Price <= d52WL + (d52WH - d52WL) / 9"},
        {31, "#Open * #LDH <> 0 And #Open >= #LDH"},
        {32, "Price * #LDH <> 0 And Price >= #LDH"},
        {33, "Price * #LDH <> 0 And Price <= #LDH"},
        {34, "#Open * #LDL <> 0 And #Open <= #LDL"},
        {35, "Price * #LDL <> 0 And Price <= #LDL"},
    };
    frmFilters& form = picker();
    QTest::mouseClick(form.Filter(FilterChoice::onlyOne), Qt::LeftButton);
    const auto conditions = filterConditions();
    for (std::size_t i = 0; i < conditions.size(); ++i) {
        const FilterCondition& condition = conditions[i];
        const auto found = rules.find(conditions[i % (conditions.size() / 2)].number);
        ASSERT_NE(found, rules.end()) << "a new condition: add its number and its rule above";
        const std::string rule = text::replace(found->second, "#", condition.weekly ? "w" : "d");
        SCOPED_TRACE(std::to_string(condition.number) + " is " + rule + ", also in users' saved sets: it can't move");
        QTest::mouseClick(form.Filter(condition.number), Qt::LeftButton);
        const Names expected = stocksWith([&](const Script& stock) { return stock.ExecuteSQL(rule); });
        EXPECT_EQ(sorted(listed()), sorted(expected));
        EXPECT_EQ(status(StatusPanel::filters), "Filtered: " + std::to_string(expected.size()) + " Scripts found...");
    }
}

TEST(FilterConditions, MissingFiguresMeetNone)
{
    for (double price : {0, 100}) {
        ScriptFields listedToday;
        listedToday.Price = price;
        listedToday.dCall = "Buy";
        listedToday.wCall = "Sell";
        listedToday.d20DMADays = -3;
        listedToday.w20DMADays = 3;
        for (const FilterCondition& condition : filterConditions())
            EXPECT_FALSE(condition.holds(listedToday)) << condition.number << " at " << price;
    }
}

TEST(FilterConditions, AnRSIOfZeroIsOversold)
{
    ScriptFields fallen;
    fallen.dClose = 100;
    EXPECT_TRUE(filterCondition(19).holds(fallen));
    EXPECT_FALSE(filterCondition(54).holds(fallen)) << "no week is over";
}

TEST(FilterChoice, AClickClearsWhatGoesAgainstIt)
{
    const struct {
        std::vector<int> clicks;
        std::string chosen;
    } cases[] = {
        {{13, 9, 28, 8}, "|8||28|"},
        {{48, 13, 70, 42}, "|13||42|"},
        {{71, 13, 8}, "|8||13|"},
        {{5, 36, 72}, ""},
        {{72, 5, 36}, "|36|"},
        {{72, 5, 71, 5, 6}, "|5||6|"},
        {{5, 5}, ""},
        {{71, 5, 73, 5, 6}, "|6|"},
        {{71, 73, 5, 6}, "|5||6|"},
        {{5, 73}, "|73|"},
    };
    for (const auto& [clicks, chosen] : cases) {
        FilterChoice choice;
        for (int number : clicks)
            choice.pick(number);
        EXPECT_EQ(choice.text(), chosen) << testing::PrintToString(clicks);
    }
}

TEST_F(FiltersTest, RemovingBringsBackWhatTheTicksAllow)
{
    const std::function<void()> ways[] = {
        [&] { clickMenu("mnuFilterRemove"); },
        [&] { QTest::keyClick(lv, Qt::Key_Escape); },
        [&] { press(picker(), Qt::Key_R, Qt::ControlModifier); },
    };
    for (const auto& remove : ways) {
        for (bool banks : {true, false}) {
            clickMenu("mnuFilterBankStocks");
            filters.pick(5);
            filters.AddFreeScript("Price > 500");
            filters.ApplyFilter();
            remove();
            if (banks)
                EXPECT_EQ(sorted(listed()), sorted(stocksWith(&Script::inBank)));
            else
                EXPECT_EQ(listed(), all());
            EXPECT_FALSE(suite.config.FilterLoaded);
            EXPECT_TRUE(filters.SQLScripts.empty());
        }
    }
    EXPECT_EQ(status(StatusPanel::filters), "Click to Filter...");
    clickMenu("mnuRefreshFilters");
    EXPECT_EQ(status(StatusPanel::filters), "Click to Filter...");

    for (const char* tick : {"mnuFilterNiftyStocks", "mnuFilterBankStocks", "mnuFilterFavoriteStocks"}) {
        clickMenu(tick);
        clickMenu(tick);
        EXPECT_EQ(listed(), all()) << tick;
    }
}

TEST_F(FiltersTest, AListThatNoStockPassesStaysEmptyUntilTheFiltersGo)
{
    for (const char* code : {"Price < 0", "Price >= 0"}) { // no stock, and every stock
        filters.AddFreeScript(code);
        filters.ApplyFilter();
        const Names left = listed();
        clickMenu("mnuweeklyTessapFile");
        clickMenu("mnudailyTessapFile");
        EXPECT_EQ(listed(), left) << code;
        clickMenu("mnuFilterRemove");
        EXPECT_EQ(listed(), all());
        EXPECT_EQ(status(StatusPanel::filters), "Click to Filter...");
    }
}

TEST_F(FiltersTest, FuturesOrNiftyComeBackWithTheNextWindow)
{
    clickMenu("mnuFilterNiftyStocks");
    clickMenu("mnuFilterFutures");
    EXPECT_FALSE(menu("mnuFilterNiftyStocks").checked());
    EXPECT_EQ(setting("OnlyFutures") + setting("OnlyNifty"), "TrueFalse");
    clickMenu("mnuFilterBankStocks");
    filters.pick(5);

    open();
    EXPECT_EQ(listed(), stocksWith(&Script::inFuture));
    clickMenu("mnuRefreshFilters");
    EXPECT_EQ(status(), "Filtered Future Stocks only...");
}

TEST_F(FiltersTest, SavedSetsComeBack)
{
    clickMenu("mnuFiltersSaveInFavorites1");
    EXPECT_THAT(screen.boxes.at(0).text, HasSubstr("No Filters Selected to Save."));

    filters.pick(11);
    filters.pick(58);
    const Names before = sorted(listed());
    press(picker(), Qt::Key_F1, Qt::ControlModifier);
    EXPECT_EQ(setting("Favorites-1"), "|11||58|");
    clickMenu("mnuFiltersSaveInFavorites2");
    EXPECT_THAT(screen.boxes.at(1).text, HasSubstr("Same Filters Already Saved in Favorites-1"));
    EXPECT_EQ(setting("Favorites-2"), "");

    filters.pick(6);
    press(picker(), Qt::Key_F1);
    EXPECT_EQ(filters.SelectedFilters().text(), "|11||58|");
    EXPECT_EQ(sorted(listed()), before);
    EXPECT_EQ(status(), "Applied Filters Favorites-1");
}

TEST_F(FiltersTest, RowsThatStayKeepPlaceSelectionAndScrolling)
{
    lv->sort(lv->column("Change%"), desktop::SortOrder::descending);
    refreshAt("12:00"); // Their figures are out of that order now.
    Names staying = listed();
    std::erase_if(staying, [&](const std::string& name) { return scripts.Item(name).Price <= 100; });
    ASSERT_LT(staying.size(), listed().size());
    select(staying[40]);
    lv->verticalScrollBar()->setValue(300);

    filters.AddFreeScript("Price > 100");
    filters.ApplyFilter();
    QTest::qWait(1);
    EXPECT_EQ(listed(), staying);
    EXPECT_EQ(window->selectedName(), staying[40]);
    EXPECT_EQ(lv->verticalScrollBar()->value(), 300);
}

TEST_F(FiltersTest, AStockThatACodeFilterFailsOnIsNotListed)
{
    filters.AddFreeScript("1 / dOpen > 0");
    filters.ApplyFilter();
    EXPECT_EQ(listed(), stocksWith([](const Script& stock) { return stock.dOpen > 0; }));
    EXPECT_LT(lv->count(), scripts.Count());

    refreshAt("10:40");
    clickMenu("mnuAutoRefreshFilters");
    const std::string first = listed().front();
    filters.AddFreeScript("1 / (Price - " + text::fromNumber(priceAt(first, "12:00")) + ") <> 0");
    filters.ApplyFilter();
    ASSERT_TRUE(lv->find(first));
    refreshAt("12:00");
    EXPECT_FALSE(lv->find(first)) << "it began to fail with the latest price";
}

TEST_F(FiltersTest, StocksEnterAndLeaveWithTheirPricesAndNotes)
{
    auto aboveLastHigh = [](const Script& stock) { return stock.dLDH > 0 && stock.Price >= stock.dLDH; };
    auto notesWith = [&](std::string_view words) {
        program.notifications.save();
        return text::split(files::readOrEmpty(folder / "fire/note.20250611.txt"), words).size() - 1;
    };
    filters.pick(32);
    const Names first = listed();
    refreshAt("12:00");
    EXPECT_EQ(listed(), first) << "without the automatic refresh";
    clickMenu("mnuRefreshFilters");

    clickMenu("mnuFiltersNotificationON");
    EXPECT_TRUE(menu("mnuAutoRefreshFilters").checked());
    int told = 0;
    filters.onRowsChanged = [&] { ++told; };
    const Names before = sorted(listed());
    refreshAt("14:30");
    const Names after = sorted(listed());
    EXPECT_EQ(after, sorted(stocksWith(aboveLastHigh)));
    EXPECT_EQ(status(StatusPanel::filters), "Filtered: " + std::to_string(after.size()) + " Scripts found...");
    EXPECT_EQ(told, 1);

    Names came, went;
    std::ranges::set_difference(after, before, std::back_inserter(came));
    std::ranges::set_difference(before, after, std::back_inserter(went));
    ASSERT_FALSE(came.empty() || went.empty());
    EXPECT_EQ(notesWith("Note - "), came.size() + went.size());
    EXPECT_EQ(notesWith("Note - " + went[0] + " - " + text::fromNumber(scripts.Item(went[0]).Price)), 1u);

    clickMenu("mnuAutoRefreshFilters");
    EXPECT_FALSE(menu("mnuFiltersNotificationON").checked());
}

TEST_F(FiltersTest, ThePickerHasTheMainWindowsKeysAndGoesWithIt)
{
    frmFilters& form = picker();
    EXPECT_EQ(form.Filter(40)->text().toStdString(), "  5. MACD  - Call Buy");
    press(form, Qt::Key_3);
    press(form, Qt::Key_Backspace);
    type(form, "^");
    EXPECT_EQ(window->caption(), "Brackmoor - weekly-View 3");

    const int width = form.width();
    filters.pick(40);
    clickMenu("mnuFilterSize2");
    EXPECT_GT(picker().width(), width);
    EXPECT_TRUE(filters.SelectedFilters()[40]);
    EXPECT_TRUE(suite.config.FilterFormLoaded);

    events::Tasks tasks;
    program.hooks.closing.run(tasks, Ending::updateFiles);
    EXPECT_FALSE(suite.config.FilterFormLoaded);
}

}
