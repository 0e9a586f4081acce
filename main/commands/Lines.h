#pragma once
// What the menus of the main window are written with.

#include "main/Program.h"
#include "main/hooks/MenuBar.h"
#include "main/launcher/BrackmoorB.h"
#include "shared/launch/StockActions.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"

inline desktop::MenuLine separator(int depth = 1)
{
    return {depth, "", "-"};
}

inline desktop::MenuAction starts(Program& program, const BrackmoorB::Launch& launch, std::string argument = {})
{
    return [&program, &launch, argument] { return launch(program, argument); };
}

/// Does for the current row what the right-click menus have under that tag.
inline desktop::MenuAction forSelected(Program& program, std::string_view tag)
{
    return [&program, tag] { return program.actions.RightClick(program.watch().selectedName(), tag); };
}

/// For entries that need minute bars, which come from the quote service.
inline desktop::MenuState withMinutes(const Program& program)
{
    return {.enabled = [&program] { return program.suite.config.useYahoo; }};
}

inline desktop::MenuState forAdministrators(const Program& program)
{
    return {.visible = [&program] { return program.suite.config.AdminUser; }};
}

/// The address and the path, joined by exactly one "/".
std::string joined(std::string_view address, std::string_view path);
