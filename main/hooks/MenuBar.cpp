#include "main/hooks/MenuBar.h"

#include "platform/text/Error.h"

using desktop::MenuLine;
using desktop::MenuLines;

namespace {

constexpr int placeDepth = -1;

constexpr std::string_view menusOfTheBar[] = {
    "mnuFile",         "mnuRefresh",   "mnuColumn",  "mnuFilter",     "mnuDB",        "mnuIntra",
    "mnuScan",         "mnuChart",     "mnuBar",     "mnuExcel",      "mnuFavoriteS", "mnuAlerts",
    "mnuNotification", "mnutradebook", "mnuHistory", "mnuBrowser",    "mnuFeed",      "mnuFeeder",
    "mnuAdmin",        "mnuAdmin2",    "mnuHelp",    "mnuRightClick",
};

void fillPlace(const std::string& name, std::map<std::string, MenuLines>& unplaced, MenuLines& all)
{
    auto part = unplaced.extract(name);
    if (!part)
        return;
    for (const MenuLine& line : part.mapped()) {
        if (line.depth == placeDepth)
            fillPlace(line.name, unplaced, all);
        else
            all.push_back(line);
    }
}

}

MenuLine placeFor(std::string_view name)
{
    return {placeDepth, name, ""};
}

void MenuBar::add(const MenuLines& lines)
{
    if (!m_parts.emplace(lines.at(0).name, lines).second)
        throw Error(errors::duplicateKey, "there is a menu entry " + lines[0].name + " already");
}

MenuLines MenuBar::lines() const
{
    auto unplaced = m_parts;
    MenuLines all;
    for (std::string_view menu : menusOfTheBar)
        fillPlace(std::string(menu), unplaced, all);
    if (!unplaced.empty())
        throw Error(errors::undefinedName, "no menu has a place for " + unplaced.begin()->first);
    return all;
}
