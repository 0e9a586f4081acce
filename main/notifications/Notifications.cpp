#include "main/notifications/Notifications.h"

#include "platform/events/Faults.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "shared/alerts/Alert.h"
#include "shared/alerts/CallFile.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Script.h"

using namespace std::chrono_literals;

namespace {

/// How long the notifier shows a line.
int popupSeconds(const Alert& alert, bool simulating)
{
    if (alert.isAlarm())
        return simulating ? 10 : 60;
    return simulating ? 5 : 20;
}

}

Notifications::Notifications(Suite& suite)
    : switches(suite), m_suite(suite), m_notes(suite.config), m_saving(suite.clock, [this] { save(); })
{
}

void Notifications::DisplayNotifications(Script& record)
{
    const auto take = [this](const Script& stock, const Alert& note, bool bAlert) { Add(stock, note, bAlert); };
    if (switches.NotificationsOn())
        ::DisplayNotifications(record, switches, m_suite.config.ServerTime, take);
}

void Notifications::Add(const Script& os, const Alert& oa, bool bAlert)
{
    if (!m_notes.loaded() && !m_unreadable)
        load();

    Alert alert = oa; // a copy: the user's alert keeps its message
    alert.Caption = os.iName + " - " + text::format(os.Price, text::Pattern::decimals2) + " - " +
                    std::string(alert.GetAlertTypeText());
    if (!StopNotifications)
        addGroup(os, alert);
    const bool urgent = bAlert || alert.isAlarm() || (os.inFavorite && switches.AlertFavoriteStocks);
    if (urgent && !StopAlerts)
        callNotifier(os, alert);
}

void Notifications::addGroup(const Script& record, Alert& alert)
{
    // Rows are put on top, so the group's last row comes first.
    m_notes.putOnTop({});
    if (BlankRow)
        m_notes.putOnTop({});
    if (!HideAdditional) {
        alert.Text2 = record.GetNotifications();
        if (!alert.Text2.empty())
            m_notes.putOnTop({record.iName, alert.Text2});
    }
    m_notes.putOnTop(
        {record.iName, alert.Text1, alert.TextColor == "GreenColor" ? Colors.GreenColor : Colors.RedColor});
    m_notes.putOnTop({record.iName, alert.Caption + " - " + text::format(now(), "hh:mm:ss"), Colors.TextColor});

    if (alert.aType == Alert::note)
        alert.Text1 = record.iName + ": " + alert.Text1;
    NotifyShown = true;
    events::guarded(onAdded);
}

void Notifications::callNotifier(const Script& record, const Alert& alert)
{
    const std::string seconds = text::fromNumber(popupSeconds(alert, m_suite.config.Simulating));
    try {
        AppendCall(m_suite.config.fireDir() + "Call.txt", {record.iName, alert.Caption, alert.Text1, alert.TextColor,
                                                           alert.Text2, alert.TextColor, seconds, "0", "0"});
    } catch (const Error& error) {
        m_suite.common.WriteLog(error.description());
    }
}

/// A replay's clock stands at the beginning of the minute whose close it shows.
Moment Notifications::now() const
{
    const Configuration& config = m_suite.config;
    return config.Simulating ? Configuration::GetDate(config.ServerTime + 1) : m_suite.marketTime.now();
}

bool Notifications::load()
{
    if (m_notes.loaded())
        return true;
    HideAdditional = text::flag(m_suite.common.ReadIniValue("HideAdditionalNotifications", "Settings"));
    BlankRow = text::flag(m_suite.common.ReadIniValue("BlankRow", "frmNotify"));
    Colors = ReadColorSettings(m_suite, "frmNotify").colors;
    if (!m_saving.enabled())
        m_saving.start(5min);
    try {
        m_notes.load();
    } catch (const Error& error) {
        if (!std::exchange(m_unreadable, true))
            m_tasks.start(m_suite.tell("Error Loading Notificaions - " + error.description()));
        return false;
    }
    m_unreadable = false;
    events::guarded(onReplaced);
    return true;
}

void Notifications::save()
{
    if (m_unreadable && !load())
        return;
    try {
        m_notes.save();
    } catch (const Error& error) {
        m_suite.common.WriteLog(error.description());
    }
}

void Notifications::readBack()
{
    const bool inUse = m_notes.loaded() || m_unreadable;
    m_notes.unload();
    events::guarded(onReplaced);
    if (inUse)
        load();
}

void Notifications::followTheDay()
{
    if (m_notes.day() == m_suite.config.Files123Date)
        return;
    save();
    readBack();
}

void Notifications::clear()
{
    m_notes.clear();
    events::guarded(onReplaced);
}
