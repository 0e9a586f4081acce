#pragma once
// Settings files of sections, keys and values. Order is kept, names ignore case, keys such as `Change%` and values of
// any length are kept as they are, and line breaks in a value become blanks. Any number of programs may use one file at
// once: a read sees what was written before it, and a write locks, reads again, changes its keys and replaces the file.

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace files {

/// All calls go by path: parsed files are cached, and parsed again only when they changed on disk.
std::optional<std::string> readIni(const std::string& path, std::string_view section, std::string_view key);
std::string readIni(const std::string& path, std::string_view section, std::string_view key, std::string_view missing);

using IniEntries = std::vector<std::pair<std::string, std::string>>;
IniEntries iniSection(const std::string& path, std::string_view section); // in file order
std::vector<std::string> iniSections(const std::string& path);

/// False when the file held that already.
bool writeIni(const std::string& path, std::string_view section, std::string_view key, std::string_view value);
/// Several keys in one replacement of the file.
bool writeIni(const std::string& path, std::string_view section, const IniEntries& entries);
void removeIniKey(const std::string& path, std::string_view section, std::string_view key);
void removeIniSection(const std::string& path, std::string_view section);

}
