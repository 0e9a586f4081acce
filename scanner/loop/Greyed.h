#pragma once

#include "shared/launch/StockActions.h"

namespace scanner {

/// These rows stand greyed in the right-click menu, also those for which the scanner has no function.
inline void grey(StockActions& actions, std::initializer_list<std::string_view> tags)
{
    for (std::string_view tag : tags)
        actions.set(tag, [](std::string) -> Task<void> { co_return; });
    actions.disable(tags);
}

}
