#include "barchart/chart/Levels.h"

#include <algorithm>

#include "platform/text/Numbers.h"
#include "shared/alerts/StoredAlerts.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Script.h"

namespace barchart {

namespace {

using S = ScriptFields;
using namespace colors;

/// The charts that show a level, by their minutes.
enum Charts : unsigned {
    at2 = 1,
    at5 = 2,
    at15 = 4,
    keptAt15 = 8, // even while the indicator lines are hidden
};

struct Plain {
    unsigned charts;
    std::string_view code;
    double S::*price;
    Color color;
    std::string_view tip;
    std::string_view suffix = "";
};
constexpr Plain plainLevels[] = {
    {at2, "R1", &S::dR1, brightGreen, "daily R1"},
    {at2, "R2", &S::dR2, grayText, "daily R2"},
    {at5, "dR2", &S::dR2, grayText, "daily R2"},
    {at2, "S1", &S::dS1, red, "daily S1"},
    {at2 | at5, "S2", &S::dS2, grayText, "daily S2"},
    {at2, "LDC", &S::dClose, orange, "Last Day Close"},
    {at2, "Open", &S::dOpen, blue, "Todays Open"},
    {at15, "LWC", &S::wClose, orange, "Last Week Close"},
    {at15, "wOpen", &S::wOpen, blue, "weekly Open"},
    {at2 | at5 | at15, "wR2", &S::wR2, grayText, "weekly R2"},
    {at2 | at5 | at15, "wR1", &S::wR1, brightGreen, "weekly R1"},
    {at2 | at5 | at15, "wS1", &S::wS1, red, "weekly S1"},
    {at2 | at5 | at15, "wS2", &S::wS2, grayText, "weekly S2"},
    {at2, "LDH", &S::dLDH, grayText, "Last Day High"},
    {at2, "LDL", &S::dLDL, grayText, "Last Day Low"},
    {at2 | at5 | at15, "LWH", &S::wLDH, grayText, "Last Week High"},
    {at2 | at5 | at15, "LWL", &S::wLDL, grayText, "Last Week Low"},
    {at2, "Pi", &S::dPi, grayText, "daily Pivot"},
    {at2 | at5 | at15, "wPi", &S::wPi, grayText, "weekly Pivot"},
    {at5, "dCCP", &S::dCCP, grayText, "daily Call Change Price"},
    {at5, "wCCP", &S::wCCP, grayText, "weekly Call Change Price"},
    {at2 | at5, "BP", &S::BP, brightGreen, "intra Buy Price", " *****"},
    {at2 | at5, "SP", &S::SP, red, "intra Sell Price", " *****"},
    {at2, "LMH", &S::LMH, brightGreen, "Last Month High"},
    {keptAt15, "LMH", &S::LMH, brightGreen, " Last Month High"},
    {at2 | keptAt15, "LML", &S::LML, red, "Last Month Low"},
};

struct Average {
    unsigned charts;
    std::string_view code;
    double S::*price;
    int S::*days;
    std::string_view tip;
};
constexpr Average averages[] = {
    {at2, "5DMA", &S::d5DMA, &S::d5DMADays, "5 Day Moving Average"},
    {at2 | at5, "5DHMA", &S::d5DHMA, &S::d5DHMADays, "5 Day High Moving Average"},
    {at2 | at5, "20DMA", &S::d20DMA, &S::d20DMADays, "20 Day Moving Average"},
    {at2 | at15, "5WLMA", &S::w5DLMA, &S::w5DLMADays, "5 Week Low Moving Average"},
    {at2 | at5 | at15, "5WMA", &S::w5DMA, &S::w5DMADays, "5 Week Moving Average"},
    {at2 | at5 | at15, "5WHMA", &S::w5DHMA, &S::w5DHMADays, "5 Week High Moving Average"},
    {at5, "20WMA", &S::w20DMA, &S::w20DMADays, "20 Week Movving Average"},
    {at15, "20WMA", &S::w20DMA, &S::w20DMADays, "20 Week Moving Average"},
};

struct CallPrice {
    unsigned charts;
    std::string_view code;
    double S::*price;
    std::string S::*call;
    std::string S::*days;
    std::string_view tip;
};
constexpr CallPrice callPrices[] = {
    {at2, "CP", &S::dCP, &S::dCall, &S::dCdays, "daily Call Price"},
    {at2 | at5, "wCP", &S::wCP, &S::wCall, &S::wCdays, "weekly Call Price"},
};

constexpr int bands[] = {4, -4, -6, 6, -7, 7}; // percent around the last day's close

unsigned chartOf(int interval, bool hidden)
{
    if (interval == 15)
        return hidden ? keptAt15 : at15 | keptAt15;
    if (hidden)
        return 0;
    return interval == 2 ? at2 : interval == 5 ? at5 : 0u;
}

void addIndicators(std::vector<Level>& levels, const S& record, unsigned chart)
{
    const auto add = [&](std::string code, double price, Color color, std::string_view tip,
                         std::string_view suffix = "") {
        levels.push_back(
            {price, code.append(" - ").append(text::fromNumber(price)).append(suffix), color, std::string(tip)});
    };
    for (const Plain& row : plainLevels) {
        if (row.charts & chart)
            add(std::string(row.code), record.*row.price, row.color, row.tip, row.suffix);
    }
    for (const Average& row : averages) {
        const int days = record.*row.days;
        if (row.charts & chart)
            add(std::string(row.code) + "(" + text::format(days, text::Pattern::twoDigits) + ")", record.*row.price,
                days < 0 ? brightGreen : red, row.tip);
    }
    for (const CallPrice& row : callPrices) {
        const std::string& call = record.*row.call;
        if (row.charts & chart)
            add(std::string(row.code) + " " + call + "(" + record.*row.days + ")", record.*row.price,
                call == "Buy" ? brightGreen : red, row.tip);
    }
    if (!(chart & at2))
        return;
    for (int percent : bands) {
        const std::string code = (percent > 0 ? "+" : "") + std::to_string(percent) + "%";
        const double price = text::round2(record.dClose * (100 + percent) / 100);
        levels.push_back({price, code + " - " + text::fixed(price, 2), percent > 0 ? brightGreen : red, code});
    }
}

}

std::vector<Level> alertLevels(const Suite& suite, const std::string& name)
{
    std::vector<Level> levels;
    for (const Alert& alert : storedAlerts(suite, name)) {
        const std::string price = text::fromNumber(alert.Price);
        levels.push_back(
            {alert.Price, "Alert - " + price + " **", orange, price + " - " + alert.Text2, Level::Kind::alert});
    }
    return levels;
}

std::vector<Level> levelsOf(LevelSources sources)
{
    const Scale& scale = sources.scale;
    const unsigned chart = chartOf(sources.interval, sources.hidden);
    std::vector<Level> levels;
    const auto addNumber = [&](double price, Color color, Level::Kind kind) {
        levels.push_back({price, text::fixed(price, 2), color, text::fixed(price, 2), kind});
    };
    if (sources.interval != 2 && sources.interval != 5) {
        for (double price : sources.grid)
            addNumber(price, silver, Level::Kind::grid);
    } else if (!sources.hidden) {
        addNumber(scale.dMaxPrice, silver, Level::Kind::edge);
        addNumber(scale.dMinPrice, ground, Level::Kind::edge);
    }
    addIndicators(levels, sources.record, chart);
    std::ranges::move(sources.alerts, std::back_inserter(levels));

    // A price of 0 is a level that doesn't exist yet, or an alert that is not about a price.
    std::erase_if(levels, [&](const Level& level) {
        return !(level.price > 0 && level.price >= scale.dMinPrice && level.price <= scale.dMaxPrice);
    });
    std::ranges::stable_sort(levels, {}, &Level::price);
    return levels;
}

}
