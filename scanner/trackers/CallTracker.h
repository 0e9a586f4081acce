#pragma once
// A stock's calls on 5 and on 15 minutes, which are named "30" throughout, as a record of their own that formulas can
// be asked of; and the rewriting of the call tracker's headers into its members, which the stock record has too.

#include <deque>
#include <string>
#include <string_view>

#include "shared/pricefiles/tables/CRows.h"

namespace scanner {

struct CallTracker {
    std::string iName;
    double price = 0;
    double ChangePerc = 0;
#define CALL_VALUE(name, type, source) type i5##name{}, i30##name{};
#include "scanner/trackers/callvalues.def"
#undef CALL_VALUE

    /// Whether a rewritten formula holds for this record. A mistake in the formula is an error.
    bool ExecuteSQL(std::string_view formula) const;
};

/// Fills such a record, or a stock's, from tables in which the ages are counted.
template <class Record>
void takeMinuteCalls(Record& record, const CRows& crs5, const CRows& crs30)
{
#define CALL_VALUE(name, type, source)                                                                                 \
    record.i5##name = crs5.source;                                                                                     \
    record.i30##name = crs30.source;
#include "scanner/trackers/callvalues.def"
#undef CALL_VALUE
}

class CallTrakers
{
public:
    /// An empty table, or a stock that is there already, is an error and adds nothing.
    const CallTracker& Add(const Script& stock, const CRows& crs5, const CRows& crs30);

    // Positions count from 1. A record that isn't there is an error.
    const CallTracker& Item(std::string_view name) const { return Item(positionOf(name)); }
    const CallTracker& Item(int position) const;
    void Remove(std::string_view name) { Remove(positionOf(name)); }
    void Remove(int position);
    int Count() const { return int(m_records.size()); }
    auto begin() const { return m_records.begin(); }
    auto end() const { return m_records.end(); }

    /// "5Call = Buy & 30EMA% > 0" over the members.
    static std::string FormatScript(std::string_view formula);

private:
    int positionOf(std::string_view name) const; // 0 for none

    std::deque<CallTracker> m_records;
};

}
