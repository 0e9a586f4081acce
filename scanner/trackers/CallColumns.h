#pragma once
// The call tracker's columns behind the name, the price and the change; and formulas that name them by their headers.

#include <span>
#include <string>
#include <string_view>

#include "shared/stock/ScriptFields.h"

namespace scanner {

/// A call or a value, and as a rule a second column with its age in bars.
struct CallColumn {
    std::string_view header;
    std::string ScriptFields::*call = nullptr;
    double ScriptFields::*value = nullptr;
    int ScriptFields::*age = nullptr;
    double redBelow = 0;

    std::string ageHeader() const { return header == "wCall" ? "wdCallr" : std::string(header) + "r"; }
    bool isRed(const ScriptFields& stock) const { return call ? stock.*call == "Sell" : stock.*value < redBelow; }
};

std::span<const CallColumn> callColumns();

/// Rewrites a formula as for any other filter, but a column's header stands for what the column shows: "5RSI" is no RSI
/// of five days, and "dCall" not the call of the day before.
std::string formatCallFilter(std::string_view formula, bool administrator);

}
