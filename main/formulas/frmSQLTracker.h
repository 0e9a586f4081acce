#pragma once
// The code tracker: a formula, and the live list of the stocks that meet it. Any number of them may be open.

#include "main/formulas/CodeTracker.h"
#include "platform/desktop/Window.h"
#include "platform/events/Clock.h"
#include "shared/windows/filters/FormulaBox.h"
#include "shared/windows/list/ListTools.h"

class Program;

class frmSQLTracker : public desktop::Window
{
public:
    explicit frmSQLTracker(Program& program);

    /// Puts a formula in force. The list follows the prices; the day's first ones begin it anew.
    void LoadMe(const std::string& formula, const std::string& title);
    /// One look at all stocks.
    void RefreshFilters();
    /// Takes formula, switches, place and columns from a tracker file. An error when it can't be read.
    void OpenFile(const std::string& path);

    desktop::ListView* lv = new desktop::ListView(body());
    FormulaBox* txtSQL;

protected:
    void onLoad() override;
    void onUnload() override;
    void onKeyDown(desktop::Key& key) override;

private:
    struct Switches {
        bool alert = false;
        bool sound = false;
        bool flash = true;
        bool keep = false;
    };
    struct SwitchKey {
        std::string_view key;
        bool Switches::*on;
    };
    static constexpr SwitchKey alertON{"AlertON", &Switches::alert};
    static constexpr SwitchKey soundON{"SoundON", &Switches::sound};
    static constexpr SwitchKey flashON{"FlashON", &Switches::flash};
    static constexpr SwitchKey keepON{"KeepStockAlwaysInList", &Switches::keep};

    // frmSQLTracker.cpp: the list and its refresh
    void LoadColumns();
    void fillCell(const TrackedStock& entry, int column, desktop::Cell& cell) const;
    void sortBy(int column);
    Task<void> trade(std::string name, std::string side);
    void track(const std::string& formula);
    void added(const TrackedStock& entry);
    void tick();
    bool pricesAreNew();
    events::milliseconds replayPace(events::milliseconds whilePaused) const;
    void showCount(std::string_view behind);

    // TrackerCommands.cpp: the menu and the file
    desktop::MenuLines fileMenu();
    desktop::MenuLine switchLine(std::string_view name, std::string_view caption, SwitchKey key);
    void loadSwitches();
    void nameAfterFormula();
    void nameAfterFile(std::string_view kind);
    void newTracker();
    Task<void> apply();
    Task<bool> VerifySQL();
    Task<void> open();
    Task<void> save(std::string path, std::string kind);
    void SaveFile(const std::string& path) const;

    static constexpr desktop::Color notApplied = desktop::rgb(255, 0, 0);

    Program& m_program;
    Suite& m_suite;
    ListTools m_tools;
    CodeTracker m_tracker;
    Switches m_switches;
    std::pair<std::int64_t, bool> m_prices; // the day of the listed prices, and whether it had any trade
    bool m_isFinal = false;                 // and whether they are its closing prices
    std::string m_file;
    std::string m_fault;      // of a formula that came from a list or a file, and doesn't compile
    bool m_newcomers = false; // in this pass
    events::Timer Timer1;
    events::Tasks m_tasks;
};
