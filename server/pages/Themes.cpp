// How the suite's lists look: the maker's themes, and those that users stored.
//
// Rising and falling stay apart for everyone: the greens lean to blue and the reds to orange, which people who confuse
// red with green still tell from each other, and every colour is read easily on its background.

#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "server/pages/Pages.h"

namespace server {

namespace {

struct Theme {
    std::string_view name;
    int back; // red, green and blue, two digits each
    int text;
    int green;
    int red;
    int blue;
};

constexpr Theme themes[] = {
    {"Black", 0x1b2026, 0xd8dde3, 0x32c6a8, 0xff7c48, 0x82b6ff},
    {"Gray", 0xe4e7eb, 0x1e242b, 0x00634f, 0xa83200, 0x184f9f},
    {"White", 0xffffff, 0x20262d, 0x00735c, 0xc2410c, 0x1d5fbf},
};

/// Every window with a list that keeps its look in the colours file, and the look that new ones start from.
constexpr std::string_view windows[] = {
    "Default",         "frmGoogle",      "frmIndicators",  "frmGann",      "frmNotify",     "frmAlertsManager0",
    "frmMiTupka",      "frmSQLFilters",  "frmSQLTracker",  "frmTradeBook", "frmOxa3",       "frmAlertsManager2",
    "frmOxa4",         "frmScanResult",  "frmPercTracker", "frmBox",       "frmTracker",    "frmPaper",
    "frmFutures",      "frmHistory",     "frmMessenger",   "frmLinks",     "frmMiTupkaDef", "frmImportManager",
    "frmPercTracker2", "frmCallTracker",
};

/// The suite counts colours the other way round: red + 256 × green + 65536 × blue.
int colour(int rgb)
{
    return (rgb >> 16) | (rgb & 0xff00) | (rgb & 0xff) << 16;
}

std::string coloursFile(const Theme& theme)
{
    std::string file;
    const auto add = [&file](std::string_view key, std::string_view value) {
        file.append(key).append("=").append(value).append("\r\n");
    };
    for (const std::string_view window : windows) {
        file.append("[").append(window).append("]\r\n");
        add("FontName", "Calibri");
        add("FontSize", "3"); // 11 points: this font runs small
        add("Bold", "0");
        add("Italic", "0");
        add("GridLines", "0");
        add("BackColor", text::fromNumber(colour(theme.back)));
        add("TextColor", text::fromNumber(colour(theme.text)));
        add("GreenColor", text::fromNumber(colour(theme.green)));
        add("RedColor", text::fromNumber(colour(theme.red)));
        add("BlueColor", text::fromNumber(colour(theme.blue)));
    }
    return file;
}

}

Reply themePage(const Call& call)
{
    for (const Theme& theme : themes)
        if (text::equalNoCase(call.name, std::string(theme.name) + ".txt"))
            return {coloursFile(theme)};
    const std::string stored = call.site.stored(std::string(call.path));
    return stored.empty() ? notFound() : Reply{stored};
}

Reply storeThemePage(const Call& call)
{
    if (!call.user.mayStore(call.value("id")))
        return forbidden();
    call.site.store("theme/" + call.value("id"), decoded(call.data()));
    return {"OK"};
}

}
