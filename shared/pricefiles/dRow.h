#pragma once
// One price row: a bar of any interval, and its form as a line of a price file.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

struct dRow {
    /// Days or weeks since 1970, or the minute at which the bar ends: `Configuration::GetDate` tells them by their
    /// size.
    std::int64_t idate = 0;
    double iopen = 0;
    double ihigh = 0;
    double ilow = 0;
    double iclose = 0;
    double ivolume = 0; // shares, or lakhs of them in daily and weekly rows

    std::int64_t day() const; // since 1970, whatever the interval
    bool operator==(const dRow&) const = default;
    void widen(const dRow& next); // by what has come since in the same bar

    /// The line "date,open,high,low,close,volume"; nothing when it doesn't begin with six numbers.
    static std::optional<dRow> read(std::string_view line);
    static dRow strict(std::string_view line); // another line is an error
    std::string Record() const;

    /// The row for the charting programs: "2024/01/01,09:16,open,high,low,close,volume".
    std::string fennickRow() const;
};

/// Whether a date number lies after another one, each in its own unit: the live row of a week has a day number, the
/// completed weeks of a file have week numbers.
bool isLater(std::int64_t date, std::int64_t other);
