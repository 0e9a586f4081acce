#pragma once

#include "platform/events/Task.h"

class Program;

/// The menus that several subsystems share, and the entries, words and keys that only start another program or show a
/// page.
void plugInCommands(Program& program);

// The scans, of the stocks that are listed.

Task<void> ScannerIndicators(Program& program);
Task<void> ScanWendle(Program& program);
