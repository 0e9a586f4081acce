#pragma once
// What the daily and weekly tracker can measure: a value of each row, as a rule its close, against a level.

#include <span>
#include <string>
#include <string_view>

#include "shared/pricefiles/tables/CRow.h"
#include "shared/stock/Interval.h"
#include "shared/stock/ScriptFields.h"

namespace scanner {

enum class Period { daily = interval::daily, weekly = interval::weekly };

struct Indicator {
    std::string_view word;       // in the names of tracking files; "-" is a separator of the menu
    std::string_view weeklyWord; // empty: not offered for weeks
    double CRow::*level = nullptr;
    bool ofRowBefore = false;
    int MAPeriod = 0; // rows that the level needs beyond the usual ones
    double CRow::*fast = &CRow::iclose;

    // Where the newest level moves during the day: the record's fields for the day and the week.
    double ScriptFields::*liveLevel[2] = {};
    std::string_view levelName = {}; // where that isn't the word

    bool isOffered(Period period) const { return period == Period::daily || !weeklyWord.empty(); }
    std::string caption(Period period) const;
    std::string fastHeader() const;
    std::string levelHeader(Period period) const;
};

/// In the order of the menu.
std::span<const Indicator> trackerIndicators();

}
