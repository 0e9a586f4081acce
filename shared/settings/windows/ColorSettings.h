#pragma once
// The font and the colours that a user gives each list. They stand in fox/Colors.ini, which all programs of the suite
// read; a section is named after the list's window, as a rule. "Default" is what the user's own default button stored,
// "Gray" a built-in look: light gray, or dark gray among dark windows.
//
//     m_colors = ApplyColorSettings(m_suite, "frmNotify", *lv);
//     ...
//     bool changed = co_await EditFontColors(m_suite, "frmNotify", this);
//     if (changed)
//         m_colors = ApplyColorSettings(m_suite, "frmNotify", *lv);

#include <string>
#include <string_view>

#include "platform/desktop/Colors.h"
#include "platform/desktop/ListView.h"
#include "platform/events/Task.h"

namespace desktop {
class Window;
}
class Suite;

/// What a window colours its cells with: figures that rose are green, those that fell red, marked names blue.
struct GridColors {
    desktop::Color BackColor = desktop::white;
    desktop::Color TextColor = desktop::black;
    desktop::Color GreenColor = desktop::rgb(0, 128, 0);
    desktop::Color RedColor = desktop::rgb(192, 0, 0);
    desktop::Color BlueColor = desktop::rgb(0, 0, 255);
    bool operator==(const GridColors&) const = default;
};

/// One section of the colours file.
struct ColorSettings {
    std::string FontName = "Calibri";
    int FontSize = 0; // 0 to 4: 8 to 12 points
    bool Bold = false;
    bool Italic = false;
    bool GridLines = false;
    GridColors colors;

    desktop::ListLook look() const;
    bool operator==(const ColorSettings&) const = default;
};

/// What is missing or can't be read has its default.
ColorSettings ReadColorSettings(const Suite& suite, std::string_view section);
void WriteColorSettings(const Suite& suite, std::string_view section, const ColorSettings& settings);

/// Gives the list its font, colours and grid lines; returns the colours for its cells.
GridColors ApplyColorSettings(const Suite& suite, std::string_view section, desktop::ListView& list);

/// Lets the user change a section. True when it was stored: then apply it again, and draw cells in the new colours.
Task<bool> EditFontColors(Suite& suite, std::string section, desktop::Window* owner = nullptr);
