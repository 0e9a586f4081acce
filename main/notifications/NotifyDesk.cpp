#include "main/notifications/NotifyDesk.h"

#include "main/Program.h"
#include "main/hooks/Hooks.h"
#include "main/notifications/Notifications.h"
#include "main/notifications/frmNotify.h"
#include "main/notifications/frmNotifySettings.h"
#include "shared/settings/Suite.h"

NotifyDesk::NotifyDesk(Program& program) : m_program(program), m_window(nullptr)
{
    Notifications& notifications = program.notifications;
    notifications.onAdded = [this] { window().showNewRows(); };
    notifications.onReplaced = [this] {
        if (m_window)
            m_window->listAnew();
    };

    Hooks& hooks = program.hooks;
    hooks.menus.add(menu());
    hooks.refresh.engine = [&](Script& record) { notifications.DisplayNotifications(record); };
    hooks.opened.add([&] { notifications.switches.LoadNotifications(); });
    hooks.opened.add([&] { notifications.followTheDay(); });
    hooks.newFiles.add([&] { notifications.followTheDay(); });
    hooks.closing.add([this] {
        if (m_window)
            m_window->saveAndUnload();
        m_program.notifications.save();
    });
}

NotifyDesk::~NotifyDesk()
{
    m_program.notifications.onAdded = m_program.notifications.onReplaced = [] {};
    delete m_window.get();
}

desktop::MenuLines NotifyDesk::menu()
{
    using T = NotifyTicks;
    NotifySwitches& switches = m_program.notifications.switches;
    auto line = [&](std::string_view name, std::string_view caption, bool T::*tick) {
        return desktop::MenuLine(1, name, caption, [&switches, tick] { switches.toggle(tick); },
                                 {.checked = [&switches, tick] { return switches.*tick; }});
    };
    const desktop::MenuLine separator{1, "", "-"};
    return {
        {0, "mnuNotification", "&Notifications"},
        {1, "mnuNotifySettings", "&Indicators - Settings", [this] { return chooseConditions(); }},
        line("mnuIndicatorsNotificationON", "Indicators Notification - ON", &T::IndicatorsNotificationON),
        placeFor("mnuFiltersNotificationON"),
        separator,
        line("mnuNotifyFutureStocks", "Notify - Only »  Future Stocks", &T::NotifyFutureStocks),
        line("mnuNotifyFavoriteStocks", "Notify - Only »  Favorite Stocks", &T::NotifyFavoriteStocks),
        line("mnuAlertFavoriteStocksNotification", "Alert - Favorite Stocks Notification", &T::AlertFavoriteStocks),
        separator,
        line("mnuNotifySpikes", "Notify && Alert » Spikes", &T::NotifySpikes),
        line("mnuNotifySpikesHighLowBroken", "Notify && Alert » Spikes Only If day's High Or Low Broken",
             &T::NotifySpikesHighLowBroken),
        line("mnuNotifyWhenHighLowBroken", "Notify && Alert » When day's High Or Low Broken",
             &T::NotifyWhenHighLowBroken),
        line("mnuNotifyWhenOpenBroken", "Notify && Alert » When day's Open Broken", &T::NotifyWhenOpenBroken),
        separator,
        {1, "mnuNotificationsOpen", "Window - Open", [this] { openWindow(); }},
    };
}

Task<void> NotifyDesk::chooseConditions()
{
    Suite& suite = m_program.suite;
    NotifySwitches& switches = m_program.notifications.switches;
    suite.common.PostServerLog("Notifications - Settings", 4);
    frmNotifySettings picker(switches);
    picker.onPeriod = [this](Period period) { m_program.watch().showPeriod(period); };
    co_await picker.showDialog(m_program.watch().asWindow());
    switches.SaveNotifications();

    if (!suite.config.NotifyLoaded || switches.IndicatorsNotificationON)
        co_return;
    // Not stored: this tick holds until the program ends.
    switches.IndicatorsNotificationON = co_await suite.common.ShowMsgBox(
        "Indicators - Notification ON is Uncheck. Notifictions Fire only when this option is Checked and Brackmoor in "
        "AutoRefresh Mode",
        Common::twoButtons, "Check Now", "Not Now");
}

void NotifyDesk::openWindow()
{
    m_program.notifications.load();
    window().toFront();
}

frmNotify& NotifyDesk::window()
{
    if (!m_window)
        m_window = desktop::makeWindow<frmNotify>(m_program.suite, m_program.notifications, m_program.actions);
    return *m_window;
}
