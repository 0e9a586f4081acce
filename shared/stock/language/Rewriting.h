#pragma once
// Users write formulas in a shorthand: "LMH++ & in Nifty", "Price > DMA20". Before a formula is evaluated, it is
// rewritten into an expression over the members of one stock record. The rewriting is a fixed sequence of replacements
// that ignore letters' case; its order is part of the language, since many words contain other words.

#include <string>
#include <string_view>

namespace language {

/// The formula as an expression; it begins with one blank. Every text gives a result: what is wrong in it shows when
/// it is evaluated. Administrators can also name the intraday indicators ("5Call").
std::string FormatScript(std::string_view formula, bool administrator);

}
