#include "main/tradebook/frmTradeBook.h"

#include "main/Program.h"
#include "main/alerts/AlertDesk.h"
#include "main/formulas/FormulaTools.h"
#include "main/tradebook/TradeBook.h"
#include "main/tradebook/Valuation.h"
#include "main/tradebook/frmTrade.h"
#include "platform/desktop/Controls.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "shared/launch/StockActions.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"
#include "shared/stock/PriceTime.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/filters/FilterHost.h"
#include "shared/windows/list/ColumnWidths.h"

using namespace std::chrono_literals;
using desktop::ListRow;
using Field = TradeBookLine::Field;

namespace {

enum Panel { messagePanel = 1, makerPanel, damagePanel };

constexpr auto autoRefreshInterval = 10s;
constexpr auto leastBetweenRefreshes = 5s;
constexpr int alertDays = 10;

bool meets(const Script* stock, const std::string& formula)
{
    try {
        return stock && !formula.empty() && stock->ExecuteSQL(formula);
    } catch (const Error&) {
        return false;
    }
}

}

frmTradeBook::frmTradeBook(Program& program, TradeBook& book)
    : m_program(program), m_suite(program.suite), m_book(book), m_sheet(m_suite, program.scripts),
      m_tools(m_suite, *this, *lv, "frmTradeBook", HeaderRule::toggle), Timer1(m_suite.clock, [this] { refresh(); })
{
    Timer1.setInterval(autoRefreshInterval);
}

void frmTradeBook::onLoad()
{
    m_tools.fillWindow();
    lv->setMultiSelect(true);
    lv->onDoubleClick = [this](ListRow&, int) { m_tasks.start(telling(edit())); };

    const std::string aboutTip = "Click to view About Box";
    auto showAbout = [this] { return about(); };
    statusBar().addPanels(m_tasks, {{.stretches = true, .toolTip = aboutTip, .click = showAbout},
                                    {.text = m_suite.config.PannelText, .toolTip = aboutTip, .click = showAbout},
                                    {.visible = false}});
    desktop::closeOnEscape(*this);

    loadMenus();
    Width(20000);
    Height(6000);
    centerOnScreen();
    LoadColumns();
    m_suite.config.tradebookLoaded = true;
}

void frmTradeBook::onUnload()
{
    Timer1.stop();
    m_refresh.stop();
    m_suite.config.tradebookLoaded = false;
    if (showsOpen() && m_sheet.isLoaded())
        events::guarded([this] { m_sheet.SaveFile(); }); // for the last prices
    m_tools.saveLayout();
}

void frmTradeBook::onKeyDown(desktop::Key& key)
{
    if (key.is(desktop::keys::space)) {
        key.handled = true;
        refresh();
    }
}

void frmTradeBook::LoadColumns()
{
    m_tools.addColumns({{"Name", 1600},
                        {"Trade", 600},
                        {"Quantity", 800},
                        {"Trade Price", 1200},
                        {"Price", 1000},
                        {"Gain", 1000},
                        {"Gain%", 700},
                        {"Target Gain", 1200},
                        {"Target Price", 1100},
                        {"Target Stop", 1300},
                        {"Stop Price", 1000},
                        {"Messages", 2300, desktop::Align::left},
                        {"Brokerage"},
                        {"Future Premium"},
                        {"Technical Reason", 5000},
                        {"Date", 1100},
                        {"Days", 1100},
                        {"Today%", 700},
                        {"Notifications", 5000}});
    const std::string_view price = "000000.00", percentage = "-000.00%";
    widenColumns(*lv, {"", "", "", price, "Closed Price", "-0000000.00", percentage, "", price, "", price,
                       tradeState::targetHit, "", "", "", "0000-00-00", "", percentage});
    for (const Field hidden : {Field::Brokerage, Field::FuturePremium})
        lv->setColumnWidth(hidden, 0);
    m_tools.loadLayout();
    showTrades(Trades::open);
}

void frmTradeBook::loadMenus()
{
    StockActions actions = m_program.actions;
    actions.set("AAN", [this](std::string) { return telling(addAlert()); });
    for (const char* side : {"BUY", "SELL"})
        actions.set(side, [this, side](std::string) { return telling(trade(side)); });

    const desktop::MenuState forOpen{.enabled = [this] { return showsOpen(); }};
    const desktop::MenuLine separator{1, "", "-"};
    const desktop::MenuLines lines{
        {0, "mnuFile", "&File"},
        {1, "mnuSaveTradeBook", "&Save tradebook", "Ctrl+S", [this] { return telling(save()); }, forOpen},
        {1, "mnuExport2Excel", "Export to Excel", [this] { return m_tools.exportToExcel("tradebook"); }},
        separator,
        {1, "mnuRefresh", "&Refresh", "F5", [this] { refresh(); }, forOpen},
        {1, "mnuAutoRefresh", "Start Auto Refresh", [this] { setAutoRefresh(true); }, forOpen},
        {1, "mnuStopAutoRefresh", "Stop Auto Refresh", [this] { setAutoRefresh(false); }, forOpen},
        separator,
        {1, "mnuResetColumns", "Reset - Columns", [this] { m_tools.loadLayout(Columns::reset); }},
        separator,
        {1, "mnuAddAlert", "Alerts - Add New", "Ctrl+A", [this] { return telling(addAlert()); }},
        {1, "mnuSQLFilters", "Code Filters", "F9", [this] { openFilterEditor(); }},
        separator,
        {1, "mnuFontAndColors", "Font && Colors",
         [this] { return m_tools.editColors([this] { showTrades(Trades::open); }); }},
        separator,
        {1, "mnuExit", "Exit", [this] { unload(); }},
        {0, "mnuTrade", "&Trade"},
        {1, "mnuNew", "&New", "Ctrl+N", [this] { return telling(AddNew()); }, forOpen},
        {1, "mnuEdit", "&Edit", [this] { return telling(edit()); }, forOpen},
        {1, "mnuDelete", "&Delete", "Shift+Del", [this] { return telling(deleteSelected()); }},
        separator,
        {1, "mnuCalculateGain", "Calculate Gain", [this] { return m_suite.tell(CalculateGain(m_sheet.trades())); }},
    };
    menus().add(m_tasks, lines);
    menus().add(m_tasks, m_tools.barMenu(actions, {.depth = 1}));
    menus().add(m_tasks, m_tools.excelMenu(actions, {.depth = 1}));
    menus().add(m_tasks, {
                             {0, "mnuBook", "Book"},
                             {1, "mnuMyOpenTrades", "Open Trades...", [this] { showTrades(Trades::open); }},
                             {1, "mnuMyClosedTrades", "Closed Trades...", [this] { showTrades(Trades::closed); }},
                         });
    menus().add(m_tasks, m_tools.rightClickMenu(actions));
}

// --- Rows

void frmTradeBook::showTrades(Trades which)
{
    Timer1.stop();
    m_refresh.stop();
    std::string damage;
    try {
        m_sheet.LoadFile(which);
        if (m_sheet.unreadable() > 0)
            damage = "Unreadable lines, kept in the file: " + text::fromNumber(m_sheet.unreadable());
    } catch (const Error& error) {
        damage = "Your trades could not be loaded. Their file stays as it is. " + error.description();
    }
    statusBar().setText(damagePanel, damage);
    statusBar().setPanelVisible(damagePanel, !damage.empty());
    setCaption(showsOpen() ? "Brackmoor tradebook - Open Positions" : "Brackmoor tradebook - Closed Position");
    lv->setCaption(Field::Price, showsOpen() ? "Price" : "Closed Price");
    FillList();
    ShowMessage("ready...");
    refresh();
    Timer1.setEnabled(showsOpen());
}

void frmTradeBook::RefreshTradeBook()
{
    const bool running = Timer1.enabled();
    showTrades(m_sheet.which());
    Timer1.setEnabled(running);
}

void frmTradeBook::FillList(const std::string& currentKey)
{
    const std::vector<std::string> keys = m_sheet.keys();
    {
        desktop::ListView::Filling filling(*lv);
        lv->clear();
        for (std::size_t i = 0; i < keys.size(); ++i)
            fillRow(lv->add(keys[i], ""), m_sheet.trades()[i]);
        ApplyFilter();
    }
    if (ListRow* row = lv->find(currentKey)) {
        lv->setCurrent(*row);
        lv->scrollIntoView(*row);
    }
}

void frmTradeBook::fillRow(ListRow& row, const TradeBookLine& trade) const
{
    for (int field = 0; field < Field::fieldCount; ++field)
        row.setText(field, trade.shown(Field(field)));
    row.setToolTip(Field::TechnicalReason, trade[Field::TechnicalReason]);

    const GridColors& colors = m_tools.colors();
    row.setColor(Field::Trade, trade[Field::Trade] == "SELL" ? colors.RedColor : colors.GreenColor);
    for (const Field field : {Field::Gain, Field::GainPerc, Field::TodayPerc})
        row.setColor(field, m_tools.signColor(text::leadingNumber(trade[field])));
    const std::string& state = trade[Field::Messages];
    row.setColor(Field::Messages, state == tradeState::stopHit     ? colors.RedColor
                                  : state == tradeState::targetHit ? colors.GreenColor
                                                                   : colors.TextColor);
}

void frmTradeBook::ApplyFilter()
{
    const GridColors& colors = m_tools.colors();
    for (ListRow& row : lv->rows())
        row.setRowColor(meets(m_program.scripts.find(row.text()), m_formula) ? colors.BlueColor : colors.TextColor);
}

// --- Prices

void frmTradeBook::refresh()
{
    if (showsOpen() && m_refresh.idle())
        m_refresh.start(refreshWhenDue());
}

Task<void> frmTradeBook::refreshWhenDue()
{
    events::Clock& clock = m_suite.clock;
    while (!m_suite.config.AdminUser && LastRefreshTime) {
        const events::milliseconds left = *LastRefreshTime + leastBetweenRefreshes - clock.elapsed();
        if (left <= 0s)
            break;
        const auto seconds = std::chrono::ceil<std::chrono::seconds>(left);
        ShowMessage("refreshing in next " + std::to_string(seconds.count()) + " seconds...");
        co_await events::pause(clock, left - seconds + 1s);
    }
    // The rows keep their places: none moves away under the user's mouse.
    m_sheet.RefreshSheet();
    const std::vector<std::string> keys = m_sheet.keys();
    for (std::size_t i = 0; i < keys.size(); ++i)
        fillRow(*lv->find(keys[i]), m_sheet.trades()[i]);
    ApplyFilter();
    ShowMessage(PriceTime(m_suite, m_program.scripts).notice("Refreshed at"));
    LastRefreshTime = clock.elapsed();
}

void frmTradeBook::setAutoRefresh(bool on)
{
    Timer1.setEnabled(on);
    ShowMessage(on ? "AutoRefresh Started..." : "Refresh Stopped...");
}

// --- Commands

Task<void> frmTradeBook::telling(Task<void> command)
{
    return tellingErrors(m_suite, "", std::move(command));
}

Task<void> frmTradeBook::save()
{
    m_sheet.SaveFile();
    ShowMessage("saved successfully...");
    co_return;
}

Task<void> frmTradeBook::AddNew()
{
    frmTrade dialog(m_suite);
    co_await dialog.showDialog(this);
    if (dialog.OpenConfirmed) {
        FillList(m_sheet.add(dialog.entered()));
        postTrade(m_suite, dialog.entered(), 3);
        ShowMessage("saved successfully...");
    } else if (dialog.CloseConfirmed) {
        appendTrade(m_suite, Trades::closed, dialog.entered());
        ShowMessage("saved successfully...");
    }
}

Task<void> frmTradeBook::edit()
{
    if (!showsOpen() || !lv->current())
        co_return;
    const std::string key = lv->current()->key();
    const TradeBookLine before = m_sheet.trade(key);
    frmTrade dialog(m_suite);
    dialog.propose(before);
    dialog.txtName->setReadOnly(true);
    co_await dialog.showDialog(this);
    if (!dialog.OpenConfirmed && !dialog.CloseConfirmed)
        co_return;

    TradeBookLine after = dialog.entered();
    after[Field::Date] = before[Field::Date];
    if (dialog.OpenConfirmed) {
        FillList(m_sheet.change(key, after));
    } else {
        m_sheet.close(key, after);
        FillList();
    }
    ShowMessage("saved successfully...");
}

Task<void> frmTradeBook::deleteSelected()
{
    std::vector<std::string> keys;
    for (const ListRow* row : lv->selectedRows())
        keys.push_back(row->key());
    if (keys.empty())
        co_return co_await m_suite.tell("No trade to delete");
    if (!co_await m_suite.confirm("Are you sure you want to delete selected trades?"))
        co_return;
    m_sheet.remove(keys);
    FillList();
    ShowMessage("deleted successfully...");
}

Task<void> frmTradeBook::addAlert()
{
    if (const ListRow* row = lv->current())
        co_await m_program.alertDesk.AddNew(row->text(), text::strictNumber(row->text(Field::TradePrice)),
                                            row->text(Field::Trade) + " - tradebook Alert", alertDays, this);
}

Task<void> frmTradeBook::trade(std::string side)
{
    const ListRow& row = *lv->current();
    co_await m_book.TradeBookTransaction(row.text(), text::strictNumber(row.text(Field::TradePrice)), side, "", this);
}

void frmTradeBook::openFilterEditor()
{
    m_program.formulaTools.openEditor({
        .AddFreeScript = [this](std::string code) { AddFreeScript(std::move(code)); },
        .ApplyFilter = [this] { ApplyFilter(); },
        .window = this,
        .RemoveAllFilters =
            [this] {
                m_formula.clear();
                ApplyFilter();
            },
    });
}

Task<void> frmTradeBook::about()
{
    const Configuration& config = m_suite.config;
    return m_suite.tell("Author - " + config.Author + "\nEmail - " + config.Email + "\nPhone - " + config.Phone +
                        "\n\nVersion# - " + std::string(Configuration::VersionNumber));
}
