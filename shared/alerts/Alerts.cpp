#include "shared/alerts/Alerts.h"

#include <algorithm>

#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

Alert& Alerts::Item(int position) const
{
    if (position < 1 || position > Count())
        throw Error(errors::outOfRange, "there is no alert " + text::fromNumber(position));
    return *m_alerts[std::size_t(position - 1)];
}

Alert* Alerts::find(std::string_view iD) const
{
    auto found = std::ranges::find(m_alerts, iD, [](auto& alert) -> std::string_view { return alert->iD; });
    return found == m_alerts.end() ? nullptr : found->get();
}

Alert& Alerts::Item(std::string_view iD) const
{
    if (auto* alert = find(iD))
        return *alert;
    throw Error(errors::invalidArgument, "there is no alert " + std::string(iD));
}

void Alerts::Remove(std::string_view iD)
{
    auto* alert = &Item(iD);
    std::erase_if(m_alerts, [&](auto& each) { return each.get() == alert; });
}

std::string Alerts::file() const
{
    return m_suite.config.foxDir() + "alerts.db";
}

bool Alerts::lapsed(const Alert& alert) const
{
    return alert.Expired + 4 <= text::days(m_suite.clock.now());
}

std::string Alerts::unusedId(std::string wanted) const
{
    std::string id = wanted;
    for (int i = 2; find(id); ++i)
        id = wanted + "-" + text::fromNumber(i);
    return id;
}

/// An error when the line is no alert.
std::unique_ptr<Alert> Alerts::read(std::string_view line) const
{
    auto alert = std::make_unique<Alert>();
    alert->Row(line);
    alert->frSQL = m_scripts.FormatScript(alert->SQL);
    return alert;
}

void Alerts::LoadAlerts(bool SmartAlerts)
{
    std::string content = files::exists(file()) ? files::read(file()) : std::string();
    m_alerts.clear();
    m_unreadLines.clear();
    for (std::string_view line : files::linesIn(content, files::EmptyLines::skip)) {
        try {
            auto alert = read(line);
            if (lapsed(*alert) || (!SmartAlerts && alert->aType == Alert::smart))
                continue;
            alert->iD = unusedId(alert->iD);
            m_alerts.push_back(std::move(alert));
        } catch (const Error&) {
            m_unreadLines.emplace_back(line);
        }
    }
}

void Alerts::LoadSmartAlerts()
{
    std::string content = files::readOrEmpty(m_suite.config.fireDir() + "SAlerts.txt");
    for (std::string_view line : files::linesIn(content, files::EmptyLines::skip)) {
        try {
            auto alert = read(m_suite.common.DecodeText(line));
            if (!lapsed(*alert) && !find(alert->iD))
                m_alerts.push_back(std::move(alert));
        } catch (const Error&) {
            // The scanner was stopped in the middle of it. The next scan writes them all anew.
        }
    }
}

void Alerts::Write2File()
{
    auto gone = [&](auto& alert) { return alert->Deleted || lapsed(*alert); };
    std::vector<std::string> lines;
    for (auto& alert : m_alerts) {
        if (!gone(alert))
            lines.push_back(alert->Row());
    }
    lines.insert(lines.end(), m_unreadLines.begin(), m_unreadLines.end());
    files::replaceLines(file(), lines);
    std::erase_if(m_alerts, gone);
}

void Alerts::AddAlert(std::string_view StrName, double iPrice, std::string_view StrMessage, std::int64_t ExpiryDate)
{
    const Script& stock = m_scripts.Item(StrName);
    if (!(iPrice > 0))
        throw Error(errors::invalidArgument, "an alert needs a price above 0");
    Moment now = m_suite.clock.now();

    auto alert = std::make_unique<Alert>();
    alert->iD = unusedId(text::format(now, "yyyymmddhhnnss"));
    alert->aName = StrName;
    alert->Price = iPrice;
    alert->Expired = ExpiryDate ? ExpiryDate : m_suite.config.Files123Date + 10;
    if (!ExpiryDate && lapsed(*alert))
        alert->Expired = text::days(now) + 10; // The files are old: without a connection, say.
    if (lapsed(*alert))
        throw Error(errors::invalidArgument, "the alert would have lapsed already");
    alert->Status = 1;
    alert->CROSS = stock.Price < iPrice ? Alert::north : Alert::south;
    alert->Text1 = (alert->CROSS == Alert::north ? "North Cross " : "South Cross ") +
                   text::format(iPrice, text::Pattern::decimals2) + " - Alert";
    alert->Text2 = StrMessage;
    alert->Created = text::days(now);
    m_alerts.push_back(std::move(alert));
    Write2File();
    m_suite.common.WriteIniValue("cAlert", "1", "Settings"); // The program that asked for the alert waits for it.
}

void Alerts::DeleteAlert(std::string_view aName, double aPrice)
{
    bool found = false;
    for (auto& alert : m_alerts) {
        if (alert->aName != aName || (aPrice != 0 && alert->Price != aPrice))
            continue;
        alert->Deleted = true;
        found = true;
    }
    if (found)
        Write2File();
}

std::int64_t Alerts::GetFireTime(const std::string& key) const
{
    auto found = m_fireTimes.find(key);
    return found == m_fireTimes.end() ? 0 : found->second;
}

void Alerts::SetFireTime(const std::string& key)
{
    m_fireTimes[key] = text::minutes(m_suite.clock.now());
}
