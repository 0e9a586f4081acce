#pragma once
// Windows and their lists look as the user left them. Each has a section in fox/Columns.ini, named after the window,
// with a number or name behind it where there are several of a kind: "frmNotify", "frmAlertsManager2".

#include <string>

#include "platform/files/IniFile.h"

namespace desktop {
class ListView;
class Window;
}
class Suite;

/// Stores the state, place and size of a visible window, and the list's columns: widths, order and sorting.
/// An error when the file can't be written.
void SaveFormLayout(const Suite& suite, const desktop::Window& window, const desktop::ListView& list,
                    const std::string& section);

enum class Columns {
    restore,       // widths, order and sorting
    restoreWidths, // their order stays
    reset,         // as they were added, each 900 wide; whatever was stored
    keep,          // only the window
};

/// Puts the window, and then the list's columns, as they were stored. Without a stored layout both stay as they are.
void LoadFormLayout(const Suite& suite, desktop::Window& window, desktop::ListView& list, const std::string& section,
                    Columns columns = Columns::restore);

// The window's part of a layout, its state, place and size, for a document that keeps its own. Nothing for a hidden
// one.

files::IniEntries placeEntries(const desktop::Window& window);
void restorePlace(desktop::Window& window, const std::string& section, const std::string& file);

/// For onResize: a window that has grown beyond the left or the upper edge of the screen comes back.
void KeepTitleOnScreen(desktop::Window& window);
