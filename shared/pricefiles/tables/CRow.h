#pragma once
// One row of a chart table: a bar with its indicators.

#include <cstdint>
#include <limits>
#include <string>
#include <string_view>

#include "platform/expression/member.h"
#include "shared/pricefiles/dRow.h"

struct CRow {
#define COLUMN(name, type, form) type name{};
#include "shared/pricefiles/tables/columns.def"
#undef COLUMN

    /// How many rows the table had with this one when it was computed: the first ones have no stochastics and averages
    /// yet. Rows from a cache had enough.
    int history = std::numeric_limits<int>::max();

    /// Takes over date, prices and volume; the indicators follow when the table computes the row.
    void setBar(const dRow& bar);

    // Percentages within the row: O, H, L are its open, high and low, P the close.
    double iOPPerc() const
    {
        return Perc(iclose, iopen);
    }
    double iLPPerc() const
    {
        return Perc(iclose, ilow);
    }
    double iHPPerc() const
    {
        return Perc(iclose, ihigh);
    }
    double iOLPerc() const
    {
        return Perc(ilow, iopen);
    }
    double iOHPerc() const
    {
        return Perc(ihigh, iopen);
    }
    double iHLPerc() const; // always positive
    /// By how many percent the first stands above the second, not rounded; 0 where either isn't positive.
    static double Perc(double value, double level);

    // --- The line of the cache file

    std::string RowLine() const;
    void appendLine(std::string& text) const;
    /// Reads such a line; false when it is none.
    bool readLine(std::string_view line);

    /// What a scan may name on a row.
    static const expression::Class& formulaClass();
};
