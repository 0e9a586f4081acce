#pragma once
// The window whose rows the code-filter editor narrows. Formulas come as `Scripts::FormatScript` rewrote them, and are
// known to compile; one may still fail on a single stock.

#include <functional>
#include <string>
#include <vector>

namespace desktop {
class Window;
struct Key;
}

struct FilterHost {
    /// Makes this the host's only formula.
    std::function<void(std::string code)> AddFreeScript;
    /// Filters the rows with what the host has now.
    std::function<void()> ApplyFilter;

    /// The window that these functions refer to, if there is one: the editor closes with it.
    desktop::Window* window = nullptr;

    // A host may leave out the functions below.

    /// Takes formulas that must all hold. Without it they come through `AddFreeScript`, joined into one.
    std::function<void(std::vector<std::string> codes)> SQLScripts;
    std::function<void()> RemoveAllFilters;
    /// Gets the keys with Ctrl that the formula box has no use for.
    std::function<void(desktop::Key& key)> KeyDown;
};
