#pragma once
// The sample workbooks on the maker's server.

#include <string>

#include "platform/events/Task.h"

class Suite;

namespace portfolio {

struct Template {
    const char* name; // of the workbook, without ".xls"
    bool zipped;
    const char* logLine;
};

inline constexpr Template simpleTemplate{"JexExcel2", false, "Excel Feed » Template Download"};
inline constexpr Template advancedTemplate{"JexExcel", true, "Excel Feed » Template Download (Complex)"};

/// False when what came is no whole workbook; an error when nothing came. In both cases `path` stays as it was.
Task<bool> downloadTemplate(Suite& suite, Template which, std::string path);

}
