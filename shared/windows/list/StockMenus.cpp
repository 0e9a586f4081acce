#include "shared/windows/list/StockMenus.h"

#include <algorithm>
#include <memory>

#include "shared/launch/Calls.h"
#include "shared/launch/StockActions.h"
#include "shared/stock/BarFrame.h"

using desktop::MenuLine;
using desktop::MenuLines;

namespace {

struct Interval {
    std::string caption;
    int number = 0;
};

const Interval separator{"-"};

/// The lines of an interval menu: minutes, then days and weeks, then `last`, which is no interval of bars.
std::vector<Interval> intervalsAnd(Interval last, bool longMinutesFirst = false)
{
    std::vector<Interval> minutes, others{separator};
    for (const BarFrame& frame : chartFrames)
        (isIntraday(frame.interval) ? minutes : others).push_back({frame.caption(), frame.interval});
    if (longMinutesFirst)
        std::ranges::reverse(minutes);
    others.insert(others.end(), {separator, last});
    minutes.insert(minutes.end(), others.begin(), others.end());
    return minutes;
}

/// What the lines of one menu act on.
struct Target {
    std::shared_ptr<const StockActions> actions;
    CurrentStock stock;

    MenuLine line(int depth, const std::string& name, std::string_view caption, const std::string& tag) const
    {
        if (caption == "-")
            return {depth, "", caption};
        return {depth,
                name,
                caption,
                [*this, tag] { return actions->RightClick(stock(), tag); },
                {.enabled = [actions = actions, tag] { return actions->isEnabled(tag); }}};
    }
};

MenuLines intervalMenu(const MenuLine& top, const std::vector<Interval>& intervals, std::string (*tagOf)(int),
                       const Target& target, const IntervalMenu& menu)
{
    MenuLines lines{top};
    for (const auto& [caption, number] : intervals) {
        lines.push_back(target.line(top.depth + 1, top.name + std::to_string(number), caption, tagOf(number)));
        if (menu.onChoice && number != separator.number)
            lines.back().action = [onChoice = menu.onChoice, number] { return onChoice(number); };
    }
    lines[1].shortcut = menu.shortcut;
    return lines;
}

}

MenuLines BuildRightClickMenu(const StockActions& actions, CurrentStock stock)
{
    const Target target{std::make_shared<StockActions>(actions), std::move(stock)};
    MenuLines lines{{0, "mnuRightClick", ""}};
    for (auto [caption, tag] : actions.menu())
        lines.push_back(target.line(1, "mnurClick" + std::string(tag), caption, std::string(tag)));
    return lines;
}

MenuLines BuildBarMenu(const StockActions& actions, CurrentStock stock, IntervalMenu menu)
{
    return intervalMenu({menu.depth, "mnuBar", "&Bar"}, intervalsAnd({"TradingView", Calls::webChart}),
                        StockActions::barTag, {std::make_shared<StockActions>(actions), std::move(stock)}, menu);
}

MenuLines BuildExcelMenu(const StockActions& actions, CurrentStock stock, IntervalMenu menu)
{
    return intervalMenu({menu.depth, "mnuExcel", "&Excel"},
                        intervalsAnd({"DMA - TRACKER", Calls::movingAverages}, true), StockActions::tableTag,
                        {std::make_shared<StockActions>(actions), std::move(stock)}, menu);
}
