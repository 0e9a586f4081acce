#include "main/alerts/AlertDesk.h"

#include <QTimer>

#include "main/Program.h"
#include "main/alerts/frmAlertsManager.h"
#include "main/hooks/Hooks.h"
#include "main/notifications/Notifications.h"
#include "shared/alerts/Alerts.h"
#include "shared/launch/StockActions.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/alerts/frmAlert.h"
#include "shared/windows/alerts/frmSQL.h"

namespace {

using Manager = desktop::WindowRef<frmAlertsManager>;

constexpr int usualDays = 10; // until a new alert expires

void open(Manager& manager, Program& program, frmAlertsManager::Mode mode)
{
    if (!manager)
        manager = desktop::makeWindow<frmAlertsManager>(program, mode);
    manager->toFront();
}

}

AlertDesk::AlertDesk(Program& program)
    : m_program(program),
      m_pass(program.suite, program.scripts, program.alerts,
             [&program](const Script& stock, const Alert& alert) { program.notifications.Add(stock, alert, false); })
{
    Alerts& alerts = program.alerts;
    alerts.onSaved = [this] { eachManager(&frmAlertsManager::RefreshAllAlerts); };
    program.actions.set("AAN",
                        [this](std::string name) { return offer(name, m_program.scripts.Item(name).Price, ""); });

    Hooks& hooks = program.hooks;
    hooks.menus.add(menu());
    hooks.refresh.alerts = [this] { m_fired = m_pass.DisplayAlerts(onlyFutures()); };
    hooks.refresh.sounds = [this] { sound(); };
    hooks.words["ALERT"] = [this](const CommandFields& fields) {
        return offer(fields.text(1), fields.value(2), fields.text(3));
    };
    hooks.words["LOADSMARTALERTS"] = [this, &alerts] {
        alerts.replaceSmartAlerts();
        AlertManager();
    };
    // With these three the chart programs keep their alert lines.
    hooks.words["ADDALERT"] = [&alerts](const CommandFields& fields) {
        alerts.AddAlert(fields.text(1), fields.value(2), fields.text(3), fields.day(4));
    };
    hooks.words["DELETEALERT"] = [&alerts](const CommandFields& fields) {
        // The price 0 stands for all of the stock's alerts, so a text that isn't a number must not count as 0.
        alerts.DeleteAlert(fields.text(1), fields.value(2) != 0 ? fields.value(2) : fields.number(2));
    };
    hooks.words["DELETEALLALERT"] = [&alerts](const CommandFields& fields) { alerts.DeleteAllAlert(fields.text(1)); };
    hooks.opened.add([this] { return loadAlerts(); });
    hooks.opened.add([this] { m_pass.beginAnew(); });
    hooks.newFiles.add([this] { m_pass.beginAnew(); });
    hooks.closing.add([this](Ending ending) {
        if (ending == Ending::program)
            eachManager(&frmAlertsManager::unload);
    });
}

AlertDesk::~AlertDesk()
{
    m_program.alerts.onSaved = {};
}

desktop::MenuLines AlertDesk::menu()
{
    auto isOn = [this] { return m_program.suite.config.AlertON() != 0; };
    return {
        {0, "mnuAlerts", "&Alerts"},
        {1, "mnuAddAlert", "Add New...", "Ctrl+A", [this] { return offerForSelected(); }},
        {1, "mnuAlertsManager", "Alerts Manager", [this] { AlertManager(); }},
        {1, "", "-"},
        {1, "mnuAddSQLAlert", "Add - Code Alert", [this] { return AddNewJex(m_program.watch().asWindow()); }},
        {1, "mnuAlertsManagerSQL", "Alerts Manager - Code", [this] { AlertManagerJex(); }},
        {1, "", "-"},
        {1, "mnuAlertFlag", "ON", [this] { switchAlerts(); }, {.checked = isOn}},
        {1, "mnuAlertsSpace3", "-"},
        placeFor("mnuLoadSmartAlerts"),
    };
}

Task<void> AlertDesk::loadAlerts()
{
    std::string failure;
    try {
        m_program.alerts.LoadAlerts(true);
        eachManager(&frmAlertsManager::RefreshAllAlerts);
        co_return;
    } catch (const Error& error) {
        failure = error.description();
    }
    co_await events::nextTurn(); // The box belongs above the main window, which shows first.
    co_await m_program.suite.tell("Your alerts could not be loaded. Their file stays as it is, and no alert can be "
                                  "changed until it can be read.\n\n" +
                                  failure);
}

void AlertDesk::eachManager(void (frmAlertsManager::*step)())
{
    for (const Manager& manager : {m_prices, m_codes}) {
        if (manager)
            (*manager.*step)();
    }
}

void AlertDesk::switchAlerts()
{
    Suite& suite = m_program.suite;
    const bool on = !suite.config.AlertON();
    suite.config.AlertON(on);
    suite.common.PostServerLog(on ? "Alerts - ON" : "Alerts - OFF", 4);
}

// --- Making and changing

Task<bool> AlertDesk::AddNew(std::string StrName, double iPrice, std::string StrMessage, int ExpiryIndex,
                             desktop::Window* owner)
{
    const Script& stock = m_program.scripts.Item(StrName);
    frmAlert dialog(m_program.suite, stock.Price);
    dialog.loadNew(stock.iName, iPrice, StrMessage, ExpiryIndex);
    dialog.store = [&] { m_program.alerts.AddAlert(stock.iName, dialog.price(), dialog.message(), dialog.expiry()); };
    QTimer::singleShot(0, &dialog, [&dialog] { dialog.toFront(); }); // Another program may have asked for the alert.
    co_await dialog.showDialog(owner);
    if (!dialog.OKClicked)
        m_program.suite.common.WriteIniValue("cAlert", "-1", "Settings");
    co_return dialog.OKClicked;
}

Task<void> AlertDesk::offer(std::string name, double price, std::string message)
{
    co_await AddNew(std::move(name), price, std::move(message), usualDays);
}

Task<void> AlertDesk::offerForSelected()
{
    if (const Script* stock = m_program.watch().selected())
        co_await offer(stock->iName, text::round2(stock->Price), ""); // as its row shows it
}

Task<void> AlertDesk::EditAlert(std::string iD, desktop::Window* owner)
{
    const Alert alert = m_program.alerts.Item(iD);
    const Script* stock = m_program.scripts.find(alert.aName);
    frmAlert dialog(m_program.suite, stock ? stock->Price : alert.Price);
    dialog.loadExisting(alert);
    dialog.store = [&] { m_program.alerts.changePriceAlert(iD, dialog.price(), dialog.message(), dialog.expiry()); };
    co_await dialog.showDialog(owner);
}

Task<void> AlertDesk::AddNewJex(desktop::Window* owner)
{
    frmSQL dialog(m_program.suite, m_program.scripts);
    dialog.LoadForSQLAlert();
    dialog.store = [&] { m_program.alerts.addCodeAlert(dialog.name(), dialog.formula()); };
    co_await dialog.showDialog(owner);
}

Task<void> AlertDesk::EditAlertJex(std::string iD, desktop::Window* owner)
{
    const Alert alert = m_program.alerts.Item(iD);
    frmSQL dialog(m_program.suite, m_program.scripts);
    dialog.LoadForSQLAlert();
    dialog.name(alert.Text1);
    dialog.formula(alert.SQL);
    dialog.store = [&] { m_program.alerts.changeCodeAlert(iD, dialog.name(), dialog.formula()); };
    co_await dialog.showDialog(owner);
}

void AlertDesk::AlertManager()
{
    open(m_prices, m_program, frmAlertsManager::Mode::prices);
}

void AlertDesk::AlertManagerJex()
{
    open(m_codes, m_program, frmAlertsManager::Mode::codes);
}

// --- At each refresh

void AlertDesk::sound()
{
    const AlertPass::Fired fired = std::exchange(m_fired, {});
    const bool noted = std::exchange(m_program.notifications.NotifyShown, false);
    if (fired.price)
        m_program.suite.common.PlaySound("alert.wav");
    else if (fired.code || noted)
        m_program.suite.common.PlaySound("notify.wav");
}
