#include "main/commands/Commands.h"

#include "main/Program.h"
#include "main/hooks/Hooks.h"
#include "shared/alerts/Alerts.h"
#include "shared/settings/Suite.h"

void plugInCommands(Program& program)
{
    Hooks& hooks = program.hooks;
    hooks.menus.add({{0, "mnuIntra", "Intra"}, placeFor("mnuSimulate")});
    hooks.menus.add({{0, "mnuAdmin2", "Admin2", {.visible = [&] { return program.suite.config.AdminUser; }}},
                     placeFor("mnuUnitTest")});
}
