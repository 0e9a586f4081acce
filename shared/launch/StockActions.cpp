#include "shared/launch/StockActions.h"

#include <algorithm>
#include <optional>

#include "platform/text/Error.h"
#include "shared/launch/Calls.h"
#include "shared/settings/Suite.h"
#include "shared/stock/BarFrame.h"
#include "shared/stock/Scripts.h"

namespace {

using Start = void (*)(Suite& suite, Scripts& scripts, std::string_view name, int interval);

void bars(Suite& suite, Scripts& scripts, std::string_view name, int interval)
{
    Calls(suite, scripts).Wendle(name, interval);
}

void table(Suite& suite, Scripts& scripts, std::string_view name, int interval)
{
    Calls(suite, scripts).Oxa(name, interval, "Settings");
}

template <void (Calls::*start)(std::string_view)>
void call(Suite& suite, Scripts& scripts, std::string_view name, int)
{
    (Calls(suite, scripts).*start)(name);
}

template <void (Configuration::*open)(std::string_view)>
void page(Suite& suite, Scripts&, std::string_view name, int)
{
    (suite.config.*open)(name);
}

enum class Offered {
    always,
    withYahoo, // greyed while the quote service isn't in use: minute bars come from there
    onRequest, // hidden until a program shows it
};

struct Action {
    std::string caption; // empty: in no right-click menu; other menus and double clicks use the tag
    std::string tag;
    Start start = nullptr; // null: the program or the window gives the row its function
    Offered offered = Offered::always;
    int interval = 0; // of a chart
};

const Action separator{"-"};

/// The rows behind those of the charts.
const Action otherActions[] = {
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

/// One kind of chart in each interval.
void addCharts(std::vector<Action>& all, const std::string& kind, std::string (*tagOf)(int interval), Start start)
{
    for (const BarFrame& frame : chartFrames)
        all.push_back({kind + frame.caption(), tagOf(frame.interval), start,
                       isIntraday(frame.interval) ? Offered::withYahoo : Offered::always, frame.interval});
    all.push_back(separator);
}

std::vector<Action> allActions()
{
    std::vector<Action> all;
    addCharts(all, "Bar - ", StockActions::barTag, bars);
    addCharts(all, "Excel - ", StockActions::tableTag, table);
    all.insert(all.end(), std::begin(otherActions), std::end(otherActions));
    return all;
}

const std::vector<Action> actions = allActions();

constexpr int alertDays = 5;

std::optional<std::size_t> placeOf(std::string_view tag)
{
    const auto found = std::ranges::find(actions, tag == "DEFAULT" ? "B2" : tag, &Action::tag);
    if (tag.empty() || found == actions.end())
        return {};
    return found - actions.begin();
}

Task<void> started(const Action* action, Suite* suite, Scripts* scripts, std::string name)
{
    action->start(*suite, *scripts, name, action->interval);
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

/// "5" for five minutes, "D" and "W".
std::string shortName(int interval)
{
    return isIntraday(interval) ? std::to_string(interval) : intervalText(interval).substr(0, 1);
}

}

StockActions::StockActions(Suite& suite, Scripts& scripts) : m_suite(&suite), m_scripts(&scripts)
{
    for (const Action& action : actions) {
        Row& row = m_rows.emplace_back();
        row.visible = !action.caption.empty() && action.offered != Offered::onRequest;
        if (action.start)
            row.function = std::bind_front(started, &action, m_suite, m_scripts);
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
        if (!m_rows[i].visible || (m_rows[i].enabled && !m_rows[i].function))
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

std::string StockActions::barTag(int interval)
{
    return interval == Calls::webChart ? "TRADINGVIEW" : "B" + shortName(interval);
}

std::string StockActions::tableTag(int interval)
{
    return interval == Calls::movingAverages ? "DMAOXA" : "E" + shortName(interval);
}
