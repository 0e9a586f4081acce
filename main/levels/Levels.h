#pragma once
// The price levels of one stock that a level window lists: those of the indicators, and those of the Gann square of
// nine. They are taken when the window opens, and with a new day's files; in between only those move that are prices of
// the running day or week.

#include <span>
#include <string>
#include <string_view>
#include <vector>

struct ScriptFields;

struct PriceLevel {
    enum Scope { daily = 1, weekly = 2, both = 3 };

    std::string label;
    double value = 0; // 0: there is none
    std::string_view description;
    Scope scope = both;
    double ScriptFields::*moving = nullptr; // the record's field of a level that moves with the day's trades
};

/// The first of each table is the price itself.
std::vector<PriceLevel> indicatorLevels(const ScriptFields& record);

/// The day's prices, and the seven values of the series on either side of the last close. An Error when it has fewer.
std::vector<PriceLevel> gannLevels(const ScriptFields& record, std::span<const double> series);

/// Ascending values, up to the first empty line. An Error when a line is no number.
std::vector<double> readGannSeries(const std::string& path);
