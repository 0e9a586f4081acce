#pragma once
// One stock's levels against its live price, as a level window lists them: ordered by value, with the marks that the
// user has set, and the timer on which it follows the price. No widgets.

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "main/levels/Levels.h"
#include "platform/events/Task.h"

class Scripts;
class Suite;

struct LevelRow {
    enum class Mark { none, rise, fall }; // fires when the price rises, or falls, to the level

    PriceLevel level; // its value rounded as it shows
    std::string text;
    std::string alertText;
    Mark mark = Mark::none;
    bool fired = false;

    bool armed() const { return mark != Mark::none && !fired; }
};

class LevelTable
{
public:
    /// The first level is the price; an Error when there is none yet.
    LevelTable(Suite& suite, const Scripts& scripts, std::string name, std::vector<PriceLevel> levels);
    LevelTable(const LevelTable&) = delete;

    const std::string ScriptName;

    /// From the highest to the lowest. A row stays where it is in memory.
    const std::vector<LevelRow*>& listed() const { return m_listed; }
    const LevelRow& priceRow() const { return m_rows.front(); }
    double price() const { return priceRow().level.value; }

    /// Lists the rows of a period anew, without their marks.
    void ShowLevels(PriceLevel::Scope scope);
    /// Takes the same levels of another day, all listed and without marks. An Error when there is no price.
    void takeLevels(std::vector<PriceLevel> levels);
    /// Takes the new values of the levels that move with the day's trades. A marked level stays where the user wants to
    /// be called.
    void moveLevels(const ScriptFields& record);
    /// Marks a level: it fires when the price comes to it from the side of `from`.
    void mark(LevelRow& row, double from);
    void unmark(LevelRow& row);

    /// One look at the price; nothing while one is under way, or while no prices come.
    void refresh();
    /// Stops the timer, until a `refresh` finds a new price.
    void stopRefreshing();

    std::function<void()> onChange = [] {};
    std::function<void()> onFired = [] {};

private:
    Task<void> refreshLive();
    void RefreshSimulation();
    void takePrice(double price);
    void list();
    void Sort();
    void showPriceRow(std::string_view text);

    Suite& m_suite;
    const Scripts& m_scripts;
    std::vector<LevelRow> m_rows;
    std::vector<LevelRow*> m_listed;
    PriceLevel::Scope m_scope = PriceLevel::both;
    std::optional<events::milliseconds> m_lastRefresh;
    int m_unchangedTicks = 0; // both since the price last changed
    int m_errorTicks = 0;
    bool m_refreshing = false;
    events::Timer m_timer;
    events::Tasks m_tasks;
};
