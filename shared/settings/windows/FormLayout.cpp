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
    auto read = [&](std::string_view key, std::string_view missing = "") {
        return suite.common.ReadIniValue(key, section, suite.config.ColIniFile(), missing);
    };
    // What is no number leaves its place or size as it is.
    auto apply = [&](std::string_view key, std::string_view missing, auto set) {
        if (auto value = text::number(read(key, missing)))
            set(*value);
    };

    if (columns == Columns::reset)
        resetColumns(list);
    if (read("Set") != "1")
        return;

    // A maximised window gets its normal place too, for the day when it is no longer maximised.
    window.setState(WindowState::normal);
    apply("Left", "4000", [&](double left) { window.Left(std::max(left, leftmost)); });
    apply("Top", "4000", [&](double top) { window.Top(std::max(top, topmost)); });
    apply("Height", "10000", [&](double height) { window.Height(height); });
    apply("Width", "10000", [&](double width) { window.Width(width); });
    if (read("WindowState") == "2")
        window.setState(WindowState::maximized);
    if (columns != Columns::restore && columns != Columns::restoreWidths)
        return;

    // From the last one on, so that each column that moves leaves those behind it in their places.
    for (int position = list.columnCount(); position >= 1; --position) {
        std::string key = read(text::fromNumber(position));
        int column = key.empty() ? -1 : list.findColumn(key);
        if (column < 0)
            continue; // It was there in another version.
        if (columns == Columns::restore)
            list.setColumnPosition(column, position);
        apply(key, "900", [&](double width) { list.setColumnWidth(column, width); });
    }
    int sortColumn = list.findColumn(read("SortColumn"));
    if (columns == Columns::restore && sortColumn >= 0)
        list.sort(sortColumn,
                  read("SortOrder") == "1" ? desktop::SortOrder::descending : desktop::SortOrder::ascending);
}
