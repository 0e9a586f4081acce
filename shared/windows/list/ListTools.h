#pragma once
// What a window does with its list, whatever is in it: colours, sorting by the headers, the stored layout, the column
// chooser, copying, the export and the stock menus. A window owns one for each list, and adds its columns and what
// fills them:
//
//     desktop::ListView* lv = new desktop::ListView(body());
//     ListTools m_tools{m_suite, *this, *lv, "frmFutures", HeaderRule::toggle};
//     events::Tasks m_tasks;
//
//     void frmFutures::onLoad()
//     {
//         m_tools.fillWindow();
//         m_tools.addColumns({{"Name", 1400}, {"Close"}, {"Gain%"}});
//         m_tools.loadLayout();
//         m_tools.onColorsChanged = [this] { FillList(); };
//         lv->onDoubleClick = [this](ListRow& row, int) { m_tasks.start(m_actions.RightClick(row.text(), "B2")); };
//         menus().add(m_tasks, {
//             {0, "mnuFile", "&File"},
//             {1, "mnuFontAndColors", "Font && Colors", [this] { return m_tools.editColors(); }},
//             {1, "mnuExport2Excel", "Export to Excel", [this] { return m_tools.exportToExcel(caption()); }},
//             {0, "mnuColumns", "&Columns"},
//             {1, "mnuColumnSettings", "Settings", [this] { return m_tools.chooseColumns(); }},
//             {1, "mnuColumnsReset", "Reset", [this] { m_tools.loadLayout(Columns::reset); }},
//         });
//         menus().add(m_tasks, m_tools.barMenu(m_actions));
//         menus().add(m_tasks, m_tools.rightClickMenu(m_actions));
//     }
//     void frmFutures::onUnload() { m_tools.saveLayout(); }

#include <functional>
#include <initializer_list>
#include <string>

#include "platform/desktop/ListView.h"
#include "shared/settings/windows/ColorSettings.h"
#include "shared/windows/list/FormLayout.h"
#include "shared/windows/list/HeaderClicks.h"
#include "shared/windows/list/StockMenus.h"

class ListTools
{
public:
    /// `section` names the list in the colours file and in the columns file. Gives the list its colours, and sets its
    /// onHeaderClick and onKeyDown.
    ListTools(Suite& suite, desktop::Window& window, desktop::ListView& list, std::string section, HeaderRule rule);
    ListTools(const ListTools&) = delete;
    ListTools& operator=(const ListTools&) = delete;

    /// For a window that is its list alone, between the menus and the status bar.
    void fillWindow();

    struct Column {
        std::string_view key;
        double width = 900;
        desktop::Align align = desktop::Align::right; // but the list's first column stands at the left
        std::string_view caption = {};                // empty: the key
    };
    void addColumns(std::initializer_list<Column> columns);

    // --- Colours

    const GridColors& colors() const { return m_settings.colors; }
    /// Gives the list the look of another section, for one that looks like another window's.
    void useColorsOf(std::string section);
    /// Opens the dialog for the list's font and colours. `then` runs after it in place of onColorsChanged: for what a
    /// theme that is applied elsewhere must not cause, such as a download, or other rows in the list.
    Task<void> editColors(desktop::Action then = {});
    /// Called after that dialog, or when a theme was applied in any program. The cells have the new colours already.
    std::function<void()> onColorsChanged;

    /// Red below 0, else green.
    desktop::Color signColor(double value) const { return value < 0 ? colors().RedColor : colors().GreenColor; }
    /// "0.00" and the suffix ("%"), in the colour of its sign.
    void setChange(desktop::ListRow& row, int column, double value, std::string_view suffix = {}) const;
    void setChange(desktop::Cell& cell, double value, std::string_view suffix = {}) const;

    // --- Sorting

    /// What a click on the header does.
    void sortBy(int column);
    /// The rows stay as they are, and the next click counts as the first.
    void stopSorting();
    std::function<void(int column)> onSorted;
    /// Says whether a column holds figures, where the window knows that better than a look at the cells can tell.
    std::function<bool(int column)> holdsFigures;

    // --- Columns

    /// To be called once the columns are added.
    void loadLayout(Columns columns = Columns::restore);
    void saveLayout() const { SaveFormLayout(m_suite, m_window, m_list, m_section); }
    /// Opens the dialog in which the user chooses columns; `name` is for its caption.
    Task<void> chooseColumns(std::string name = {});
    bool allowReorder = true;
    /// Stores what was chosen: saveLayout, unless the window has views (ColumnProfile.h).
    std::function<void()> onColumnsChosen = [this] { saveLayout(); };

    Task<void> exportToExcel(std::string title);

    // --- The current stock

    /// Empty without a current row.
    std::string stock() const;
    /// The row's own text, unless the name stands elsewhere.
    std::function<std::string(const desktop::ListRow& row)> stockOf = [](const auto& row) { return row.text(); };

    /// Ctrl+C copies the stock's name; Enter does what a double click does. A window with keys of its own sets the
    /// list's onKeyDown, and ends that with this call.
    void listKey(desktop::Key& key);

    /// Also sets the list's onRightClick: the right button pops the menu up, while there is a stock.
    desktop::MenuLines rightClickMenu(const StockActions& actions);
    desktop::MenuLines barMenu(const StockActions& actions, IntervalMenu menu = {}) const;
    desktop::MenuLines excelMenu(const StockActions& actions, IntervalMenu menu = {}) const;

private:
    void takeNewColors();

    Suite& m_suite;
    desktop::Window& m_window;
    desktop::ListView& m_list;
    std::string m_section;
    std::string m_colorSection;
    ColorSettings m_settings;
    HeaderClicks m_headerClicks;
};
