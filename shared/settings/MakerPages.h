#pragma once
// The maker's pages on other people's sites, which the Help menu opens.

#include "shared/settings/Defaults.h"

namespace defaults {

inline constexpr Setting MakerHome{"Addresses", "MakerHome", "https://www.brackmoor.example/go/home"};
inline constexpr Setting MakerYouTube{"Addresses", "MakerYouTube", "https://www.brackmoor.example/go/youtube"};
inline constexpr Setting MakerFacebook{"Addresses", "MakerFacebook", "https://www.brackmoor.example/go/facebook"};

}
