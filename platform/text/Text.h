#pragma once
// Small text tools. All texts of the suite are UTF-8 in std::string; letters' case is folded for ASCII, which is what
// symbols, keys and command words are made of.

#include <string>
#include <string_view>
#include <vector>

namespace text {

bool equalNoCase(std::string_view a, std::string_view b);
std::string lower(std::string_view text);
std::string upper(std::string_view text);
std::string_view trim(std::string_view text); // blanks only
bool contains(std::string_view text, std::string_view part);
bool containsNoCase(std::string_view text, std::string_view part);
std::string replace(std::string_view text, std::string_view from, std::string_view to);
std::string replaceNoCase(std::string_view text, std::string_view from, std::string_view to);
std::string onOneLine(std::string text); // each CR and each LF becomes a blank

/// "a|b|" gives "a", "b" and ""; the empty text gives no piece.
std::vector<std::string_view> split(std::string_view text, std::string_view separator);
std::string join(const std::vector<std::string>& pieces, std::string_view separator);

/// Piece `index` (from 0) without splitting the rest; empty when there are fewer.
std::string_view piece(std::string_view text, char separator, int index);

/// Hash and equality for maps whose keys ignore case, found by string_view without a copy.
struct NoCaseHash {
    using is_transparent = void;
    std::size_t operator()(std::string_view text) const;
};
struct NoCaseEqual {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const { return equalNoCase(a, b); }
};

bool isUtf8(std::string_view bytes);
std::string fromWindows1252(std::string_view bytes);
/// File and reply bytes as text: UTF-8 as it is (without its byte order mark), anything else read as Windows-1252.
std::string decode(std::string_view bytes);

}
