#include "main/alerts/AlertPass.h"

#include <cmath>
#include <utility>

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "shared/alerts/Alerts.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/ColorSettings.h"
#include "shared/stock/RunningBar.h"
#include "shared/stock/Scripts.h"
#include "shared/stock/language/Formulas.h"
#include "shared/windows/alerts/FormulaFault.h"

namespace {

// From one firing to the next, in minutes.
constexpr int restOfPrices = 11;
constexpr int restOfCodes = 10;

/// Whether an alert that fired in the minute `fired` still rests. A firing that lies further ahead is of an earlier run
/// of the sample market.
bool rests(double fired, std::int64_t minute, int rest)
{
    return std::abs(double(minute) - fired) < rest;
}

Alert colored(Alert alert, const Script& stock, const GridColors& colors)
{
    alert.TextColor = text::fromNumber(stock.Price > stock.xPrice ? colors.GreenColor : colors.RedColor);
    return alert;
}

}

AlertPass::AlertPass(Suite& suite, const Scripts& scripts, Alerts& alerts, Show show)
    : m_suite(suite), m_scripts(scripts), m_alerts(alerts), m_show(std::move(show)), m_memory(suite)
{
}

AlertPass::Fired AlertPass::DisplayAlerts(bool onlyFutures)
{
    Fired fired;
    takeFirstTraded();
    if (m_suite.config.AlertON()) {
        const Configuration& config = m_suite.config;
        const std::int64_t minute = config.Simulating ? config.ServerTime : text::minutes(m_suite.marketTime.now());
        const GridColors colors = ReadColorSettings(m_suite, "frmGoogle").colors;
        const std::vector<Stocks> matching = findMatches(onlyFutures);
        for (int position = 1; position <= m_alerts.Count(); ++position) {
            Alert& alert = m_alerts.Item(position);
            if (alert.Status == 1 && (alert.aType == Alert::price || alert.aType == Alert::smart))
                fired.price |= tryPrice(alert, colors, minute);
            else
                fired.code |= tryCode(alert, matching[std::size_t(position)], colors, minute);
        }
    }
    if (!m_suite.config.Simulating)
        m_memory.update(m_alerts, m_scripts, m_firstTraded);
    if ((fired.price && !m_suite.config.Simulating) || m_unsaved)
        save();
    startNotifier();
    return fired;
}

void AlertPass::beginAnew()
{
    m_untraded.clear();
    for (const Script& stock : m_scripts)
        m_untraded.push_back(&stock);
}

void AlertPass::takeFirstTraded()
{
    m_firstTraded.clear();
    if (m_suite.config.Simulating)
        return; // A replay's records are a past day's.
    std::erase_if(m_untraded,
                  [this](const Script* stock) { return hasTraded(*stock) && m_firstTraded.insert(stock).second; });
}

bool AlertPass::isDue(const Alert& alert, const Script& stock) const
{
    return m_firstTraded.contains(&stock) ? m_memory.isCrossed(alert, stock) : alert.isMet(stock.xPrice, stock.Price);
}

/// By the alerts' positions, the stocks that each live code alert holds for. All formulas are tried on one stock before
/// the next is taken up: fetching a record from memory costs more than a formula does.
std::vector<AlertPass::Stocks> AlertPass::findMatches(bool onlyFutures)
{
    std::vector<Stocks> matching(std::size_t(m_alerts.Count()) + 1);
    std::vector<std::pair<std::shared_ptr<const expression::Expression>, Stocks*>> formulas;
    std::string broken;
    for (int position = 1; position <= m_alerts.Count(); ++position) {
        const Alert& alert = m_alerts.Item(position);
        if (alert.aType != Alert::code || alert.Status != 1)
            continue;
        try {
            tryFormula(m_scripts, alert.frSQL, Wanted::condition);
            formulas.emplace_back(m_scripts.market().formulas->compile(alert.frSQL), &matching[std::size_t(position)]);
        } catch (const Error& error) {
            if (m_broken.insert(alert.iD + alert.frSQL).second)
                broken += "\n\n" + alert.Text1 + ": " + error.description();
        }
    }
    if (!broken.empty())
        // Told, not reported as a fault: faults go to the server, and the user's alerts must not.
        m_tasks.start(m_suite.tell("Code alerts that can't work, and will not fire:" + broken));
    const bool onlyFavorites = m_suite.config.Favorite() == 1;
    for (const Script& stock : m_scripts) {
        if ((onlyFutures && !stock.inFuture) || (onlyFavorites && !stock.inFavorite))
            continue;
        for (const auto& [formula, stocks] : formulas) {
            if (language::isMetBy(stock, *formula))
                stocks->push_back(&stock);
        }
    }
    return matching;
}

bool AlertPass::tryPrice(Alert& alert, const GridColors& colors, std::int64_t minute)
{
    const Script* stock = m_scripts.find(alert.aName);
    if (!stock || !isDue(alert, *stock))
        return false;
    const bool replayed = m_suite.config.Simulating;
    const std::string replayKey = stock->iName + alert.iD + "|" + text::fromNumber(alert.Price);
    if (rests(replayed ? double(m_alerts.GetFireTime(replayKey)) : alert.Fired, minute, restOfPrices))
        return false;

    if (text::trim(alert.Text1).empty())
        alert.Text1 = alert.aName + ": Price Crossed " + text::fromNumber(alert.Price) + " In " +
                      (alert.CROSS == Alert::north ? "North..." : "South...");
    if (replayed)
        m_alerts.SetFireTime(replayKey, minute); // The alert's ten firings are for the real market.
    else
        alert.Fire(m_suite.marketTime.now());

    Alert shown = colored(alert, *stock, colors);
    if (!text::trim(alert.Text2).empty()) // In its place, the notifications show the stock's signals.
        shown.Text1 += ": " + std::exchange(shown.Text2, {});
    if (alert.Status != 1)
        shown.Text1 += " (for the last time: the alert is OFF now)";
    shown.Caption = (alert.aType == Alert::smart ? "S.ALERT - " : "ALERT - ") + stock->iName + " - " +
                    text::fromNumber(stock->Price);
    m_show(*stock, shown);
    return true;
}

bool AlertPass::tryCode(const Alert& alert, const Stocks& matching, const GridColors& colors, std::int64_t minute)
{
    bool fired = false;
    for (const Script* stock : matching) {
        const std::string key = stock->iName + alert.iD;
        if (rests(double(m_alerts.GetFireTime(key)), minute, restOfCodes))
            continue;
        m_alerts.SetFireTime(key, minute);
        m_show(*stock, colored(alert, *stock, colors));
        fired = true;
    }
    return fired;
}

void AlertPass::save()
{
    try {
        m_alerts.Write2File();
        m_unsaved = false;
    } catch (const Error&) {
        // The firings still count, and every pass tries again.
        if (!std::exchange(m_unsaved, true))
            events::reportFault(std::current_exception());
    }
}

void AlertPass::startNotifier()
{
    try {
        if (files::exists(m_suite.config.fireDir() + "Call.txt"))
            programs::start(m_suite.config.CallExe(), "", programs::WindowStyle::hidden);
    } catch (const Error& error) {
        if (m_logged.insert(error.description()).second) // The same error comes back at every refresh.
            m_suite.common.WriteLog(error.description());
    }
}
