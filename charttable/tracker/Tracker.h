#pragma once
// The moving-average tracker's figures: a stock's days with their averages, and where those crossed.

#include <span>
#include <string_view>

#include "platform/events/Task.h"
#include "shared/pricefiles/tables/CRows.h"

namespace charttable {

struct TrackerSheet {
    CRows rows;
    std::string failure; // why the daily file could not be brought up to date; empty when it was

    /// How many of the newest rows are listed; each has an older row below it.
    int days() const;
};

/// The rows of the daily file; while that lacks today, with today's row from the stock's record. An error only without
/// a file.
Task<TrackerSheet> loadTrackerSheet(const Market& market, const Script& stock);

struct TrackerColumn {
    std::string_view key;
    double CRow::*value;
    /// Set: the column shows by how many percent the value stands above this one.
    double CRow::*level = nullptr;
    bool levelOfDayBefore = false;

    bool isPercentage() const { return key.ends_with('%'); }
    double of(const CRow& day, const CRow& before) const;
};
/// The columns behind the date.
std::span<const TrackerColumn> trackerColumns();

/// Whether a short average crossed a long one on that day. One that crossed down wins over one that crossed up.
enum class Crossed { none, down, up };
Crossed crossing(const CRow& day, const CRow& before);

}
