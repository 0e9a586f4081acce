#pragma once
// The exchanges' servers beside `defaults::Nse`, and the quote service's handshake.

#include "shared/settings/Defaults.h"

namespace defaults {

// An address that holds this text is the exchange's.
inline constexpr Setting NseDomain{"Addresses", "NseDomain", "nseindia.com"};

// paths that begin with "/"
inline constexpr Setting NseArchives{"Addresses", "NseArchives", "https://nsearchives.nseindia.com"};
inline constexpr Setting NseOldArchives{"Addresses", "NseOldArchives", "https://archives.nseindia.com"};
inline constexpr Setting Bse{"Addresses", "Bse", "https://www.bseindia.com"};
inline constexpr Setting YahooApi{"Addresses", "YahooApi", "https://query2.finance.yahoo.com"};
inline constexpr Setting Amfi{"Addresses", "Amfi", "https://www.amfiindia.com"}; // the mutual funds' association

// What a reply of the BSE's SENSEX page begins with.
inline constexpr Setting BseWord{"Addresses", "BseWord", "bseindia"};
// The page that sets the quote service's cookies.
inline constexpr Setting YahooCookies{"Addresses", "YahooCookies", "https://fc.yahoo.com/"};

}
