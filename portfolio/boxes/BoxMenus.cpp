// The menus of the portfolio window.

#include "platform/desktop/Menu.h"
#include "portfolio/boxes/frmBox.h"
#include "shared/settings/Suite.h"

namespace portfolio {

using desktop::MenuItem;
using desktop::MenuLines;
using desktop::MenuState;

namespace {

constexpr struct {
    const char* name;
    const char* caption;
    ViewBy view;
} views[] = {
    {"mnuViewByBoxes", "Boxes", ViewBy::boxes}, {"mnuViewByDates", "Dates", ViewBy::dates},
    {"mnuViewByWeeks", "Weeks", ViewBy::weeks}, {"mnuViewByMonths", "Months", ViewBy::months},
    {"mnuViewByYears", "Years", ViewBy::years}, {"mnuViewByNames", "Names", ViewBy::names},
};

constexpr struct {
    const char* name;
    const char* caption;
    Period period;
} periods[] = {
    {"mnuFilterLastnDaysPosition", "Filter - Last n Days Position", Period::lastDays},
    {"mnuFilterTodaysPosition", "Filter - Today's Position", Period::today},
    {"mnuFilterYEsterdaysPosition", "Filter - Yesterday's  Position", Period::yesterday},
    {"mnuFilterThisWeeksPosition", "Filter - This Week's  Position", Period::thisWeek},
    {"mnuFilterLastWeeksPosition", "Filter - Last Week's  Position", Period::lastWeek},
    {"mnuFilterThisMonthsPosition", "Filter - This Month's  Position", Period::thisMonth},
    {"mnuFilterLastMonthsPosition", "Filter - Last Month's  Position", Period::lastMonth},
    {"mnuFilterLast3MonthsPosition", "Filter - Last 3 Month's  Position", Period::last3Months},
    {"mnuFilterLast6MonthsPosition", "Filter - Last 6 Month's  Position", Period::last6Months},
    {"mnuFilterThisYearsPosition", "Filter - This Year's  Position", Period::thisYear},
    {"mnuFilterLastYearsPosition", "Filter - Last Year's  Position", Period::lastYear},
};

/// What a double click can do. The settings hold the index of the chosen line.
constexpr struct {
    const char* caption;
    const char* line; // which a double click runs
} doubleClicks[] = {
    {"Open - EQ Yearly", "mnuEQYearly"},         {"Open - EQ Monthly", "mnuEQMonthly"},
    {"Open - EQ Weekly", "mnuEQWeekly"},         {"Open - EQ Daily", "mnuEQDaily"},
    {"Open - Screener", "mnuOpenInScreener"},    {"Open - Google Finance", "mnuOpenInGoogleFinance"},
    {"Filter - Selected Stock", "mnuThisStock"},
};
constexpr std::string_view doubleClickKey = "Box.DoubleClick";

double chosenDoubleClick(const Suite& suite)
{
    return text::leadingNumber(suite.common.ReadIniValue(doubleClickKey, "Settings"));
}

void append(MenuLines& lines, const MenuLines& further)
{
    lines.insert(lines.end(), further.begin(), further.end());
}

}

MenuLines frmBox::fileMenus()
{
    return {
        {0, "mnuFile", "&File"},
        {1, "mnuNewBox", "New - Box", does(&frmBox::newBox), forBoxes()},
        {1, "mnuEditBoxName", "Edit - Box Name", does(&frmBox::editBoxName), forBoxes()},
        {1, "mnuDeleteBox", "Delete - Box", does(&frmBox::deleteBox), forBoxes()},
        {1, "", "-"},
        {1, "mnuOpenDatabase", "Open - Database", does(&frmBox::openDatabase)},
        {1, "mnuOpenTracker", "Open Tracker", does(&frmBox::openTracker)},
        {1, "mnuPaperTrades", "Paper Trades", does(&frmBox::openPaperTrades)},
        {1, "", "-"},
        {1, "mnuExport2Excel", "Export to Excel", [this] { return m_tools.exportToExcel(m_groups.currentText()); }},
        {1, "", "-"},
        {1, "mnuColumnSettings", "Column Settings", [this] { return m_tools.chooseColumns(); }},
        {1, "mnuResetColumns", "Reset - Columns", [this] { m_tools.loadLayout(); }},
        {1, "mnuFontAndColors", "Font && Colors", [this] { return m_tools.editColors(); }},
        {1, "", "-"},
        {1, "mnuExit", "Exit", [this] { unload(); }},

        {0, "mnuTrade", "&Trade"},
        {1, "mnuNew", "&New", does(&frmBox::newPositionLikeCurrent)},
        {1, "mnuEdit", "&Edit", does(&frmBox::editTrade)},
        {1, "mnuDelete", "&Delete", does(&frmBox::deleteTrades)},
        {1, "", "-"},
        {1, "mnuAddBonus", "Add Bonus", doesPlainly(&frmBox::addBonus)},
        {1, "", "-"},
        {1, "mnuImport", "&Import - Manager", does(&frmBox::openImportManager), forBoxes()},

        {0, "mnuUpdate", "&Update"},
        {1, "mnuRefreshUsingYahoo", "Update - Equities", [this] { updateEquities(); }},
        {1, "mnuUpdateMFNavs", "Update - Mutual Funds", does(&frmBox::updateFunds)},
        {1, "mnuRefresh", "&Refresh - Using Holding Files", does(&frmBox::refreshFromHoldings)},
        {1, "", "-"},
        {1, "mnuAutoRefresh", "Start Auto Refresh", [this] { startAutoRefresh(); }, ticked(Timer1)},
        {1, "mnuStopAutoRefresh", "Stop Auto Refresh", [this] { Timer1.stop(); }},
    };
}

MenuLines frmBox::viewMenus()
{
    using Only = Filters::Only;
    MenuLines lines{{0, "mnuViewBy", "&View By"}};
    for (const auto& [name, caption, view] : views)
        lines.push_back({1, name, caption, does(&frmBox::SelectView, view), {.checked = [this, view] {
                             return m_groups.view() == view;
                         }}});
    append(lines, {
                      {1, "", "-"},
                      {1, "mnuGroupByName", "Group By Name", does(&frmBox::toggleGroupByName), ticked(m_groupByName)},
                      {1, "mnuOnlyStocks", "Only - Stocks", does(&frmBox::filterOnly, Only::stocks),
                       ticked(m_filters.only, Only::stocks)},
                      {1, "mnuOnlyMutualFunds", "Only - Funds", does(&frmBox::filterOnly, Only::funds),
                       ticked(m_filters.only, Only::funds)},
                      {1, "", "-"},
                      {1, "mnuPopulateBoxList", "Populate - Box List", does(&frmBox::rebuildBoxList)},
                      {1,
                       "mnuHideBoxList",
                       "Box List - Hide",
                       [this] { lvP->setHidden(!lvP->isHidden()); },
                       {.caption = [this] { return lvP->isHidden() ? "Box List - Show" : "Box List - Hide"; }}},

                      {0, "mnuAccounts", "&Accounts"},
                      {1, "mnuAccount", "ALL",
                       [this](MenuItem& item) {
                           return does(&frmBox::chooseAccount,
                                       item.index() > 0 ? std::optional(item.tag) : std::nullopt)();
                       }},
                  });
    return lines;
}

MenuLines frmBox::stockMenus()
{
    MenuLines lines = m_tools.barMenu(m_session.sibling.actions);
    append(lines, m_tools.excelMenu(m_session.sibling.actions));
    append(lines, {
                      {0, "mnuOpen", "&Open"},
                      {1, "mnuEQDaily", "EQ - Daily", onStock("EQDAY")},
                      {1, "mnuEQWeekly", "EQ - Weekly", onStock("EQWEEK")},
                      {1, "mnuEQMonthly", "EQ - Monthy", onStock("EQMONTH")},
                      {1, "mnuEQYearly", "EQ - Yearly", onStock("EQYEAR")},
                      {1, "", "-"},
                      {1, "mnuOpenInScreener", "Open - In Screener", onStock("SCREENER")},
                      {1, "mnuOpenInTradingView", "Open - In TradingView", onStock("TRADINGVIEW")},
                      {1, "mnuOpenInYahooFinance", "Open - In Yahoo Finance", onStock("YAHOOFINANCE")},
                      {1, "mnuOpenInGoogleFinance", "Open - In Google Finance", onStock("GOOGLEFINANCE")},
                      {1, "", "-"},
                      {1, "mnuDoubleClick", "Double Click"},
                  });
    for (int index = 0; index < std::ssize(doubleClicks); ++index)
        lines.push_back(
            {2,
             "mnuDoubleClickAction" + std::to_string(index),
             doubleClicks[index].caption,
             [this, index] { m_suite.common.StoreChoice(doubleClickKey, std::to_string(index), "Settings"); },
             {.checked = [this, index] { return chosenDoubleClick(m_suite) == index; }}});
    return lines;
}

MenuLines frmBox::toolsMenu()
{
    const auto postUrl = [this] { return run([this] { return registerUrl(database().GetStockNames(), "box.txt"); }); };
    return {
        {0, "mnuTools", "Too&ls"},
        {1, "mnuUpdateStockName", "Rename - Stock", does(&frmBox::renameStock)},
        {1, "mnuMultiplyPriceWith", "Multiply Selected Price With", doesPlainly(&frmBox::multiplyPrice)},
        {1, "mnuMultiplySelectedQuantityWith", "Multiply Selected Quantity With",
         doesPlainly(&frmBox::multiplyQuantity)},
        {1, "mnuCopySelectedAs", "Copy Selected As", doesPlainly(&frmBox::copyAs)},
        {1, "", "-"},
        {1, "mnuTrackFromHere", "Track From Here", does(&frmBox::trackFromHere)},
        {1, "", "-"},
        {1, "mnuRebuildStocksTable", "Build       - Stocks Table", does(&frmBox::rebuildStocksTable)},
        {1, "mnuBuildCalendarTable", "Build       - Calendar Table", does(&frmBox::buildCalendar)},
        {1, "mnuBuildYahooJoin", "Build       - Yahoo Mapping", does(&frmBox::buildMapping)},
        {1, "mnuBuildYahooUrl", "Register - Url", postUrl},
    };
}

MenuLines frmBox::rightClickMenu()
{
    MenuLines lines{
        {0, "mnuRightClick", ""},
        {1, "mnuAdd", "Add", does(&frmBox::newPositionLikeCurrent)},
        {1, "mnuMoveIn", "Move In", does(&frmBox::moveIn), forBoxes()},
        {1, "mnuSelectAll", "Select All", [this] { lv->selectAll(); }},
        {1, "", "-"},
        {1, "mnuAddAlert", "Alerts - Add New", does(&frmBox::addAlert)},
    };
    // The suite's actions on a stock are a menu of their own: together with the filters they would not fit on a screen.
    MenuLines actions = BuildRightClickMenu(m_session.sibling.actions, [this] { return m_tools.stock(); });
    actions.front() = {0, "mnuStock", "Stock"};
    for (desktop::MenuLine& line : actions)
        ++line.depth;
    append(lines, actions);

    append(lines, {
                      {1, "", "-"},
                      {1,
                       "mnuFilterOnPrice",
                       "Filter - On Price",
                       does(&frmBox::filterOnPrice),
                       {.checked = [this] { return !m_filters.price.empty(); }}},
                      {1,
                       "mnuThisStock",
                       "Fiter - This Stock",
                       does(&frmBox::filterThisStock),
                       {.checked = [this] { return !m_filters.stock.empty(); }}},
                      {1, "", "-"},
                      {1, "mnuSetFilterDays", "Set   -  Filter Days", does(&frmBox::setFilterDays)},
                  });
    for (const auto& [name, caption, period] : periods) {
        MenuState state{.checked = [this, period] { return m_period == period; }};
        if (period == Period::lastDays)
            state.caption = [this] { return "Filter - Last " + text::fromNumber(FilterDays) + " Day's Position"; };
        lines.push_back({1, name, caption, does(&frmBox::filterPeriod, period), state});
    }
    lines.push_back({1, "mnuFilterRemove", "Filter - Remove", does(&frmBox::removeFilters), {.checked = [this] {
                         return m_filtersRemoved && !m_period;
                     }}});
    return lines;
}

void frmBox::doubleClick()
{
    const int index = text::wholeInt(chosenDoubleClick(m_suite));
    if (index < 0 || index >= std::ssize(doubleClicks))
        throw Error(errors::outOfRange, "Please choose what a double click does.");
    menus()(doubleClicks[index].line).click();
}

}
