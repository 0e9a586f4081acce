#include "shared/windows/list/StockMenus.h"

#include <memory>
#include <span>

#include "shared/launch/Calls.h"
#include "shared/launch/StockActions.h"

using desktop::MenuLine;
using desktop::MenuLines;

namespace {

struct Interval {
    std::string_view caption;
    int number = 0;
};

constexpr Interval separator{"-"};
constexpr Interval daily{"DAILY", interval::daily};
constexpr Interval weekly{"WEEKLY", interval::weekly};

constexpr Interval barIntervals[] = {
    {"02 MIN", 2}, {"05 MIN", 5}, {"15 MIN", 15}, separator, daily, weekly, separator, {"TradingView", Calls::webChart},
};
constexpr Interval tableIntervals[] = {
    {"15 MIN", 15}, {"05 MIN", 5}, {"02 MIN", 2}, separator,
    daily,          weekly,        separator,     {"DMA - TRACKER", Calls::movingAverages},
};

/// What the lines of one menu act on.
struct Target {
    std::shared_ptr<const StockActions> actions;
    CurrentStock stock;

    MenuLine line(int depth, const std::string& name, std::string_view caption, std::string_view tag) const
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

MenuLines intervalMenu(const MenuLine& top, std::span<const Interval> intervals, std::string_view (*tagOf)(int),
                       const Target& target, const IntervalMenu& menu)
{
    MenuLines lines{top};
    for (auto [caption, number] : intervals) {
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
        lines.push_back(target.line(1, "mnurClick" + std::string(tag), caption, tag));
    return lines;
}

MenuLines BuildBarMenu(const StockActions& actions, CurrentStock stock, IntervalMenu menu)
{
    return intervalMenu({menu.depth, "mnuBar", "&Bar"}, barIntervals, StockActions::barTag,
                        {std::make_shared<StockActions>(actions), std::move(stock)}, menu);
}

MenuLines BuildExcelMenu(const StockActions& actions, CurrentStock stock, IntervalMenu menu)
{
    return intervalMenu({menu.depth, "mnuExcel", "&Excel"}, tableIntervals, StockActions::tableTag,
                        {std::make_shared<StockActions>(actions), std::move(stock)}, menu);
}
