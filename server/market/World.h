#pragma once
// Indices of other exchanges, for the world list. Their prices are invented too, and move all day from Monday to
// Friday.

#include <span>
#include <string_view>

#include "server/market/Market.h"

namespace server {

struct WorldIndex {
    std::string_view symbol; // as the world file has it
    std::string_view name;
    std::string_view exchange; // with the symbol without its "^", it is the finance service's name for the index
    double level;
    bool beginsGroup = false;
};

std::span<const WorldIndex> worldIndices();
Quote worldQuote(const WorldIndex& index, Moment when);

}
