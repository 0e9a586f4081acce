#pragma once
// Which stocks a result window scans again by itself, and when.

#include <optional>
#include <string_view>

#include "platform/text/Dates.h"
#include "shared/stock/ScriptFields.h"

namespace scanner {

struct StockGroup {
    std::string_view name;
    bool ScriptFields::*flag; // null: all stocks
};

inline constexpr StockGroup autoScanGroups[] = {
    {"All Stocks", nullptr},
    {"Future Stocks", &ScriptFields::inFuture},
    {"Nifty Stocks", &ScriptFields::inNifty},
    {"Favorite Stocks", &ScriptFields::inFavorite},
};
inline constexpr int autoScanMinutes[] = {10, 15, 30, 60};

struct AutoScanChoice {
    // Positions in the two tables above.
    int AutoScanStocks = 0;
    int AutoScanEvery = 1;

    bool takes(const ScriptFields& stock) const
    {
        const auto flag = autoScanGroups[AutoScanStocks].flag;
        return !flag || stock.*flag;
    }

    /// In the first three minutes of an interval, but not within ten minutes of the end of the last scan.
    bool isDue(Moment now, std::optional<Moment> last) const
    {
        const int minute = text::minute(now);
        const bool begins = minute <= 3 ? minute > 0 : minute % autoScanMinutes[AutoScanEvery] < 3;
        return begins && (!last || text::minutes(now) - text::minutes(*last) > 10);
    }
};

}
