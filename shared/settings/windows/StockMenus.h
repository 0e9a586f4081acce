#pragma once
// The menus that every window with a list of stocks shares. The window brings the first entry of each group, whose
// caption and tag are replaced; its click handler acts on the tag of the chosen entry:
//
//     menus().add({{0, "mnuBar", "&Bar"},   {1, "mnuBarXXMin", "02 MIN"},
//                  {0, "mnuExcel", "&Excel"}, {1, "mnuExcelXXMin", "15 MIN"},
//                  {0, "mnuRightClick", ""},  {1, "mnurClick", "Chart"}});
//     BuildIntervalMenus(m_suite, *this);
//     BuildRightClickMenu(m_suite, *this);
//     menus().onClick("mnurClick", [this](desktop::MenuItem& item) { act(item.tag); });

namespace desktop {
class Window;
}
class Suite;

/// Fills the group `mnurClick`. Its tags are action words such as "B15" or "STKY"; "BUY" and "SELL" are the window's
/// own business.
void BuildRightClickMenu(const Suite& suite, desktop::Window& window);

/// Fills `mnuBarXXMin` and `mnuExcelXXMin`. Their tags are intervals: 2, 5 and 15 minutes, 100 daily, 200 weekly, 300
/// the chart in the web; and "DMAOXA" for the tracker of moving averages.
void BuildIntervalMenus(const Suite& suite, desktop::Window& window, bool withSetDefault = false);
