#pragma once
// The lines of the daily and weekly data files: one stock a line, its fields separated by commas. Each column stands
// once, for reading and for writing.

#include <string>
#include <string_view>

class Script;

namespace datafiles {

/// Fields that a line lacks, or whose text can't be read, keep the record's value.
void readDaily(Script& record, std::string_view line);
void readWeekly(Script& record, std::string_view line);

std::string dailyLine(const Script& record);
std::string weeklyLine(const Script& record);

}
