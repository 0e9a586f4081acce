#pragma once

#include "shared/settings/Defaults.h"

namespace defaults {

/// The maker's public key for packages, as 64 hexadecimal digits. An installation without one takes no package.
inline constexpr Setting PackageKey{"Keys", "PackageKey", ""};

}
