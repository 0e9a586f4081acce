#include "shared/settings/windows/ColorSettings.h"

#include <algorithm>

#include "platform/text/Numbers.h"
#include "shared/settings/IniSection.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/Look.h"
#include "shared/settings/windows/frmFontColors.h"

namespace {

constexpr int smallestFont = 8; // points, at FontSize 0

constexpr GridColors darkGray{desktop::rgb(44, 51, 60), desktop::rgb(216, 221, 227), desktop::rgb(50, 198, 168),
                              desktop::rgb(255, 124, 72), desktop::rgb(130, 182, 255)};

desktop::Color colorOr(std::string_view text, desktop::Color missing)
{
    auto value = text::number(text);
    bool isColor = value && *value >= 0 && *value <= desktop::white;
    return isColor ? text::wholeInt(*value) : missing;
}

}

desktop::ListLook ColorSettings::look() const
{
    return {.fontName = FontName,
            .fontSize = double(smallestFont + FontSize),
            .bold = Bold,
            .italic = Italic,
            .gridLines = GridLines,
            .backColor = colors.BackColor,
            .textColor = colors.TextColor};
}

ColorSettings ReadColorSettings(const Suite& suite, std::string_view section)
{
    const IniSection stored(suite.config.ColorsIniFile(), section);
    auto read = [&](std::string_view key) { return stored.value(key); };
    ColorSettings settings;
    if (std::string_view name = read("FontName"); !name.empty())
        settings.FontName = name;
    settings.FontSize = int(std::clamp(text::leadingNumber(read("FontSize")), 0.0, 64.0));
    settings.Bold = text::flag(read("Bold"));
    settings.Italic = text::flag(read("Italic"));
    settings.GridLines = text::flag(read("GridLines"));
    GridColors& colors = settings.colors;
    colors.BackColor = colorOr(read("BackColor"), colors.BackColor);
    colors.TextColor = colorOr(read("TextColor"), colors.TextColor);
    // Older files have the green and the red under these names.
    colors.GreenColor = colorOr(read("GreenColor"), colorOr(read("UpColor"), colors.GreenColor));
    colors.RedColor = colorOr(read("RedColor"), colorOr(read("DownColor"), colors.RedColor));
    colors.BlueColor = colorOr(read("BlueColor"), colors.BlueColor);
    return settings;
}

void WriteColorSettings(const Suite& suite, std::string_view section, const ColorSettings& settings)
{
    const GridColors& colors = settings.colors;
    files::writeIni(suite.config.ColorsIniFile(), section,
                    {{"FontName", settings.FontName},
                     {"FontSize", text::fromNumber(settings.FontSize)},
                     {"Bold", settings.Bold ? "1" : "0"},
                     {"Italic", settings.Italic ? "1" : "0"},
                     {"GridLines", settings.GridLines ? "1" : "0"},
                     {"BackColor", text::fromNumber(colors.BackColor)},
                     {"TextColor", text::fromNumber(colors.TextColor)},
                     {"GreenColor", text::fromNumber(colors.GreenColor)},
                     {"RedColor", text::fromNumber(colors.RedColor)},
                     {"BlueColor", text::fromNumber(colors.BlueColor)}});
}

GridColors ApplyColorSettings(const Suite& suite, std::string_view section, desktop::ListView& list)
{
    if (section == "Gray") { // for lists in dialogs
        const bool dark = isLookDark();
        const GridColors colors = dark ? darkGray : GridColors();
        list.setLook({.fontSize = 12,
                      .bold = true,
                      .backColor = dark ? colors.BackColor : desktop::rgb(192, 192, 192),
                      .textColor = colors.TextColor});
        return colors;
    }
    ColorSettings settings = ReadColorSettings(suite, section);
    list.setLook(settings.look());
    return settings.colors;
}

Task<bool> EditFontColors(Suite& suite, std::string section, desktop::Window* owner)
{
    frmFontColors dialog(suite);
    dialog.LoadMe(std::move(section));
    co_await dialog.showDialog(owner);
    co_return dialog.OKClicked;
}
