#pragma once
// The user's alerts in the main program: the Alerts menu, the dialogs that make and change an alert, the two managers,
// and the firing at the end of each refresh with its sound.

#include <functional>
#include <string>

#include "main/alerts/AlertPass.h"
#include "platform/desktop/MenuLine.h"
#include "platform/desktop/Window.h"

class Program;
class frmAlertsManager;

class AlertDesk
{
public:
    explicit AlertDesk(Program& program);
    ~AlertDesk();
    AlertDesk(const AlertDesk&) = delete;

    /// Lets the user confirm a new price alert that expires in `ExpiryIndex` days. True when it was added. An unknown
    /// stock is an error before any dialog.
    Task<bool> AddNew(std::string StrName, double iPrice, std::string StrMessage, int ExpiryIndex,
                      desktop::Window* owner = nullptr);
    Task<void> EditAlert(std::string iD, desktop::Window* owner);
    Task<void> AddNewJex(desktop::Window* owner);
    Task<void> EditAlertJex(std::string iD, desktop::Window* owner);

    /// Each opens its window, or brings it to the front.
    void AlertManager();
    void AlertManagerJex();

    /// Whether the market watch lists only stocks with futures: then code alerts look at no others.
    std::function<bool()> onlyFutures = [] { return false; };

private:
    desktop::MenuLines menu();
    Task<void> offer(std::string name, double price, std::string message);
    Task<void> offerForSelected();
    Task<void> loadAlerts();
    void eachManager(void (frmAlertsManager::*step)());
    void switchAlerts();
    void sound();

    Program& m_program;
    AlertPass m_pass;
    AlertPass::Fired m_fired; // since the last sound
    desktop::WindowRef<frmAlertsManager> m_prices;
    desktop::WindowRef<frmAlertsManager> m_codes;
};
