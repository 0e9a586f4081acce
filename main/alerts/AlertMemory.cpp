#include "main/alerts/AlertMemory.h"

#include "platform/files/Files.h"
#include "platform/files/IniFile.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/alerts/Alerts.h"
#include "shared/settings/Suite.h"
#include "shared/stock/RunningBar.h"
#include "shared/stock/Scripts.h"

namespace {

constexpr std::string_view separator = "~~~"; // as in the alerts' file

/// The scanner gives its alerts the same iDs each time, so the iD alone isn't enough.
std::string keyOf(const Alert& alert)
{
    return alert.aName + alert.iD;
}

std::string aimOf(const Alert& alert)
{
    return text::fromNumber(alert.Price) + (alert.CROSS == Alert::north ? " up" : " down");
}

}

AlertMemory::AlertMemory(Suite& suite) : m_suite(suite), m_file(suite.config.foxDir() + "alertsSeen.txt")
{
    const std::string text = files::readOrEmpty(m_file);
    for (std::string_view line : files::linesIn(text, files::EmptyLines::skip)) {
        const auto values = text::split(line, separator);
        if (values.size() == 5)
            m_seen[std::string(values[0])] = {std::string(values[1]), values[2] == "passed",
                                              text::whole(text::leadingNumber(values[3])), std::string(values[4])};
    }
}

bool AlertMemory::isCrossed(const Alert& alert, const Script& stock) const
{
    const Seen seen = lastSeen(alert, stock);
    const bool crossed = !seen.passed && alert.isPassed(stock.Price);
    if (seen.day == m_suite.config.Files123Date)
        return crossed;
    // Since an earlier day the price may have come back by the last close. A stock whose data has another version now
    // was split, say: only the last close is in today's prices then.
    return alert.isMet(stock.xPrice, stock.Price) || (crossed && seen.version == versionOf(stock));
}

void AlertMemory::update(const Alerts& alerts, const Scripts& scripts,
                         const std::unordered_set<const Script*>& firstTraded)
{
    if (alerts.Count() == 0)
        return; // Their file may be unreadable now.
    const std::int64_t today = m_suite.config.Files123Date;
    std::map<std::string, Seen> now;
    for (const auto& alert : alerts) {
        const std::string key = keyOf(*alert);
        const auto before = m_seen.find(key);
        const bool isKnown = before != m_seen.end();
        const Script* stock = scripts.find(alert->aName);
        if (stock && hasTraded(*stock))
            now[key] = {aimOf(*alert), alert->isPassed(stock->Price), today,
                        isKnown && !firstTraded.contains(stock) ? before->second.version : versionOf(*stock)};
        else if (isKnown)
            now.insert(*before);
    }
    if (now == m_seen && m_isStored)
        return;
    m_seen = std::move(now);
    std::vector<std::string> lines;
    for (const auto& [key, seen] : m_seen)
        lines.push_back(text::join(
            {key, seen.aim, seen.passed ? "passed" : "waits", text::fromNumber(seen.day), seen.version}, separator));
    try {
        files::replaceLines(m_file, lines);
        m_isStored = true;
    } catch (const Error&) {
        m_isStored = false; // The next update tries again.
    }
}

/// An alert that isn't known yet, or was aimed anew since, waits for its price, unless it has fired.
AlertMemory::Seen AlertMemory::lastSeen(const Alert& alert, const Script& stock) const
{
    const auto known = m_seen.find(keyOf(alert));
    if (known == m_seen.end())
        return {"", alert.Fired > 0, text::days(text::fromMinutes(text::whole(alert.Fired))), versionOf(stock)};
    Seen seen = known->second;
    seen.passed &= seen.aim == aimOf(alert);
    return seen;
}

std::string AlertMemory::versionOf(const Script& stock) const
{
    const std::string file = m_suite.config.VersionsFile();
    return files::readIni(file, "Settings", stock.iName, files::readIni(file, "Settings", "Default", "1000"));
}
