#pragma once
// A list window as programs write them, and an installation to open it in.

#include <gmock/gmock.h>

#include "platform/desktop/Menu.h"
#include "shared/launch/StockActions.h"
#include "shared/windows/list/ListTools.h"
#include "testing/Exchange.h"
#include "testing/WindowDriver.h"

class frmStocks : public desktop::Window
{
public:
    frmStocks(Suite& suite, const StockActions& actions, HeaderRule rule = HeaderRule::toggle)
        : tools(suite, *this, *lv, "frmStocks", rule)
    {
        tools.fillWindow();
        tools.addColumns({{"Name", 1500}, {"Price", 1500}, {"Change%", 1500}, {"Call", 1500}});
        menus().add(m_tasks, {{0, "mnuFile", "&File"},
                              {1, "mnuColumnSettings", "Settings", [this] { return tools.chooseColumns("View 1"); }}});
        menus().add(m_tasks, tools.barMenu(actions, {.shortcut = "Ctrl+B"}));
        menus().add(m_tasks, tools.excelMenu(actions));
        menus().add(m_tasks, tools.rightClickMenu(actions));
        add("MRF", "135000.50", -250, "Sell");
        add("ACC", "2230.50", 2.5, "");
        add("M&M", "980.00", -0.67, "Buy");
    }

    void add(std::string_view name, std::string_view price, double change, std::string_view call)
    {
        desktop::ListRow& row = lv->add(name, name);
        row.setText(1, price);
        tools.setChange(row, 2, change, "%");
        row.setText(3, call);
    }
    std::string names() const
    {
        std::vector<std::string> all;
        for (const desktop::ListRow& row : lv->rows())
            all.push_back(row.text());
        return text::join(all, " ");
    }
    /// As the user sees them.
    std::string columns() const
    {
        std::vector<std::string> all;
        for (int column : lv->columnsInOrder())
            all.push_back(lv->column(column).key + " " + text::fromNumber(lv->columnWidth(column)));
        return text::join(all, ", ");
    }

    desktop::ListView* lv = new desktop::ListView(body());
    ListTools tools;

private:
    events::Tasks m_tasks;
};

struct ListWindow : testing::Test, Exchange, WindowDriver {
    NotingScreen& screen = NotingScreen::install(suite);
    StockActions actions{suite, scripts};
};
