#pragma once
// One row of a chart table: a bar with its indicators.

#include <cmath>
#include <cstdint>
#include <string>
#include <string_view>

#include "platform/expression/member.h"
#include "platform/text/Error.h"
#include "shared/pricefiles/dRow.h"

struct CRow {
#define COLUMN(name, type, form, part) type name{};
#include "shared/pricefiles/tables/columns.def"
#undef COLUMN

    /// The first rows of a table have only some of their parts: the others look further back, and are 0.
    enum Part : std::uint16_t {
        bar = 1,
        call = 2, // with EMAs and MACD
        stochastics = 4,
        averages = 8,  // with pivots
        strength = 16, // RSI and MFI
        allParts = 31, // of the full profile and the cache
        // The tracker's averages, by how far they look back.
        last3 = 1 << 5,
        last4 = 1 << 6,
        last30 = 1 << 7,
        last31 = 1 << 8,
        last50 = 1 << 9,
        last100 = 1 << 10,
        days200 = 1 << 11,
    };
    int parts = allParts;
    bool has(Part part) const
    {
        return (parts & part) == part;
    }

    /// The value, or an error where the row hasn't got it: formulas would take its 0 for a real figure.
    template <auto value, Part part>
    auto checked() const
    {
        if (!has(part))
            throw Error(errors::outOfRange, "The chart table is too short for this indicator");
        return this->*value;
    }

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
    double iHLPerc() const // always positive
    {
        return std::abs(Perc(ilow, ihigh));
    }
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
