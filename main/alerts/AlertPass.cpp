#include "main/alerts/AlertPass.h"

#include <utility>

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "shared/alerts/Alerts.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"
#include "shared/stock/language/Formulas.h"

namespace {

constexpr int restingMinutes = 10;

/// The price came up or down to the alert's since the last refresh, or stayed on it.
bool meets(const Alert& alert, const Script& stock)
{
    if (stock.xPrice <= 0)
        return false;
    if (alert.CROSS == Alert::north)
        return stock.xPrice <= alert.Price && stock.Price >= alert.Price;
    return alert.CROSS == Alert::south && stock.xPrice >= alert.Price && stock.Price <= alert.Price;
}

bool matches(const expression::Expression& formula, const Script& stock)
{
    try {
        return formula.holds(stock);
    } catch (const Error&) {
        return false; // A division by the volume of a stock that hasn't traded, say.
    }
}

Alert colored(Alert alert, const Script& stock, const AlertPass::View& view)
{
    alert.TextColor = text::fromNumber(stock.Price > stock.xPrice ? view.GreenColor : view.RedColor);
    return alert;
}

}

AlertPass::AlertPass(Suite& suite, const Scripts& scripts, Alerts& alerts, Show show)
    : m_suite(suite), m_scripts(scripts), m_alerts(alerts), m_show(std::move(show))
{
}

AlertPass::Fired AlertPass::DisplayAlerts(const View& view)
{
    Fired fired;
    if (m_suite.config.AlertON()) {
        const std::int64_t minute = text::minutes(m_suite.clock.now());
        const std::vector<Stocks> matching = findMatches(view);
        for (int position = 1; position <= m_alerts.Count(); ++position) {
            Alert& alert = m_alerts.Item(position);
            if (alert.Status == 1 && (alert.aType == Alert::price || alert.aType == Alert::smart))
                fired.price |= tryPrice(alert, view, minute);
            else
                fired.code |= tryCode(alert, matching[std::size_t(position)], view, minute);
        }
    }
    if ((fired.price && !m_suite.config.Simulating) || m_unsaved)
        save();
    startNotifier();
    return fired;
}

/// By the alerts' positions, the stocks that each live code alert holds for. All formulas are tried on one stock before
/// the next is taken up: fetching a record from memory costs more than a formula does.
std::vector<AlertPass::Stocks> AlertPass::findMatches(const View& view)
{
    std::vector<Stocks> matching(std::size_t(m_alerts.Count()) + 1);
    std::vector<std::pair<std::shared_ptr<const expression::Expression>, Stocks*>> formulas;
    for (int position = 1; position <= m_alerts.Count(); ++position) {
        const Alert& alert = m_alerts.Item(position);
        if (alert.aType != Alert::code || alert.Status != 1)
            continue;
        try {
            formulas.emplace_back(m_scripts.market().formulas->compile(alert.frSQL), &matching[std::size_t(position)]);
        } catch (const Error& error) {
            logOnce("Alert " + alert.iD + ": " + error.description());
        }
    }
    for (const Script& stock : m_scripts) {
        if ((view.onlyFutures && !stock.inFuture) || (view.onlyFavorites && !stock.inFavorite))
            continue;
        for (const auto& [formula, stocks] : formulas) {
            if (matches(*formula, stock))
                stocks->push_back(&stock);
        }
    }
    return matching;
}

bool AlertPass::tryPrice(Alert& alert, const View& view, std::int64_t minute)
{
    const Script* stock = m_scripts.find(alert.aName);
    if (!stock || !meets(alert, *stock))
        return false;
    const bool replayed = m_suite.config.Simulating;
    const std::string key = fireKey(*stock, alert);
    if (double(minute) - (replayed ? double(m_alerts.GetFireTime(key)) : alert.Fired) <= restingMinutes)
        return false;

    if (text::trim(alert.Text1).empty()) {
        const bool north = stock->Price >= alert.Price && alert.Price >= stock->xPrice;
        alert.Text1 = alert.aName + ": Price Crossed " + text::fromNumber(alert.Price) + " In " +
                      (north ? "North..." : "South...");
    }
    Alert shown = colored(alert, *stock, view);
    shown.Caption = (alert.aType == Alert::smart ? "S.ALERT - " : "ALERT - ") + stock->iName + " - " +
                    text::fromNumber(stock->Price);
    m_show(*stock, shown);
    if (replayed)
        m_alerts.SetFireTime(key); // Its ten firings are for the real market.
    else
        alert.Fire(m_suite.clock.now());
    return true;
}

bool AlertPass::tryCode(const Alert& alert, const Stocks& matching, const View& view, std::int64_t minute)
{
    bool fired = false;
    for (const Script* stock : matching) {
        const std::string key = fireKey(*stock, alert);
        if (minute - m_alerts.GetFireTime(key) < restingMinutes)
            continue;
        m_alerts.SetFireTime(key);
        m_show(*stock, colored(alert, *stock, view));
        fired = true;
    }
    return fired;
}

/// A replay has rests of its own: one that ends at 09:14 must not silence an alert at the opening.
std::string AlertPass::fireKey(const Script& stock, const Alert& alert) const
{
    return stock.iName + alert.iD + (m_suite.config.Simulating ? "|replay" : "");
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
        logOnce(error.description());
    }
}

/// These faults come back at every refresh.
void AlertPass::logOnce(const std::string& fault)
{
    if (m_logged.insert(fault).second)
        m_suite.common.WriteLog(fault);
}
