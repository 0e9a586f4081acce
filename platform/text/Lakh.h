#pragma once

namespace text {

/// A hundred thousand, in which India counts. Volumes of days and weeks are kept in lakhs of shares, in the stock
/// records as in the files; volumes of minutes in shares.
inline constexpr double lakh = 100000;

}
