#pragma once
// The user's alerts, as long as the main program runs, and their file. Every change is saved by the one who makes it.

#include <functional>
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

    /// Adds the alert of a line of the file, unless it has lapsed or its iD is taken. Null then, and for any other
    /// line.
    Alert* Add(std::string_view TextRow);

    /// Replaces the collection by what the file holds. Without `SmartAlerts` the scanner's alerts stay out. A file that
    /// can't be read is an error, and isn't written to until it has been read.
    void LoadAlerts(bool SmartAlerts);
    /// Adds the alerts of the scanner's last reply, fire/SAlerts.txt.
    void LoadSmartAlerts();

    /// Saves every alert but those marked as deleted, which are gone then, as are those that lapsed four days ago.
    void Write2File();
    /// Called after each saving.
    std::function<void()> onSaved;

    // --- Changes. Each is saved at once; one that can't be is an error, and has not happened. Alerts are found again
    // by their iD afterwards, never by a reference from before.

    /// A new price alert. `ExpiryDate` is a day number, 0 for ten days after the files' day. An unknown stock is an
    /// error.
    void AddAlert(std::string_view StrName, double iPrice, std::string_view StrMessage, std::int64_t ExpiryDate);
    /// Switches the alert ON as well. At a new price it counts as never fired. A new price, or switching it ON, also
    /// begins its count of firings anew.
    void changePriceAlert(std::string_view iD, double price, std::string_view message, std::int64_t expiry);
    /// The formula's lines end with CR LF.
    void addCodeAlert(std::string_view message, std::string_view formula);
    void changeCodeAlert(std::string_view iD, std::string_view message, std::string_view formula);
    /// Replaces all smart alerts by those of the scanner's last reply.
    void replaceSmartAlerts();

    using Choice = std::function<bool(const Alert&)>;
    void setStatus(const Choice& chosen, int status);
    void deleteAlerts(const Choice& chosen);
    /// All alerts of the stock at exactly this price, or at any price for 0.
    void DeleteAlert(std::string_view aName, double aPrice);
    void DeleteAllAlert(std::string_view aName) { DeleteAlert(aName, 0); }

    /// A note for the notifications window, which belongs to no collection.
    static Alert GetNewAlert(int type, std::string text1, std::string text2, int color, std::string caption);

    /// When a code alert last fired for a stock, as a minute number; 0 is never in this run of the program. The key is
    /// the stock's name followed by the alert's iD.
    std::int64_t GetFireTime(const std::string& key) const;
    void SetFireTime(const std::string& key, std::int64_t minute) { m_fireTimes[key] = minute; }
    /// To be called when a replay begins or ends, so that its firings make no alert of the real market rest, nor the
    /// other way round.
    void forgetFireTimes() { m_fireTimes.clear(); }
    /// To be called when a replay has ended: the alerts that were entered in it wait from the side where the real price
    /// stands.
    void endReplay();

private:
    std::unique_ptr<Alert> read(std::string_view line) const;
    void change(const std::function<bool()>& step);
    Alert& addNew(Alert::Type type);
    void aim(Alert& alert, double price);
    static void crossIn(Alert& alert, int direction);
    bool lapsed(const Alert& alert) const;
    std::string unusedId(std::string wanted) const;
    std::string file() const;

    Suite& m_suite;
    const Scripts& m_scripts;
    std::vector<std::unique_ptr<Alert>> m_alerts;
    bool m_fileRead = false;
    std::vector<std::string> m_unreadLines; // kept as they are: another version may read them
    std::unordered_map<std::string, std::int64_t> m_fireTimes;
    std::unordered_map<std::string, int> m_realDirections; // of the alerts that were entered in a replay, by their iDs
};
