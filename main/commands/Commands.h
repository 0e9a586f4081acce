#pragma once

class Program;

/// The menus that several subsystems share, and the entries, words and keys that only start another program or show a
/// page.
void plugInCommands(Program& program);
