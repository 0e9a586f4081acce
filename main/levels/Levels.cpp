#include "main/levels/Levels.h"

#include <algorithm>

#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "shared/stock/ScriptFields.h"

namespace {

using S = ScriptFields;
using enum PriceLevel::Scope;

struct Source {
    std::string_view label;
    double S::*value;
    std::string_view description;
    PriceLevel::Scope scope = both;
    int S::*days = nullptr; // these two follow the label
    std::string S::*call = nullptr;
};

constexpr Source indicators[] = {
    {"Price", &S::Price, "Current Market Price", both},
    {"dOPEN", &S::dOpen, "daily Open Price", daily},
    {"dHIGH", &S::dHigh, "daily High Price", daily},
    {"dLOW", &S::dLow, "daily Low Price", daily},
    {"dCLOSE", &S::dClose, "last day Close Price", daily},
    {"dPi", &S::dPi, "daily Pivot", daily},
    {"dR1", &S::dR1, "daily Resistance 1", daily},
    {"dR2", &S::dR2, "daily Resistance 2", daily},
    {"dS1", &S::dS1, "daily Support 1", daily},
    {"dS2", &S::dS2, "daily Support 2", daily},
    {"20DMA", &S::d20DMA, "20 day's Close Simple Moving Average", daily, &S::d20DMADays},
    {"5DMA", &S::d5DMA, "5 day's Close Simple Moving Average", daily, &S::d5DMADays},
    {"5DHMA", &S::d5DHMA, "5 day's High Simple Moving Average", daily, &S::d5DHMADays},
    {"5DLMA", &S::d5DLMA, "5 day's Low Simple Moving Average", daily, &S::d5DLMADays},
    {"dCCP", &S::dCCP, "daily Call Change Price", daily},
    {"dCP", &S::dCP, "daily Call Price", daily, nullptr, &S::dCall},
    {"52WH", &S::d52WH, "52 Week's High", both},
    {"52WL", &S::d52WL, "52 Week's Low", both},
    {"LDH", &S::dLDH, "Last Day High", daily},
    {"LDL", &S::dLDL, "Last Day Low", daily},
    {"wOPEN", &S::wOpen, "weekly Open Price", weekly},
    {"wHIGH", &S::wHigh, "weekly High Price", weekly},
    {"wLOW", &S::wLow, "weekly Low Price", weekly},
    {"wCLOSE", &S::wClose, "last week Close Price", weekly},
    {"wPi", &S::wPi, "weekly Pivot", weekly},
    {"wR1", &S::wR1, "weekly Resistance 1", weekly},
    {"wR2", &S::wR2, "weekly Resistance 2", weekly},
    {"wS1", &S::wS1, "weekly Support 1", weekly},
    {"wS2", &S::wS2, "weekly Support 2", weekly},
    {"20WMA", &S::w20DMA, "20 week's Close Simple Moving Average", weekly, &S::w20DMADays},
    {"5WMA", &S::w5DMA, "5 week's Close Simple Moving Average", weekly, &S::w5DMADays},
    {"5WHMA", &S::w5DHMA, "5 week's High Simple Moving Average", weekly, &S::w5DHMADays},
    {"5WLMA", &S::w5DLMA, "5 week's Low Simple Moving Average", weekly, &S::w5DLMADays},
    {"wCCP", &S::wCCP, "weekly Call Change Price", weekly},
    {"wCP", &S::wCP, "weekly Call Price", weekly, nullptr, &S::wCall},
    {"LWH", &S::wLDH, "Last Week High", weekly},
    {"LWL", &S::wLDL, "Last Week Low", weekly},
};

constexpr Source gannPrices[] = {
    {"Price", &S::Price, "Current Market Price"}, {"HIGH", &S::dHigh, "Todays High Price"},
    {"OPEN", &S::dOpen, "Todays Open Price"},     {"LOW", &S::dLow, "Todays Low Price"},
    {"LDC", &S::dClose, "Last Day Close Price"},
};
constexpr int gannSteps = 7;

constexpr double S::*movingFigures[] = {&S::dOpen, &S::dHigh, &S::dLow, &S::wOpen, &S::wHigh, &S::wLow};

std::vector<PriceLevel> levelsOf(const S& record, std::span<const Source> sources)
{
    std::vector<PriceLevel> levels;
    for (const Source& source : sources) {
        std::string label(source.label);
        if (source.days)
            label += "  -  " + text::format(record.*source.days, text::Pattern::twoDigits);
        if (source.call)
            label += "  -  " + record.*source.call;
        const bool moves = std::ranges::find(movingFigures, source.value) != std::end(movingFigures);
        levels.push_back(
            {std::move(label), record.*source.value, source.description, source.scope, moves ? source.value : nullptr});
    }
    return levels;
}

}

std::vector<PriceLevel> indicatorLevels(const ScriptFields& record)
{
    return levelsOf(record, indicators);
}

std::vector<PriceLevel> gannLevels(const ScriptFields& record, std::span<const double> series)
{
    const auto above = std::ranges::find_if(series, [&](double value) { return value > record.dClose; });
    if (above - series.begin() < gannSteps || series.end() - above < gannSteps)
        throw Error(errors::outOfRange, "The series has too few values around " + text::fromNumber(record.dClose));

    // Targets count their steps from the buy level, in both directions.
    std::vector<PriceLevel> levels = levelsOf(record, gannPrices);
    for (int step = 0; step < gannSteps; ++step)
        levels.push_back({step == 0 ? "BUY HERE" : "TARGET " + text::fromNumber(step), above[step]});
    for (int step = 1; step <= gannSteps; ++step)
        levels.push_back({step == 1 ? "SELL HERE" : "TARGET " + text::fromNumber(step), above[-step]});
    return levels;
}

std::vector<double> readGannSeries(const std::string& path)
{
    std::vector<double> series;
    for (const std::string& line : files::lines(path, files::EmptyLines::stop))
        series.push_back(text::strictNumber(line));
    return series;
}
