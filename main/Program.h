#pragma once
// What lives as long as the main program. Windows come and go: updating the data files opens a new main window on the
// same objects. A subsystem is one member here; its constructor plugs it into `hooks` (see README.md).

#include <memory>
#include <vector>

#include "main/MarketWatch.h"

class AlertDesk;
class Alerts;
class Filters;
class FormulaTools;
class LiveRefresh;
class Notifications;
class Replay;
class Scripts;
class StockActions;
class Suite;
struct Hooks;
namespace programs {
class Programs;
class Topic;
}

class Program
{
    /// The parts that `make` made. They end in the reverse order.
    struct Parts : std::vector<std::shared_ptr<void>> {
        ~Parts();
    };
    MarketWatch m_noWindow;
    MarketWatch* m_watch = &m_noWindow;
    Parts m_parts;

    template <class Part, class... Arguments>
    Part& make(Arguments&&... arguments);

public:
    /// Reads no data and shows nothing. A suite without a way to its siblings gets one.
    explicit Program(Suite& suite);
    ~Program();
    Program(const Program&) = delete;

    /// The main window of the moment. Ask anew after every wait.
    MarketWatch& watch() const { return *m_watch; }
    void attach(MarketWatch& window) { m_watch = &window; }
    /// Forgets the window, unless another one has taken its place.
    void detach(MarketWatch& window);

    int minutes = 0;    // that the program has been running
    int savingHeld = 0; // how many `SavingHeld` exist

    // Made in this order: each may use those above it.
    Suite& suite;
    programs::Programs& siblings;
    programs::Topic& commands; // of the suite's other programs, and of later starts of this one
    Hooks& hooks;
    Scripts& scripts;
    Alerts& alerts;
    Notifications& notifications;
    StockActions& actions; // of the right-click menus
    LiveRefresh& refresh;
    AlertDesk& alertDesk;
    Filters& filters;
    FormulaTools& formulaTools;
    Replay& replay; // ends before the notes are saved for the last time
};
