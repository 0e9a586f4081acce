#pragma once

namespace text {

/// A hundred thousand, in which India counts. Daily and weekly volumes are kept in so many shares.
inline constexpr double lakh = 100000;

}
