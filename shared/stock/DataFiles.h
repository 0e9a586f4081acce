#pragma once
// The lines of the daily and weekly data files: one stock a line, its fields separated by commas. Each column stands
// once, for reading and for writing.

#include <string>
#include <string_view>

class Configuration;
class Script;
class Scripts;

namespace datafiles {

/// Fields that a line lacks, or whose text can't be read, keep the record's value.
void readDaily(Script& record, std::string_view line);
void readWeekly(Script& record, std::string_view line);

/// Whether the bytes are a text at all. A file that the disk has spoilt, with zeros or another file's bytes, is none.
bool isText(std::string_view bytes);

/// Whether a daily and a weekly file are whole and belong together. Only their form is judged: a stock may have no
/// price and no past, the list may be of any length, and a few stocks may stand in only one of the two.
bool areWhole(std::string_view daily, std::string_view weekly);

/// Reads the list files again (futures, index and banks; names at outside services; primes) and leaves the prices as
/// they are.
void reloadLists(Scripts& scripts, const Configuration& config);

}
