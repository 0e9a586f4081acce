#pragma once
// The user's open trades, or the closed ones, as a list. Its columns are the fields of a trade, and its rows have the
// keys of the sheet.

#include <optional>

#include "main/tradebook/TradeSheet.h"
#include "platform/desktop/Window.h"
#include "shared/windows/list/ListTools.h"

class Program;
class TradeBook;

class frmTradeBook : public desktop::Window
{
public:
    frmTradeBook(Program& program, TradeBook& book);

    /// Reads the file anew. The auto refresh stays as it is.
    void RefreshTradeBook();

    /// Trades whose stock meets this formula, which is rewritten already, are blue from the next ApplyFilter on.
    void AddFreeScript(std::string code) { m_formula = std::move(code); }
    void ApplyFilter();

protected:
    void onLoad() override;
    void onUnload() override;
    void onKeyDown(desktop::Key& key) override;

private:
    void LoadColumns();
    void loadMenus();

    bool showsOpen() const { return m_sheet.which() == Trades::open; }
    void showTrades(Trades which);
    void FillList(const std::string& currentKey = {});
    void fillRow(desktop::ListRow& row, const TradeBookLine& trade) const;
    void refresh();
    Task<void> refreshWhenDue();
    void setAutoRefresh(bool on);

    Task<void> telling(Task<void> command);
    Task<void> save();
    Task<void> AddNew();
    Task<void> edit();
    Task<void> deleteSelected();
    Task<void> addAlert();
    Task<void> trade(std::string side);
    void openFilterEditor();
    Task<void> about();

    Program& m_program;
    Suite& m_suite;
    TradeBook& m_book;
    TradeSheet m_sheet;
    std::string m_formula;
    std::optional<events::milliseconds> LastRefreshTime;
    desktop::ListView* lv = new desktop::ListView(body());
    ListTools m_tools;
    events::Timer Timer1;
    events::Tasks m_refresh; // the one that waits for its turn
    events::Tasks m_tasks;
};
