#pragma once
// The holdings as the user's broker exports them. The user puts that file into the fire folder.

#include <string>
#include <string_view>
#include <vector>

struct Holding {
    std::string symbol; // as the broker writes it, with its series: "YATHARTH-BE"
    double lastPrice = 0;
    double dayChange = 0; // per cent
    bool operator==(const Holding&) const = default;
};

inline constexpr const char* holdingsFileName = "holdings.csv";

/// In the file's order, up to its first empty line. Columns are found by their headings, else by the places that they
/// have in older exports. A line without a symbol or a readable price gives no holding.
std::vector<Holding> holdingsIn(std::string_view csv);
