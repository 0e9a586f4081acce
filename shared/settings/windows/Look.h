#pragma once
// How everything around the lists looks: menus, buttons, dialogs.

class Suite;

/// Gives the program's windows the market watch's own colours, so that a dark list doesn't stand in a light window.
/// Called when the program starts, and again after those colours changed.
void ApplyLook(const Suite& suite);
