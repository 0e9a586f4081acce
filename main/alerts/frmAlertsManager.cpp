#include "main/alerts/frmAlertsManager.h"

#include "main/Program.h"
#include "main/alerts/AlertDesk.h"
#include "main/hooks/Hooks.h"
#include "platform/desktop/Controls.h"
#include "platform/desktop/Menu.h"
#include "shared/alerts/Alerts.h"
#include "shared/launch/StockActions.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/alerts/FormulaFault.h"
#include "shared/windows/list/ColumnWidths.h"

using namespace std::chrono_literals;
using desktop::ListRow;

namespace {

constexpr auto atLeft = desktop::Align::left;

}

frmAlertsManager::frmAlertsManager(Program& program, Mode mode)
    : m_program(program), m_mode(mode),
      m_tools(program.suite, *this, *lv, "frmAlertsManager" + std::to_string(int(mode)), HeaderRule::figuresDescending),
      Timer1(program.suite.clock, [this] {
          for (ListRow& row : lv->rows())
              showPrice(row);
      })
{
    setCaption(mode == Mode::prices ? "Alerts Manager" : "Code - Alert Manager");
}

void frmAlertsManager::onLoad()
{
    m_tools.fillWindow();
    m_tools.onColorsChanged = [this] { RefreshAllAlerts(); };
    lv->setCheckBoxes(true);
    lv->onDoubleClick = [this](ListRow&, int) { m_tasks.start(edit()); };
    menus().add(m_tasks, fileMenu());
    desktop::closeOnEscape(*this);

    if (m_mode == Mode::prices)
        loadPrices();
    else
        loadCodes();
    Height(6000);
    centerOnScreen();
    m_tools.loadLayout();
    RefreshAllAlerts();
}

void frmAlertsManager::onUnload()
{
    Timer1.stop();
    m_tools.saveLayout();
}

void frmAlertsManager::loadPrices()
{
    m_tools.addColumns({{"Name", 1400.811},
                        {"Alert Price", 860.189},
                        {"Message", 3180.284, atLeft},
                        {"Status", 1100, atLeft},
                        {"Expiry", 1000, atLeft},
                        {"Fired", 1500, atLeft},
                        {"Created", 1100, atLeft},
                        {"Current Price", 860.189},
                        {"Difference%", 860.189}});
    Width(widenColumns(
        *lv, {"[ ] ^NIFTYPHARMA", "000000.00", "", "Fired & Expired", "0000-00-00", "0000-00-00 00:00", "0000-00-00"}));
    // Figures are told by their column, not by their cells: a message may be a number, and "Fired" has a lone point.
    m_tools.holdsFigures = [this](int column) { return lv->column(column).align == desktop::Align::right; };

    StockActions actions = m_program.actions;
    for (const char* action : {"BUY", "SELL"})
        actions.set(action, [this, action](std::string name) { return trade(std::move(name), action); });
    menus().add(m_tasks, m_tools.rightClickMenu(actions));
    Timer1.start(20s);
}

void frmAlertsManager::loadCodes()
{
    m_tools.addColumns({{"Code", 5595.024}, {"Message", 4515.024, atLeft}, {"Status", 929.7639, atLeft}});
    Width(widenColumns(*lv, {"", "", "Can't work"}));
    lv->onRightClick = [this] {
        if (lv->current())
            menus().popup("mnuFile");
    };
}

desktop::MenuLines frmAlertsManager::fileMenu()
{
    const desktop::MenuState forCodes{.enabled = [this] { return m_mode == Mode::codes; }};
    const desktop::MenuState forPrices{.enabled = [this] { return m_mode == Mode::prices; }};
    auto deletes = [this](Rows rows, std::string which) {
        return [=, this] { return deleteAlerts(rows, "Are you sure you want to delete " + which + " Alerts?"); };
    };
    return {
        {0, "mnuFile", "&File"},
        {1, "mnuNew", "New", [this] { return m_program.alertDesk.AddNewJex(this); }, forCodes},
        {1, "mnuEdit", "Edit", [this] { return edit(); }},
        {1, "", "-"},
        {1, "mnuDelete", "Delete", deletes(Rows::ticked, "Checked")},
        {1, "mnuDeleteAll", "Delete - All", deletes(Rows::all, "All")},
        {1, "", "-"},
        {1, "mnuSwitchON", "Switch - ON", [this] { SwitchAlerts(1, Rows::tickedOrSelected); }, forCodes},
        {1, "mnuSwitchOFF", "Switch - OFF", [this] { SwitchAlerts(0, Rows::tickedOrSelected); }, forCodes},
        {1, "mnuSwitchOFFALL", "Switch - OFF - ALL", [this] { SwitchAlerts(0, Rows::all); }, forCodes},
        {1, "", "-"},
        {1, "mnuFontAndColors", "Font && Colors", [this] { return m_tools.editColors(); }},
        {1, "mnuTodaysFired", "Today's Fired", [this] { markTodaysFired(); }, forPrices},
        {1, "", "-"},
        {1, "mnuExit", "E&xit", [this] { unload(); }},
    };
}

// --- Rows

void frmAlertsManager::RefreshAllAlerts()
{
    const Keys ticked = keys(Rows::ticked);
    desktop::ListView::Filling filling(*lv);
    lv->clear();
    for (const auto& alert : m_program.alerts) {
        if (m_mode == Mode::prices && (alert->aType == Alert::price || alert->aType == Alert::smart))
            AddAlert(*alert);
        else if (m_mode == Mode::codes && alert->aType == Alert::code)
            AddAlertJex(*alert);
    }
    for (const std::string& key : ticked) {
        if (ListRow* row = lv->find(key))
            row->setChecked(true);
    }
}

void frmAlertsManager::AddAlert(const Alert& alert)
{
    ListRow& row = lv->add(alert.iD, alert.aName);
    auto set = [&](std::string_view column, std::string_view value) { row.setText(lv->column(column), value); };
    set("Alert Price", text::fixed(alert.Price, 2));
    set("Message", alert.Text2);
    set("Status", alert.StatusText(m_program.suite.marketTime.today()));
    set("Expiry", alert.GetExpiryDate());
    set("Fired", alert.Fired > 0 ? text::format(text::fromMinutes(text::whole(alert.Fired)), "YYYY-MM-DD hh:mm") : ".");
    set("Created", text::format(text::fromDays(alert.Created), "YYYY-MM-DD"));
    showPrice(row);
}

void frmAlertsManager::AddAlertJex(const Alert& alert)
{
    ListRow& row = lv->add(alert.iD, text::replace(alert.SQL, "\r\n", " && "));
    row.setToolTip(0, alert.SQL);
    row.setText(lv->column("Message"), alert.Text1);
    const int status = lv->column("Status");
    row.setText(status, alert.Status == 1 ? "ON" : "OFF");
    try {
        if (alert.Status == 1)
            tryFormula(m_program.scripts, alert.frSQL, Wanted::condition);
    } catch (const Error& error) {
        row.setText(status, "Can't work");
        row.setToolTip(status, error.description());
    }
}

/// A stock that has gone has neither a price nor a distance.
void frmAlertsManager::showPrice(ListRow& row)
{
    const Alert* alert = m_program.alerts.find(row.key());
    const Script* stock = alert ? m_program.scripts.find(alert->aName) : nullptr;
    const int difference = lv->column("Difference%");
    row.setText(lv->column("Current Price"), stock ? text::fixed(stock->Price, 2) : "");
    if (stock)
        m_tools.setChange(row, difference, stock->Perc(stock->Price, alert->Price), "%");
    else
        row.setText(difference, "");
}

frmAlertsManager::Keys frmAlertsManager::keys(Rows rows) const
{
    Keys keys;
    for (const ListRow& row : lv->rows()) {
        if (rows == Rows::all || row.checked() || (rows == Rows::tickedOrSelected && row.selected()))
            keys.insert(row.key());
    }
    return keys;
}

// --- Commands

Task<void> frmAlertsManager::edit()
{
    const ListRow* row = lv->current();
    if (row && m_mode == Mode::prices)
        co_await m_program.alertDesk.EditAlert(row->key(), this);
    else if (row)
        co_await m_program.alertDesk.EditAlertJex(row->key(), this);
}

Task<void> frmAlertsManager::deleteAlerts(Rows rows, std::string question)
{
    const Keys chosen = keys(rows); // chosen before the question: another program may add an alert meanwhile
    if (co_await m_program.suite.confirm(question))
        m_program.alerts.deleteAlerts([&](const Alert& alert) { return chosen.contains(alert.iD); });
}

void frmAlertsManager::SwitchAlerts(int status, Rows rows)
{
    const Keys chosen = keys(rows);
    m_program.alerts.setStatus([&](const Alert& alert) { return chosen.contains(alert.iD); }, status);
    for (ListRow& row : lv->rows())
        row.setChecked(false); // Else a later "Delete" would take them along.
}

void frmAlertsManager::markTodaysFired()
{
    for (ListRow& row : lv->rows()) {
        const Alert& alert = m_program.alerts.Item(row.key());
        const Script* stock = m_program.scripts.find(alert.aName);
        if (stock && stock->dLow <= alert.Price && alert.Price <= stock->dHigh)
            row.setColor(0, m_tools.colors().BlueColor);
    }
}

/// Enters a trade at the alert's price, in the way that other programs do.
Task<void> frmAlertsManager::trade(std::string name, std::string action)
{
    const double price = m_program.alerts.Item(lv->current()->key()).Price;
    const CommandFields command(Common::command({action, name, text::fixed(price, 2), ""}));
    co_await m_program.hooks.words.at(action).await(command);
}
