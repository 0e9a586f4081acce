#include "shared/windows/list/FormLayout.h"

#include <algorithm>

#include "platform/desktop/ListView.h"
#include "platform/desktop/Window.h"
#include "shared/settings/IniSection.h"
#include "shared/settings/Suite.h"
#include "shared/windows/list/ColumnProfile.h"

using desktop::ListView;
using desktop::SortOrder;
using desktop::Window;
using desktop::WindowState;

namespace {

// A window comes back no further left or up than this, in twips, so that its title can be reached.
constexpr double leftmost = 200;
constexpr double topmost = 1000;

void restoreSorting(const IniSection& stored, ListView& list)
{
    if (int column = list.findColumn(stored.value("SortColumn")); column >= 0)
        list.sort(column, stored.value("SortOrder") == "1" ? SortOrder::descending : SortOrder::ascending);
}

}

files::IniEntries placeEntries(const Window& window)
{
    if (!window.isVisible())
        return {}; // A hidden window has no frame, and its place is no longer the one that the user gave it.
    if (window.state() != WindowState::normal)
        return {{"WindowState", "2"}}; // A minimised window comes back maximised.
    return {{"Left", text::fromNumber(window.Left())},
            {"Top", text::fromNumber(window.Top())},
            {"Height", text::fromNumber(window.Height())},
            {"Width", text::fromNumber(window.Width())},
            {"WindowState", "0"}};
}

void restorePlace(Window& window, const std::string& section, const std::string& file)
{
    const IniSection stored(file, section);
    // A stored text that is no number changes nothing.
    auto apply = [&](std::string_view key, std::string_view missing, auto set) {
        if (auto number = text::number(stored.value(key, missing)))
            set(*number);
    };
    WindowState state = stored.value("WindowState") == "2" ? WindowState::maximized : WindowState::normal;
    if (state == WindowState::maximized && window.state() == state)
        return;
    // A maximised window gets its normal place too, for the day when it is no longer maximised.
    window.setState(WindowState::normal);
    apply("Left", "4000", [&](double left) { window.Left(std::max(left, leftmost)); });
    apply("Top", "4000", [&](double top) { window.Top(std::max(top, topmost)); });
    apply("Height", "10000", [&](double height) { window.Height(height); });
    apply("Width", "10000", [&](double width) { window.Width(width); });
    window.setState(state);
}

void SaveFormLayout(const Suite& suite, const Window& window, const ListView& list, const std::string& section)
{
    files::IniEntries entries = placeEntries(window);
    entries.emplace_back("SortColumn", list.sortColumn() >= 0 ? list.column(list.sortColumn()).key : "");
    entries.emplace_back("SortOrder", text::fromNumber(int(list.sortOrder())));
    SaveColumnProfile(suite, {section}, list, std::move(entries));
}

void LoadFormLayout(const Suite& suite, Window& window, ListView& list, const std::string& section, Columns columns)
{
    const IniSection stored(suite.config.ColIniFile(), section);
    if (stored.value("Set") != "1")
        return;
    restorePlace(window, section, suite.config.ColIniFile());
    switch (columns) {
    case Columns::restore:
        ApplyColumnProfile(suite, {section}, list);
        restoreSorting(stored, list);
        break;
    case Columns::restoreWidths:
        ApplyColumnProfile(suite, {section}, list, Apply::widths);
        break;
    case Columns::reset:
        ResetColumns(list, defaultColumnWidth);
        break;
    case Columns::keep:
        break;
    }
}

void KeepTitleOnScreen(Window& window)
{
    if (window.state() != WindowState::normal)
        return;
    if (window.Left() < 0)
        window.Left(0);
    if (window.Top() < 0)
        window.Top(0);
}
