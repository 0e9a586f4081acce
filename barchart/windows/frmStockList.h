#pragma once
// A list to walk through charts: the stocks at one interval, or the intervals of one stock. All its charts take turns
// in one maximised window, so a step is one repaint, and the keyboard stays with the list.

#include <memory>
#include <vector>

#include "barchart/chart/Shelf.h"
#include "platform/desktop/ListView.h"
#include "platform/desktop/Window.h"
#include "shared/stock/ScriptFields.h"

namespace barchart {

class frmWendle3;
struct Program;

struct ListType {
    std::string_view caption;
    bool ScriptFields::*member; // null: every stock
};
inline constexpr ListType listTypes[] = {
    {"All", nullptr},
    {"In Nifty", &ScriptFields::inNifty},
    {"In Banks", &ScriptFields::inBank},
    {"In Futures", &ScriptFields::inFuture},
    {"In Favorites", &ScriptFields::inFavorite},
};

class frmStockList : public desktop::Window
{
public:
    explicit frmStockList(Program& program) : m_program(program) {}

    /// Lists the stocks of that type at the interval of the window's chart, and takes the window over.
    void LoadMe(int listType, frmWendle3& window);
    /// Lists the intervals of a stock. The caller shows it.
    void LoadMe3(const std::string& stock, frmStockList& owner);
    /// This list, or the interval list that it waits for.
    void comeToFront();

    frmWendle3* chartWindow() const { return m_window.get(); }
    desktop::Control<desktop::ListView> lb{*this};

protected:
    void onLoad() override;
    void onResize() override;
    void onUnload() override;
    void onKeyDown(desktop::Key& key) override;

private:
    void startOver();
    void add(std::string_view caption, Shelf::Key key);
    void choose(int row);
    void showChart(std::shared_ptr<Chart> chart);
    void failed(const Shelf::Key& key, const std::string& description);
    void openIntervalList();
    void exit();
    Task<void> loadAll();

    Program& m_program;
    std::vector<Shelf::Key> m_keys; // of the rows
    std::unique_ptr<Shelf> m_shelf;
    desktop::WindowRef<frmWendle3> m_window;
    bool m_listsIntervals = false;
    desktop::WindowRef<frmStockList> m_other; // a stock list's interval list, an interval list's owner
    events::milliseconds m_lastExit{0};
    bool m_loadingAll = false;
    int m_failures = 0; // while all charts are loaded
    events::Tasks m_tasks;
};

}
