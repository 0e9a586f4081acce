#include "shared/launch/StockActions.h"

#include <algorithm>
#include <optional>

#include "platform/text/Error.h"
#include "shared/launch/Calls.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

namespace {

using Start = void (*)(Suite& suite, Scripts& scripts, std::string_view name);

template <int interval>
void bars(Suite& suite, Scripts& scripts, std::string_view name)
{
    Calls(suite, scripts).Wendle(name, interval);
}

template <int interval>
void table(Suite& suite, Scripts& scripts, std::string_view name)
{
    Calls(suite, scripts).Oxa(name, interval, "Settings");
}

template <void (Calls::*start)(std::string_view)>
void call(Suite& suite, Scripts& scripts, std::string_view name)
{
    (Calls(suite, scripts).*start)(name);
}

template <void (Configuration::*open)(std::string_view)>
void page(Suite& suite, Scripts&, std::string_view name)
{
    (suite.config.*open)(name);
}

enum class Offered {
    always,
    withYahoo, // else greyed: minute bars come from there
    onRequest, // hidden until a program shows it
};

struct Action {
    std::string_view caption; // empty: in no right-click menu; other menus and double clicks use the tag
    std::string_view tag;
    Start start = nullptr; // none: up to the program or the window
    Offered offered = Offered::always;
};

constexpr Action separator{"-", ""};

constexpr Action actions[] = {
    {"Bar - 02 MIN", "B2", bars<2>, Offered::withYahoo},
    {"Bar - 05 MIN", "B5", bars<5>, Offered::withYahoo},
    {"Bar - 15 MIN", "B15", bars<15>, Offered::withYahoo},
    {"Bar - DAILY", "BD", bars<interval::daily>},
    {"Bar - WEEKLY", "BW", bars<interval::weekly>},
    separator,
    {"Excel - 02 MIN", "E2", table<2>, Offered::withYahoo},
    {"Excel - 05 MIN", "E5", table<5>, Offered::withYahoo},
    {"Excel - 15 MIN", "E15", table<15>, Offered::withYahoo},
    {"Excel - DAILY", "ED", table<interval::daily>},
    {"Excel - WEEKLY", "EW", table<interval::weekly>},
    separator,
    {"Excel - DMA TRACKER", "DMAOXA", call<&Calls::DMAOXA>},
    separator,
    {"Excel - Indicators", "EI", call<&Calls::showIndicators>},
    {"Excel - Gann Square Of 9", "EG", call<&Calls::showGann>},
    separator,
    {"Chart - Tech", "PELMAR", call<&Calls::Pelmar>, Offered::onRequest},
    separator,
    {"Alert - Add New", "AAN"},
    separator,
    {"tradebook - Buy", "BUY"},
    {"tradebook - Sell", "SELL"},
    separator,
    {"Delete - DB", "DDB"},
    separator,
    {"Open - In Screener", "SCREENER", page<&Configuration::OpenInScreener>},
    {"Open - In TradingView", "TRADINGVIEW", page<&Configuration::OpenInTradingView>},
    {"Open - In Yahoo Finance", "YAHOOFINANCE", page<&Configuration::OpenInYahooFinance>},
    {"Open - In Google Finance", "GOOGLEFINANCE", page<&Configuration::OpenInGoogleFinance>},
    separator,
    {"Open - Sticky", "STKY", call<&Calls::OpenSticky>},

    {"", "GOOGLESEARCH", call<&Calls::openNews>},
    // The admin tool's end-of-day tables.
    {"", "EQDAY"},
    {"", "EQWEEK"},
    {"", "EQMONTH"},
    {"", "EQYEAR"},
};

constexpr int alertDays = 5;

std::optional<std::size_t> placeOf(std::string_view tag)
{
    const Action* found = std::ranges::find(actions, tag == "DEFAULT" ? "B2" : tag, &Action::tag);
    if (tag.empty() || found == std::end(actions))
        return {};
    return found - actions;
}

Task<void> started(Start start, Suite* suite, Scripts* scripts, std::string name)
{
    start(*suite, *scripts, name);
    co_return;
}

Task<void> alertAtHigh(StockActions::AddAlert addAlert, Scripts* scripts, std::string name)
{
    co_await addAlert(name, scripts->Item(name).dHigh, "", alertDays);
}

Task<void> run(StockActions::Function function, std::string name)
{
    if (function && !name.empty())
        co_await function(name);
}

std::string_view chartTag(int interval, std::string_view StockActions::Chart::*kind)
{
    const auto* chart = std::ranges::find(StockActions::charts, interval, &StockActions::Chart::interval);
    return chart == std::end(StockActions::charts) ? "" : chart->*kind;
}

}

StockActions::StockActions(Suite& suite, Scripts& scripts) : m_suite(&suite), m_scripts(&scripts)
{
    for (const Action& action : actions) {
        Row& row = m_rows.emplace_back();
        row.visible = !action.caption.empty() && action.offered != Offered::onRequest;
        if (action.start)
            row.function = std::bind_front(started, action.start, m_suite, m_scripts);
    }
}

Task<void> StockActions::RightClick(std::string name, std::string_view tag) const
{
    const std::optional<std::size_t> place = placeOf(tag);
    return run(place ? m_rows[*place].function : nullptr, std::move(name));
}

// --- Changing rows

StockActions::Row& StockActions::row(std::string_view tag)
{
    const std::optional<std::size_t> place = placeOf(tag);
    if (!place)
        throw Error(errors::invalidArgument, "No action " + std::string(tag));
    return m_rows[*place];
}

void StockActions::set(std::string_view tag, Function function)
{
    row(tag).function = std::move(function);
}

void StockActions::disable(std::initializer_list<std::string_view> tags)
{
    for (std::string_view tag : tags)
        row(tag).enabled = false;
}

void StockActions::hide(std::initializer_list<std::string_view> tags)
{
    for (std::string_view tag : tags)
        row(tag).visible = false;
}

void StockActions::show(std::initializer_list<std::string_view> tags)
{
    for (std::string_view tag : tags)
        row(tag).visible = true;
}

void StockActions::setAddAlert(AddAlert addAlert)
{
    set("AAN", std::bind_front(alertAtHigh, std::move(addAlert), m_scripts));
}

// --- Menus

std::vector<StockActions::Entry> StockActions::menu() const
{
    std::vector<Entry> entries;
    bool newGroup = false;
    for (std::size_t i = 0; i < m_rows.size(); ++i) {
        newGroup |= actions[i].tag.empty();
        if (!m_rows[i].visible || !m_rows[i].function)
            continue;
        if (std::exchange(newGroup, false) && !entries.empty())
            entries.push_back({separator.caption, separator.tag});
        entries.push_back({actions[i].caption, actions[i].tag});
    }
    return entries;
}

bool StockActions::isEnabled(std::string_view tag) const
{
    const std::optional<std::size_t> place = placeOf(tag);
    return place && m_rows[*place].function && m_rows[*place].enabled &&
           (actions[*place].offered != Offered::withYahoo || m_suite->config.useYahoo);
}

std::string_view StockActions::barTag(int interval)
{
    return interval == Calls::webChart ? "TRADINGVIEW" : chartTag(interval, &Chart::bars);
}

std::string_view StockActions::tableTag(int interval)
{
    return interval == Calls::movingAverages ? "DMAOXA" : chartTag(interval, &Chart::table);
}
