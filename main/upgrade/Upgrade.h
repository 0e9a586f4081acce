#pragma once
// The upgrade: the maker's runner is fetched, checked and started, and replaces the programs.

#include <functional>
#include <string_view>

#include "platform/desktop/MenuLine.h"

class Program;

using UpgradeStatus = std::function<void(std::string_view text)>;

/// At the start: a newer version on the server must be taken. False when the program is to end: the runner has started,
/// the upgrade failed, or the user declined it.
Task<bool> CheckAndUpgradeBrackmoor(Program& program, UpgradeStatus showStatus);

/// The entry of the Help menu.
desktop::MenuLine upgradeLine(Program& program);
void plugInUpgrade(Program& program);
