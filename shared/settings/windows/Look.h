#pragma once
// How everything around the lists looks: menus, buttons, dialogs.

class Suite;

/// Gives all windows of the program dark colours when the market watch has a dark background, else light ones. Called
/// when the program starts, and again after the market watch got other colours.
void ApplyLook(const Suite& suite);
