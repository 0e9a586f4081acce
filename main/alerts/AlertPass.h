#pragma once
// The user's alerts against the prices of a refresh. Each alert stands alone: what is wrong with one, with its stock,
// with the alerts file or with the notifier keeps no other from firing.

#include <cstdint>
#include <functional>
#include <string>
#include <unordered_set>
#include <vector>

#include "main/alerts/AlertMemory.h"
#include "platform/events/Task.h"

struct Alert;
class Alerts;
class Script;
class Scripts;
class Suite;
struct GridColors;

class AlertPass
{
public:
    /// Puts a firing before the user. The alert is a copy with the caption and the colour of this firing. Must not
    /// throw.
    using Show = std::function<void(const Script& stock, const Alert& alert)>;
    AlertPass(Suite& suite, const Scripts& scripts, Alerts& alerts, Show show);

    struct Fired {
        bool price = false; // or smart
        bool code = false;
    };
    /// To be called when the records hold the prices of the data files again. At its next traded price a stock's alerts
    /// learn of what was missed since they were last tested.
    void beginAnew();
    /// Fires what is due while the alerts are switched on, saves that, and starts the notifier if notices wait for it.
    /// Code alerts look at the stocks that the market watch is narrowed to: those with futures, the favourites.
    Fired DisplayAlerts(bool onlyFutures);

private:
    using Stocks = std::vector<const Script*>;

    void takeFirstTraded();
    bool isDue(const Alert& alert, const Script& stock) const;
    std::vector<Stocks> findMatches(bool onlyFutures);
    bool tryPrice(Alert& alert, const GridColors& colors, std::int64_t minute);
    bool tryCode(const Alert& alert, const Stocks& matching, const GridColors& colors, std::int64_t minute);
    void save();
    void startNotifier();

    Suite& m_suite;
    const Scripts& m_scripts;
    Alerts& m_alerts;
    Show m_show;
    Stocks m_untraded;                               // since the records were loaded
    std::unordered_set<const Script*> m_firstTraded; // in this pass
    AlertMemory m_memory;
    bool m_unsaved = false;                   // the last saving failed, and the user was told
    std::unordered_set<std::string> m_broken; // code alerts of which the user was told
    std::unordered_set<std::string> m_logged;
    events::Tasks m_tasks;
};
