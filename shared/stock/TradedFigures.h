#pragma once
// Before the start a quote service passes the last close off as the day's open, high and low. Left in a stock's record
// they would outlive the first trades, since a shared quote only widens what the record has.

#include <algorithm>
#include <array>

#include "shared/stock/Script.h"

/// What a record knows of the day's and the week's trade, kept while a quote is fetched.
class TradedFigures
{
public:
    explicit TradedFigures(const ScriptFields& record)
    {
        std::ranges::transform(fields, m_values.begin(), [&](auto field) { return record.*field; });
    }

    static bool showNoTrade(const ScriptFields& record) { return record.dVolume == 0 && record.dHigh == record.dLow; }

    bool haveOpen() const { return m_values[0] > 0; }

    void putBack(ScriptFields& record) const
    {
        for (std::size_t i = 0; i < m_values.size(); ++i)
            record.*fields[i] = m_values[i];
    }

private:
    using S = ScriptFields;
    static constexpr std::array fields{&S::dOpen, &S::dHigh, &S::dLow, &S::dVolume,
                                       &S::wOpen, &S::wHigh, &S::wLow, &S::wtVolume};

    std::array<double, fields.size()> m_values;
};
