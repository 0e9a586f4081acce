#pragma once

#include <string>
#include <string_view>

class Scripts;

/// `Scripts::FormatScript` for the formula of a cell. Texts in quotes are what the cell shows, and the rewriting must
/// not touch them: "Open" is no field there.
std::string formatOutsideQuotes(const Scripts& scripts, std::string_view formula);
