#include "shared/settings/windows/StockMenus.h"

#include <span>
#include <string_view>

#include "platform/desktop/Menu.h"
#include "platform/desktop/Window.h"
#include "shared/settings/Suite.h"

namespace {

enum class Needs { nothing, yahoo }; // Minute bars come from there.

struct Entry {
    std::string_view caption;
    std::string_view tag;
    Needs needs = Needs::nothing;
    bool visible = true;
};

constexpr Entry separator{"-", ""};
constexpr Entry intervalSeparator{"-", "0"};

constexpr Entry rightClickEntries[] = {
    {"Bar - 02 MIN", "B2", Needs::yahoo},
    {"Bar - 05 MIN", "B5", Needs::yahoo},
    {"Bar - 15 MIN", "B15", Needs::yahoo},
    {"Bar - DAILY", "BD"},
    {"Bar - WEEKLY", "BW"},
    separator,
    {"Excel - 02 MIN", "E2", Needs::yahoo},
    {"Excel - 05 MIN", "E5", Needs::yahoo},
    {"Excel - 15 MIN", "E15", Needs::yahoo},
    {"Excel - DAILY", "ED"},
    {"Excel - WEEKLY", "EW"},
    separator,
    {"Excel - DMA TRACKER", "DMAOXA"},
    // Nothing answers these two; the numbers of the entries behind them stay.
    {"Excel - Brackmoor History  -  Daily", "HD", Needs::nothing, false},
    {"Excel - Brackmoor History  -  Weekly", "HW", Needs::nothing, false},
    separator,
    {"Excel - Indicators", "EI"},
    {"Excel - Gann Square Of 9", "EG"},
    separator,
    {"Alert - Add New", "AAN"},
    separator,
    {"tradebook - Buy", "BUY"},
    {"tradebook - Sell", "SELL"},
    separator,
    {"Delete - DB", "DDB"},
    separator,
    {"Open - In Screener", "SCREENER"},
    {"Open - In TradingView", "TRADINGVIEW"},
    {"Open - In Yahoo Finance", "YAHOOFINANCE"},
    {"Open - In Google Finance", "GOOGLEFINANCE"},
    separator,
    {"Open - Sticky", "STKY"},
};

constexpr Entry barEntries[] = {
    {"02 MIN", "2", Needs::yahoo},
    {"05 MIN", "5", Needs::yahoo},
    {"15 MIN", "15", Needs::yahoo},
    intervalSeparator,
    {"DAILY", "100"},
    {"WEEKLY", "200"},
    intervalSeparator,
    {"TradingView", "300"},
    // Only for a window that remembers a default interval.
    intervalSeparator,
    {"Set DAILY Default", "100"},
};
constexpr std::size_t setDefaultEntries = 2;

constexpr Entry excelEntries[] = {
    {"15 MIN", "15", Needs::yahoo},
    {"05 MIN", "5", Needs::yahoo},
    {"02 MIN", "2", Needs::yahoo},
    intervalSeparator,
    {"DAILY", "100"},
    {"WEEKLY", "200"},
    intervalSeparator,
    {"DMA - TRACKER", "DMAOXA"},
};

void build(const Suite& suite, desktop::Menus& menus, std::string_view group, std::span<const Entry> entries)
{
    int index = 0;
    for (const Entry& entry : entries) {
        desktop::MenuItem& item = index == 0 ? menus(group) : menus.addToGroup(group, index, entry.caption);
        item.setCaption(entry.caption);
        item.tag = entry.tag;
        item.setVisible(entry.visible);
        item.setEnabled(entry.needs == Needs::nothing || suite.config.useYahoo);
        ++index;
    }
}

}

void BuildRightClickMenu(const Suite& suite, desktop::Window& window)
{
    build(suite, window.menus(), "mnurClick", rightClickEntries);
}

void BuildIntervalMenus(const Suite& suite, desktop::Window& window, bool withSetDefault)
{
    std::span<const Entry> bars = barEntries;
    build(suite, window.menus(), "mnuBarXXMin", withSetDefault ? bars : bars.first(bars.size() - setDefaultEntries));
    build(suite, window.menus(), "mnuExcelXXMin", excelEntries);
}
