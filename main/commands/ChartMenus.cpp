// The ways from the current row to its charts: the Bar and Excel menus, the double click, and keys.

#include <algorithm>

#include "main/commands/Lines.h"
#include "main/commands/Menus.h"
#include "main/hooks/Hooks.h"
#include "main/launcher/Charts.h"
#include "shared/launch/StockActions.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/list/StockMenus.h"

namespace {

/// With so many stocks a double click opens the company's chart in the browser.
constexpr int manyStocks = 300;

struct BarIntervals {
    int BarChartInterval = interval::daily; // of a double click
    int lastChosen = interval::daily;       // in the menu, which offers it as the double click's default
};

int shortestInterval(const Program& program)
{
    return program.suite.config.useYahoo ? 2 : interval::daily;
}

Task<void> doubleClick(Program& program, int interval)
{
    Suite& suite = program.suite;
    const std::string name = program.watch().selectedName();
    if (program.scripts.Count() < manyStocks)
        co_await LaunchBarChart(program, name, interval);
    else if (!name.empty())
        suite.common.OpenInBrowser(suite.config.setting(defaults::Screener) + "company/" + Common::URLEncode(name) +
                                   "/consolidated/#chart");
}

desktop::MenuLines barMenu(Program& program, const std::shared_ptr<BarIntervals>& intervals)
{
    auto choose = [&program, intervals](int interval) {
        const std::string name = program.watch().selectedName();
        if (!name.empty())
            intervals->lastChosen = interval;
        return LaunchBarChart(program, name, interval);
    };
    desktop::MenuLines lines = BuildBarMenu(program.actions, {}, {.shortcut = "Ctrl+B", .onChoice = choose});
    auto offer = [intervals, lines] {
        auto chosen =
            std::ranges::find(lines, "mnuBar" + std::to_string(intervals->lastChosen), &desktop::MenuLine::name);
        return "Set " + chosen->caption + " Default";
    };
    auto setDefault = [&program, intervals, offer] {
        intervals->BarChartInterval = intervals->lastChosen;
        program.watch().ShowMessage(offer());
    };
    lines.push_back(separator());
    lines.push_back({1, "mnuBarDefault", "", setDefault, {.caption = offer}});
    return lines;
}

}

void plugInChartMenus(Program& program)
{
    Hooks& hooks = program.hooks;
    auto current = [&program] { return program.watch().selectedName(); };
    auto intervals = std::make_shared<BarIntervals>();
    hooks.opened.add([&program, intervals] { *intervals = {.BarChartInterval = shortestInterval(program)}; });

    hooks.menus.add(barMenu(program, intervals));
    hooks.menus.add(BuildExcelMenu(program.actions, current));
    hooks.doubleClick = [&program, intervals] { return doubleClick(program, intervals->BarChartInterval); };
    hooks.listKeys.push_back({desktop::keys::enter, 0, [&program, current] {
                                  return LaunchBarChart(program, current(), shortestInterval(program));
                              }});
    hooks.listKeys.push_back({'Y', desktop::keys::ctrl,
                              [&program, current] { return LaunchExcelChart(program, current(), interval::weekly); }});
}
