// The chart window's menus and status panels, and what they do.

#include <algorithm>

#include "barchart/Program.h"
#include "barchart/windows/Headline.h"
#include "barchart/windows/frmStockList.h"
#include "barchart/windows/frmWendle3.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "platform/text/Numbers.h"
#include "shared/alerts/StoredAlerts.h"
#include "shared/launch/AlertCommands.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Script.h"
#include "shared/windows/alerts/frmAlert.h"
#include "shared/windows/list/StockMenus.h"

using namespace std::chrono_literals;
using desktop::MenuLine;
using desktop::MenuLines;

namespace barchart {

namespace {

using Kind = DrawnLine::Kind;
using Mode = BarChart::Mode;

const MenuLine separator{1, "", "-"};

/// The window has no menu bar: its menus only pop up.
MenuLines poppedUp(MenuLines lines)
{
    lines.front().caption.clear();
    return lines;
}

}

void frmWendle3::addMenus()
{
    StockActions actions = m_program.sibling.actions;
    actions.setAddAlert([this](std::string, double price, std::string text, int days) {
        return AddAlert({price, std::move(text), days});
    });
    for (const char* trade : {"BUY", "SELL"})
        actions.set(trade, [this, trade](std::string) { return TradeBookTran(trade); });
    const CurrentStock stock = [this] { return name(); };

    MenuLines rightClick = BuildRightClickMenu(actions, stock);
    const MenuLines lists = stockLists();
    rightClick.insert(rightClick.begin() + 1, lists.begin(), lists.end());
    menus().add(m_tasks, rightClick);
    menus().add(m_tasks, chartLines());
    menus().add(m_tasks, lineMenu());

    // Where other windows offer the chart in the web, this one repeats its first entry.
    MenuLines bars = poppedUp(BuildBarMenu(actions, stock));
    bars.back() = bars[1];
    bars.back().name = "mnuBarDefault";
    bars.back().caption = "Set 2 MIN Default";
    menus().add(m_tasks, bars);
    menus().add(m_tasks, poppedUp(BuildExcelMenu(actions, stock)));
}

MenuLines frmWendle3::stockLists()
{
    MenuLines lists{{1, "mnuStockList", "Stock List"}};
    for (int type = 0; const ListType& list : listTypes) {
        lists.push_back({2, "mnuList" + std::to_string(type), list.caption, [this, type] { openStockList(type); }});
        ++type;
    }
    lists.push_back(separator);
    return lists;
}

MenuLine frmWendle3::groundLine(std::string_view name, std::string_view caption, Color color)
{
    return {2, name, caption, [this, color] { SetBackColor(color); }};
}

MenuLine frmWendle3::widthLine(std::string_view name, int pixels)
{
    return {1,
            name,
            pixels == 1 ? "Line - Thin" : "Line - Thick",
            [this, pixels] { BarChart1->LineWidth(pixels); },
            {.checked = [this, pixels] { return BarChart1->LineWidth() == pixels; }}};
}

/// What the right mouse button offers for the whole chart.
MenuLines frmWendle3::chartLines()
{
    const auto withChart = [this](auto step) {
        return [this, step] {
            if (m_chart)
                step(*m_chart);
        };
    };
    const auto key = [&](int code) { return withChart([code](Chart& chart) { chart.KeyDown(code); }); };
    const auto mode = [this](std::string name, std::string_view caption, Mode which) {
        return MenuLine{1, name, caption, [this, which] { toggleMode(which); }, {.checked = [this, which] {
                            return BarChart1->trendLineH == which;
                        }}};
    };
    // clang-format off
    return {
        separator,
        {1, "mnuRefreshAlerts", "Refresh - Alert Lines", withChart([](Chart& chart) { chart.Resize(); })},
        {1, "mnuDeleteAllAlerts", "Delete - All Alerts", [this] { return confirmDeleteAllAlerts(); }},
        separator,
        {1, "mnuReset", "Reset\tR", key('R')},
        {1, "mnuShrinkUp", "Shrink Up\t+", key(desktop::keys::equals)},
        {1, "mnuShrinkDown", "Shrink Down\t-", key(desktop::keys::minus)},
        separator,
        {1, "mnuHideIndicatorLines", "Hide - Indicator Lines\tCtrl+X",
            withChart([](Chart& chart) { chart.HideIndicatorLines(!chart.hidesIndicatorLines()); }),
            {.checked = [this] { return m_chart && m_chart->hidesIndicatorLines(); }}},
        {1, "mnuRemoveAllTrendLines", "Remove - All Trand Lines", [this] { removeLines(Kind::trend); }},
        {1, "mnuRemoveAllHorizontalLines", "Remove - All Horizontal Lines", [this] { removeLines(Kind::horizontal); }},
        separator,
        {1, "mnuBackcolor", "Back Color"},
        groundLine("mnuBackGray", "Gray", colors::gray),
        groundLine("mnuBackWhite", "White", colors::white),
        separator,
        mode("mnuTrendLine", "Trend Line - ON", Mode::trendLines),
        mode("mnuhLine", "Horizontal Line - ON", Mode::horizontalLines),
        separator,
        widthLine("mnuLineThin", 1),
        widthLine("mnuLineThick", 2),
    };
    // clang-format on
}

/// What a click on a bar offers.
MenuLines frmWendle3::lineMenu()
{
    const auto source = [this](int number) {
        int& chosen = m_suite.config.tickSource;
        return MenuLine{1,
                        "mnutickSource" + std::to_string(number),
                        "tick Source " + std::to_string(number),
                        [&chosen, number] { chosen = number; },
                        {.checked = [&chosen, number] { return chosen == number; }}};
    };
    const auto atClickedBar = [this](Proposal (*rule)(const Bar&)) {
        return [this, rule] {
            if (const Bar* bar = BarChart1->clickedBar())
                m_tasks.start(propose(rule(*bar)));
        };
    };
    // clang-format off
    return {
        {0, "mnuAddLine", ""},
        {1, "mnuPrintLine", "Print - Line", [this] { BarChart1->printLine(Kind::horizontal); }},
        {1, "mnuPrintTrendLine", "Print  - Trend Line", [this] { BarChart1->printLine(Kind::trend); }},
        separator,
        {1, "mnuAdd3PercDownAlert", "Add 3% Down Alert", atClickedBar(belowHigh)},
        {1, "mnuAdd3PercUpAlert", "Add 3% Up Alert", atClickedBar(aboveLow)},
        separator,
        {1, "mnuAddLineCancel", "Cancel"},
        separator,
        {1, "mnuRemoveAllLines", "Remove - All Lines", [this] { removeLines(Kind::horizontal); }},
        {1, "mnuAddLineRemoveAllTrendLines", "Remove - All Trend Lines", [this] { removeLines(Kind::trend); }},
        separator,
        widthLine("mnuAddLineThick", 2),
        widthLine("mnuAddLineThin", 1),
        separator,
        source(1),
        source(2),
        separator,
        {1, "mnuAddLineBackcolor", "Back Color"},
        groundLine("mnuAddLineBackGray", "Gray", colors::gray),
        groundLine("mnuAddLineBackWhite", "White", colors::white),
    };
    // clang-format on
}

void frmWendle3::addPanels()
{
    const auto popup = [this](const char* menu) { return [this, menu] { menus().popup(menu); }; };
    constexpr auto center = desktop::Align::center;
    // clang-format off
    statusBar().addPanels(m_tasks, {
        {.stretches = true, .click = popup("mnuRightClick")},
        {.text = "Bar", .width = 600, .align = center, .toolTip = "Click to open Bar Menu", .click = popup("mnuBar")},
        {.text = "Excel", .width = 600, .align = center, .toolTip = "Click to Open Excel Menu", .click = popup("mnuExcel")},
        {.width = 750, .align = center},
        {.width = 1050, .align = center, .toolTip = "Average Volume"},
        {.text = "Clear Trends", .width = 900, .align = center, .toolTip = "Click to Remove All Trend Lines",
            .click = [this] { removeLines(Kind::trend); }},
        {.text = "Show Stock List", .width = 900, .align = center, .click = popup("mnuStockList")},
        {.width = 1500, .align = desktop::Align::right},
    });
    // clang-format on
}

// --- The look

void frmWendle3::paintGround(Color color)
{
    headline->SetBackColor(color);
    BarChart1->SetBackColor(color);
}

void frmWendle3::SetBackColor(Color color)
{
    paintGround(color);
    m_suite.common.StoreChoice("BarBackColor", text::fromNumber(color), "Settings");
}

void frmWendle3::toggleMode(Mode mode)
{
    Mode& current = BarChart1->trendLineH;
    current = current == mode ? Mode::neither : mode;
    m_suite.common.StoreChoice("trendLineH", text::fromNumber(int(current)), "Settings");
}

void frmWendle3::removeLines(Kind kind)
{
    if (m_chart)
        m_chart->removeLines(kind);
}

void frmWendle3::openStockList(int listType)
{
    if (!m_chart)
        return;
    if (m_suite.marketTime.dataIsOld()) // The files hold another day's figures by now.
        return m_tasks.start(m_suite.tell(MarketTime::passingNotice(m_suite.config.Files123Date)));
    if (!m_program.stockList)
        m_program.stockList = desktop::makeWindow<frmStockList>(m_program);
    m_program.stockList->LoadMe(listType, *this);
}

// --- Alerts and trades. A stock list may put another chart into the window while these wait.

void frmWendle3::levelClicked(const Level& level)
{
    if (level.kind == Level::Kind::alert)
        m_tasks.start(confirmDeleteAlert(level.price));
    else
        m_tasks.start(propose(atLevel(*m_chart, level, m_suite.config.Files123Date)));
}

Task<void> frmWendle3::propose(Proposal proposal)
{
    co_await AddAlert(std::move(proposal));
}

Task<bool> frmWendle3::AddAlert(Proposal proposal)
{
    const std::shared_ptr<Chart> chart = m_chart;
    frmAlert dialog(m_suite, chart->record().Price);
    dialog.loadNew(chart->name(), proposal.price, proposal.text, proposal.expiryIndex);
    dialog.store = [&] { sendAlert(m_suite, chart->name(), dialog.price(), dialog.message(), dialog.expiry()); };
    co_await dialog.showDialog(this);
    if (!dialog.OKClicked)
        co_return false;

    ShowMessage("Waiting for Brackmoor to add the alert...");
    const bool added =
        co_await isAlertTaken(m_suite, [&] { return isAlertStored(m_suite, chart->name(), dialog.price()); });
    if (added) {
        chart->Resize();
        m_tasks.start(showBriefly("Alert Added Successfully !!!"));
    } else {
        showNotice();
        // Not in the status bar, where the next move of the mouse would wipe it out.
        co_await m_suite.tell("Brackmoor has not confirmed the alert for " + chart->name() + " at " +
                              text::fromNumber(dialog.price()) + ". Please look for it in the Alerts Manager.");
    }
    co_return added;
}

Task<void> frmWendle3::confirmDeleteAlert(double price)
{
    const std::shared_ptr<Chart> chart = m_chart;
    if (!co_await m_suite.confirm("Are you sure you want to delete Alert - " + text::fromNumber(price)))
        co_return;
    deleteAlert(m_suite, chart->name(), price);
    chart->hideAlert(price);
}

Task<void> frmWendle3::confirmDeleteAllAlerts()
{
    const std::shared_ptr<Chart> chart = m_chart;
    if (!chart)
        co_return;
    if (!co_await m_suite.confirm("Are you sure you want to delete all " + chart->name() + " Alerts?"))
        co_return;
    deleteAllAlerts(m_suite, chart->name());
    co_await events::until(
        m_suite.clock, [&] { return alertLevels(m_suite, chart->name()).empty(); }, 200ms, 30s);
    chart->Resize();
}

Task<void> frmWendle3::TradeBookTran(std::string trade)
{
    if (const Bar* bar = BarChart1->hoveredBar())
        m_program.sibling.calls.tradeBookTransaction(name(), trade == "BUY" ? bar->high : bar->low, trade, "");
    co_return;
}

}
