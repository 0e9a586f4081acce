#pragma once
// The stored alerts as a list: the price and smart alerts with their distance from the market, or the code alerts. A
// row's key is its alert's iD.

#include <set>

#include "platform/desktop/Window.h"
#include "platform/events/Clock.h"
#include "shared/windows/list/ListTools.h"

struct Alert;
class Program;

class frmAlertsManager : public desktop::Window
{
public:
    enum class Mode { prices = 0, codes = 2 }; // The number is part of its sections' names.
    frmAlertsManager(Program& program, Mode mode);

    /// Keeps the user's ticks: an alert may fire, and be saved, while they are made.
    void RefreshAllAlerts();

protected:
    void onLoad() override;
    void onUnload() override;

private:
    using Keys = std::set<std::string>;
    enum class Rows { ticked, tickedOrSelected, all };

    void loadPrices();
    void loadCodes();
    desktop::MenuLines fileMenu();
    void AddAlert(const Alert& alert);
    void AddAlertJex(const Alert& alert);
    void showPrice(desktop::ListRow& row);
    Keys keys(Rows rows) const;

    Task<void> edit();
    Task<void> deleteAlerts(Rows rows, std::string question);
    void SwitchAlerts(int status, Rows rows);
    void markTodaysFired();
    Task<void> trade(std::string name, std::string action);

    Program& m_program;
    const Mode m_mode;
    desktop::ListView* lv = new desktop::ListView(body());
    ListTools m_tools;
    events::Timer Timer1;
    events::Tasks m_tasks;
};
