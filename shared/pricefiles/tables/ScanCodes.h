#pragma once
// The crossing codes of chart tables: how each is spelled, what it tells, and when a row has it. In the order in which
// a row shows them.

#include <span>
#include <string_view>

#include "shared/pricefiles/tables/CRow.h"

class TechParams;

struct ScanCode {
    int number; // from 1 on; the users' files keep their choices by it, so it never changes
    // A parameter's key in braces stands for its value.
    std::string_view code;
    std::string_view description;
    /// The row before must have had the value: nothing crosses what wasn't there.
    CRow::Part needs;
    bool (*holds)(const CRow& now, const CRow& before, const TechParams& params);
};

inline constexpr int lastScanCode = 30;
std::span<const ScanCode> scanCodes();
