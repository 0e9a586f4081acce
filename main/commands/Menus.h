#pragma once
// One function a menu, for `plugInCommands`.

#include "platform/desktop/MenuLine.h"

class Program;

// ProgramMenus.cpp: entries that start other programs.
desktop::MenuLines fileLines(Program& program);
desktop::MenuLines dbMenu(Program& program);
desktop::MenuLines intraMenu(Program& program);
desktop::MenuLines scanMenu(Program& program);
desktop::MenuLines smartAlertsLines(Program& program);
desktop::MenuLines historyMenu(Program& program);
desktop::MenuLines feedMenu(Program& program);
desktop::MenuLines feederMenu(Program& program);

// AdminMenus.cpp
desktop::MenuLines adminMenu(Program& program);
desktop::MenuLines admin2Menu(Program& program);

// PageMenus.cpp
desktop::MenuLines linksMenu(Program& program);
desktop::MenuLines helpMenu(Program& program);

// Themes.cpp
desktop::MenuLines themeMenu(Program& program);

/// ChartMenus.cpp: the Bar and Excel menus, with the double click and the keys that open charts.
void plugInChartMenus(Program& program);
