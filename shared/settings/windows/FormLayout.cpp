#include "shared/settings/windows/FormLayout.h"

#include <algorithm>
#include <string>

#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"

using desktop::ListView;
using desktop::Window;
using desktop::WindowState;

namespace {

// Where a window appears at least, so that its title can be reached; twips, like all of these.
constexpr double leftmost = 200;
constexpr double topmost = 1000;
constexpr double resetWidth = 900;

/// A column that windows keep for sorting by a hidden value.
bool isSortColumn(const ListView& list, int column)
{
    return list.column(column).caption == "Sort";
}

void resetColumns(ListView& list)
{
    for (int column = list.columnCount() - 1; column >= 0; --column) {
        list.setColumnPosition(column, column + 1);
        list.setColumnWidth(column, isSortColumn(list, column) ? 0 : resetWidth);
    }
}

/// A section of the columns file.
struct Stored {
    const Suite& suite;
    std::string_view section;

    std::string value(std::string_view key, std::string_view missing = "") const
    {
        return suite.common.ReadIniValue(key, section, suite.config.ColIniFile(), missing);
    }
    /// Calls `set` with the number; what is none changes nothing.
    template <class Set>
    void apply(std::string_view key, std::string_view missing, Set set) const
    {
        if (auto number = text::number(value(key, missing)))
            set(*number);
    }
};

void restoreWindow(const Stored& stored, Window& window)
{
    WindowState state = stored.value("WindowState") == "2" ? WindowState::maximized : WindowState::normal;
    if (state == WindowState::maximized && window.state() == state)
        return;
    // A maximised window gets its normal place too, for the day when it is no longer maximised.
    window.setState(WindowState::normal);
    stored.apply("Left", "4000", [&](double left) { window.Left(std::max(left, leftmost)); });
    stored.apply("Top", "4000", [&](double top) { window.Top(std::max(top, topmost)); });
    stored.apply("Height", "10000", [&](double height) { window.Height(height); });
    stored.apply("Width", "10000", [&](double width) { window.Width(width); });
    window.setState(state);
}

void restoreColumns(const Stored& stored, ListView& list, bool withOrder)
{
    // From the last one on, so that each column that moves leaves those behind it in their places.
    for (int position = list.columnCount(); position >= 1; --position) {
        std::string key = stored.value(text::fromNumber(position));
        int column = key.empty() ? -1 : list.findColumn(key);
        if (column < 0)
            continue; // It was there in another version.
        if (withOrder)
            list.setColumnPosition(column, position);
        stored.apply(key, "900", [&](double width) { list.setColumnWidth(column, width); });
    }
    int sortColumn = list.findColumn(stored.value("SortColumn"));
    if (withOrder && sortColumn >= 0)
        list.sort(sortColumn,
                  stored.value("SortOrder") == "1" ? desktop::SortOrder::descending : desktop::SortOrder::ascending);
}

}

void SaveFormLayout(const Suite& suite, const Window& window, const ListView& list, std::string_view section)
{
    files::IniEntries entries;
    auto write = [&](std::string key, std::string value) { entries.emplace_back(std::move(key), std::move(value)); };
    auto writeNumber = [&](std::string key, double value) { write(std::move(key), text::fromNumber(value)); };

    if (window.state() == WindowState::normal) {
        writeNumber("Left", window.Left());
        writeNumber("Top", window.Top());
        writeNumber("Height", window.Height());
        writeNumber("Width", window.Width());
        write("WindowState", "0");
    } else {
        write("WindowState", "2"); // A minimised window comes back maximised.
    }
    for (int column = 0; column < list.columnCount(); ++column) {
        if (isSortColumn(list, column)) {
            write("Sort", "0");
            continue;
        }
        writeNumber(list.column(column).key, list.columnWidth(column));
        write(text::fromNumber(list.columnPosition(column)), list.column(column).key);
    }
    bool sorted = list.sortColumn() >= 0;
    write("SortColumn", sorted ? list.column(list.sortColumn()).key : "");
    writeNumber("SortOrder", int(list.sortOrder()));
    write("Set", "1");
    suite.common.WriteIniValues(entries, section, suite.config.ColIniFile());
}

void LoadFormLayout(const Suite& suite, Window& window, ListView& list, std::string_view section, Columns columns)
{
    if (columns == Columns::reset)
        resetColumns(list);
    Stored stored{suite, section};
    if (stored.value("Set") != "1")
        return;
    restoreWindow(stored, window);
    if (columns == Columns::restore || columns == Columns::restoreWidths)
        restoreColumns(stored, list, columns == Columns::restore);
}
