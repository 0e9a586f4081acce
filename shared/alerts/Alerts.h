#pragma once
// The user's alerts, as long as the main program runs, and their file. Every change is saved by the one who makes it.

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "shared/alerts/Alert.h"

class Scripts;
class Suite;

class Alerts
{
public:
    Alerts(Suite& suite, const Scripts& scripts) : m_suite(suite), m_scripts(scripts) {}
    Alerts(const Alerts&) = delete;

    int Count() const { return int(m_alerts.size()); }
    Alert& Item(int position) const; // from 1
    Alert& Item(std::string_view iD) const;
    Alert* find(std::string_view iD) const; // nullptr when there is none
    void Remove(std::string_view iD);
    auto begin() const { return m_alerts.begin(); } // of std::unique_ptr<Alert>, in the file's order
    auto end() const { return m_alerts.end(); }

    /// Replaces the collection by what the file holds. Without `SmartAlerts` the scanner's alerts stay out.
    void LoadAlerts(bool SmartAlerts);
    /// Adds the alerts of the scanner's last reply, fire/SAlerts.txt.
    void LoadSmartAlerts();

    /// Saves every alert but those marked as deleted, which are gone then, as are those that lapsed four days ago.
    void Write2File();

    /// A new price alert, saved at once. `ExpiryDate` is a day number, 0 for ten days after the files' day. An unknown
    /// stock is an error.
    void AddAlert(std::string_view StrName, double iPrice, std::string_view StrMessage, std::int64_t ExpiryDate);
    /// All alerts of the stock at exactly this price, or at any price for 0.
    void DeleteAlert(std::string_view aName, double aPrice);
    void DeleteAllAlert(std::string_view aName) { DeleteAlert(aName, 0); }

    /// When a code alert last fired for a stock, as a minute number; 0 is never in this run of the program. The key is
    /// the stock's name followed by the alert's iD.
    std::int64_t GetFireTime(const std::string& key) const;
    void SetFireTime(const std::string& key);

private:
    std::unique_ptr<Alert> read(std::string_view line) const;
    bool lapsed(const Alert& alert) const;
    std::string unusedId(std::string wanted) const;
    std::string file() const;

    Suite& m_suite;
    const Scripts& m_scripts;
    std::vector<std::unique_ptr<Alert>> m_alerts;
    std::vector<std::string> m_unreadLines; // kept as they are: another version may read them
    std::unordered_map<std::string, std::int64_t> m_fireTimes;
};
