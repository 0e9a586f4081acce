#include "shared/alerts/Alerts.h"

#include <algorithm>
#include <utility>

#include "platform/events/Faults.h"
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
    return alert.Expired + 4 <= m_suite.marketTime.today();
}

std::string Alerts::unusedId(std::string wanted) const
{
    std::string id = wanted;
    for (int i = 2; find(id); ++i)
        id = wanted + "-" + text::fromNumber(i);
    return id;
}

/// Lets the alert wait for its price to be crossed in that direction.
void Alerts::crossIn(Alert& alert, int direction)
{
    alert.CROSS = direction;
    alert.Text1 = (direction == Alert::north ? "North Cross " : "South Cross ") +
                  text::format(alert.Price, text::Pattern::decimals2) + " - Alert";
}

/// An error when the line is no alert.
std::unique_ptr<Alert> Alerts::read(std::string_view line) const
{
    auto alert = std::make_unique<Alert>();
    alert->Row(line);
    alert->frSQL = m_scripts.FormatScript(alert->SQL);
    return alert;
}

Alert* Alerts::Add(std::string_view TextRow)
{
    try {
        auto alert = read(TextRow);
        if (lapsed(*alert) || find(alert->iD))
            return nullptr;
        return m_alerts.emplace_back(std::move(alert)).get();
    } catch (const Error&) {
        return nullptr;
    }
}

void Alerts::LoadAlerts(bool SmartAlerts)
{
    m_fileRead = false;
    const bool there = files::exists(file()) || files::folderExists(file());
    const std::string bytes = there ? files::readBytes(file()) : std::string();
    m_fileRead = true;
    m_alerts.clear();
    m_unreadLines.clear();
    for (std::string_view line : files::linesIn(bytes, files::EmptyLines::skip)) {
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
    const std::string path = m_suite.config.fireDir() + "SAlerts.txt";
    if (!files::exists(path))
        return;
    for (const std::string& line : files::lines(path, files::EmptyLines::skip)) {
        try {
            Add(m_suite.common.DecodeText(line));
        } catch (const Error&) {
            // A power cut may have left half of the file. The next scan writes it anew.
        }
    }
}

void Alerts::Write2File()
{
    if (!m_fileRead)
        throw Error(errors::fileNotFound, file() + " could not be read, so it is not written over");
    auto gone = [&](auto& alert) { return alert->Deleted || lapsed(*alert); };
    std::vector<std::string> lines;
    for (auto& alert : m_alerts) {
        if (gone(alert))
            continue;
        Alert stored = *alert;
        if (const auto real = m_realDirections.find(alert->iD); real != m_realDirections.end())
            crossIn(stored, real->second);
        lines.push_back(stored.Row());
    }
    lines.insert(lines.end(), m_unreadLines.begin(), m_unreadLines.end());
    files::saveLines(file(), lines);
    std::erase_if(m_alerts, gone);
    if (onSaved)
        events::guarded(onSaved); // A window that fails here doesn't undo the saving.
}

/// Saves the alerts if `step` says that it has changed any. After an error they are as they were.
void Alerts::change(const std::function<bool()>& step)
{
    if (!m_fileRead)
        LoadAlerts(true);
    std::vector<std::unique_ptr<Alert>> before;
    for (auto& alert : m_alerts)
        before.push_back(std::make_unique<Alert>(*alert));
    const auto directionsBefore = m_realDirections;
    try {
        if (step())
            Write2File();
    } catch (...) {
        m_alerts = std::move(before);
        m_realDirections = directionsBefore;
        throw;
    }
}

Alert& Alerts::addNew(Alert::Type type)
{
    const Moment now = m_suite.clock.now();
    auto alert = std::make_unique<Alert>();
    alert->iD = unusedId(text::format(now, "yyyymmddhhnnss"));
    alert->aType = type;
    alert->Status = 1;
    alert->Created = m_suite.marketTime.today();
    return *m_alerts.emplace_back(std::move(alert));
}

/// The alert waits for this price, from the side where its stock stands now. In a replay that is the replayed price's;
/// the direction from the real price goes into the file, and holds after the replay.
void Alerts::aim(Alert& alert, double price)
{
    if (!(price > 0))
        throw Error(errors::invalidArgument, "an alert needs a price above 0");
    if (lapsed(alert))
        throw Error(errors::invalidArgument, "the alert would have lapsed already");
    alert.Price = price;
    const auto directionFrom = [price](const Script& stock) {
        return stock.Price < price ? Alert::north : Alert::south;
    };
    const Script* stock = m_scripts.find(alert.aName);
    crossIn(alert, stock ? directionFrom(*stock) : alert.CROSS);
    m_realDirections.erase(alert.iD);
    if (!stock || !m_suite.config.Simulating)
        return;
    Scripts live(m_suite);
    live.LoadFiles({}, {}, stock->iName);
    if (const Script* real = live.find(stock->iName))
        m_realDirections[alert.iD] = directionFrom(*real);
}

void Alerts::endReplay()
{
    for (auto& alert : m_alerts) {
        if (const auto real = m_realDirections.find(alert->iD); real != m_realDirections.end())
            crossIn(*alert, real->second);
    }
    if (!std::exchange(m_realDirections, {}).empty() && onSaved)
        events::guarded(onSaved); // The file has them so already.
}

void Alerts::AddAlert(std::string_view StrName, double iPrice, std::string_view StrMessage, std::int64_t ExpiryDate)
{
    m_scripts.Item(StrName);
    change([&] {
        Alert& alert = addNew(Alert::price);
        alert.aName = StrName;
        alert.Expired = ExpiryDate ? ExpiryDate : m_suite.config.Files123Date + 10;
        if (!ExpiryDate && lapsed(alert))
            alert.Expired = alert.Created + 10; // The files are old: without a connection, say.
        alert.Text2 = text::decode(StrMessage); // A command line holds any bytes.
        aim(alert, iPrice);
        return true;
    });
    m_suite.common.WriteIniValue("cAlert", "1", "Settings"); // The program that asked for the alert waits for it.
}

void Alerts::changePriceAlert(std::string_view iD, double price, std::string_view message, std::int64_t expiry)
{
    change([&] {
        Alert& alert = Item(iD);
        alert.Expired = expiry;
        alert.Text2 = message;
        if (alert.Price != price)
            alert.Fired = 0;
        if (alert.Price != price || alert.Status != 1)
            alert.FireCounter = 0;
        alert.Status = 1;
        aim(alert, price);
        return true;
    });
}

void Alerts::addCodeAlert(std::string_view message, std::string_view formula)
{
    change([&] {
        Alert& alert = addNew(Alert::code);
        alert.SQL = formula;
        alert.frSQL = m_scripts.FormatScript(formula);
        alert.Text1 = message;
        alert.Expired = text::days(text::moment(2060, 1, 1));
        return true;
    });
}

void Alerts::changeCodeAlert(std::string_view iD, std::string_view message, std::string_view formula)
{
    change([&] {
        Alert& alert = Item(iD);
        alert.SQL = formula;
        alert.frSQL = m_scripts.FormatScript(formula);
        alert.Text1 = message;
        alert.Text2 = "Code: " + alert.SQL;
        return true;
    });
}

void Alerts::replaceSmartAlerts()
{
    change([&] {
        LoadAlerts(false);
        // A new alert may have the iD of one that has gone.
        std::erase_if(m_realDirections, [this](const auto& entry) { return !find(entry.first); });
        LoadSmartAlerts();
        return true;
    });
}

void Alerts::setStatus(const Choice& chosen, int status)
{
    change([&] {
        bool changed = false;
        for (auto& alert : m_alerts) {
            if (chosen(*alert))
                changed |= std::exchange(alert->Status, status) != status;
        }
        return changed;
    });
}

void Alerts::deleteAlerts(const Choice& chosen)
{
    change([&] { return std::erase_if(m_alerts, [&](auto& alert) { return chosen(*alert); }) > 0; });
}

void Alerts::DeleteAlert(std::string_view aName, double aPrice)
{
    deleteAlerts([&](const Alert& alert) {
        // Code alerts have no name: an empty one must not take them all.
        return !aName.empty() && alert.aName == aName && (aPrice == 0 || alert.Price == aPrice);
    });
}

Alert Alerts::GetNewAlert(int type, std::string text1, std::string text2, int color, std::string caption)
{
    return {.aType = type,
            .Text2 = std::move(text2),
            .Text1 = std::move(text1),
            .Caption = std::move(caption),
            .TextColor = text::fromNumber(color)};
}

std::int64_t Alerts::GetFireTime(const std::string& key) const
{
    auto found = m_fireTimes.find(key);
    return found == m_fireTimes.end() ? 0 : found->second;
}
