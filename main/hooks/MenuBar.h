#pragma once
// The main window's menus, gathered from the folders that own their subjects. Lines go to the place that has the name
// of the first of them: each menu of the bar has one, and a menu keeps places for the lines of other folders.
//
//     hooks.menus.add({{0, "mnuFilter", "F&ilters"}, ..., placeFor("mnuSQLFilters")});
//     hooks.menus.add({{1, "mnuSQLFilters", "Code Filters", "F9", ...}, {1, "mnuSQLTrackers", ...}}); // elsewhere

#include <map>
#include <string>
#include <string_view>

#include "platform/desktop/MenuLine.h"

/// Stands for the lines that begin with that name, or for nothing.
desktop::MenuLine placeFor(std::string_view name);

class MenuBar
{
public:
    void add(const desktop::MenuLines& lines);

    /// All lines in their order. Lines that no menu has a place for are an error.
    desktop::MenuLines lines() const;

private:
    std::map<std::string, desktop::MenuLines> m_parts;
};
