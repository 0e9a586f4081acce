#pragma once
// A level window: one stock's levels from the highest to the lowest, with the live price moving between them.

#include "main/levels/LevelTable.h"
#include "platform/desktop/Window.h"
#include "shared/launch/StockActions.h"
#include "shared/windows/list/ListTools.h"

class frmIndicators : public desktop::Window
{
public:
    enum class Kind { indicators, gann };
    /// An Error when the stock has no price.
    frmIndicators(Suite& suite, const Scripts& scripts, StockActions actions, Kind kind, std::string name,
                  std::vector<PriceLevel> levels);

    // Set before the window shows.

    /// Offers the user an alert of the suite at a level; true when it was added.
    std::function<Task<bool>(double price, std::string message, desktop::Window* owner)> addAlert;
    /// "BUY" or "SELL" at a level.
    std::function<Task<void>(std::string side, double price)> trade;

    /// Takes the levels of a new day, in place of its own.
    void takeLevels(std::vector<PriceLevel> levels) { m_table.takeLevels(std::move(levels)); }
    void moveLevels(const ScriptFields& record) { m_table.moveLevels(record); }

    desktop::ListView* const lv = new desktop::ListView(body());

protected:
    void onLoad() override;
    void onActivate() override;
    void onUnload() override;
    void onKeyDown(desktop::Key& key) override;

private:
    void addMenus();
    void showRows();
    void fillCell(const LevelRow& row, int column, desktop::Cell& cell) const;
    LevelRow& currentRow() const;
    void listKey(desktop::Key& key);
    void popUpMenu();
    Task<void> alertMeHere();
    void callUser();
    void shake();
    void stopShaking();

    Suite& m_suite;
    StockActions m_actions;
    Kind m_kind;
    ListTools m_tools;
    LevelTable m_table;
    bool m_activated = false;
    events::Timer m_shaking;
    int m_shakeCount = 0;
    double m_restLeft = 0; // where the window stands when it doesn't shake
    double m_restTop = 0;
    events::Tasks m_tasks;
};
