#pragma once
// On which side of each price alert its stock was last seen, be that by an earlier run of the program. So a crossing is
// told once though the program was closed or the computer slept meanwhile, and no firing is repeated after a start.

#include <cstdint>
#include <map>
#include <string>
#include <unordered_set>

struct Alert;
class Alerts;
class Script;
class Scripts;
class Suite;

class AlertMemory
{
public:
    explicit AlertMemory(Suite& suite);

    /// Whether the price has crossed the alert since the stock was last seen. For the first traded price after data
    /// files were loaded, while the record still has their last close as `xPrice`.
    bool isCrossed(const Alert& alert, const Script& stock) const;
    /// Notes where the stocks stand, once their alerts have been tested. `firstTraded` are those with their first
    /// traded price after data files were loaded, which may have brought a new version of their data.
    void update(const Alerts& alerts, const Scripts& scripts, const std::unordered_set<const Script*>& firstTraded);

private:
    struct Seen {
        std::string aim;      // the alert's price and direction then
        bool passed = false;  // The stock's price was on the alert's or beyond it.
        std::int64_t day = 0; // of the data files
        std::string version;  // of the stock's data
        bool operator==(const Seen&) const = default;
    };
    Seen lastSeen(const Alert& alert, const Script& stock) const;
    std::string versionOf(const Script& stock) const;

    Suite& m_suite;
    const std::string m_file;
    std::map<std::string, Seen> m_seen; // by the stock's name and the alert's iD
    bool m_isStored = true;
};
