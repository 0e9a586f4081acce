#pragma once

#include "main/views/ViewFile.h"

/// Stores a view from its rows as the file has them.
inline void writeView(const Suite& suite, int view, const std::vector<std::string>& lines, std::string name = "Mine")
{
    ViewFile file{.name = std::move(name)};
    for (const std::string& line : lines)
        file.rows.push_back(ColumnRow::read(line));
    file.write(suite, view);
}

inline std::vector<std::string> linesOfView(const Suite& suite, int view)
{
    std::vector<std::string> lines;
    for (const ColumnRow& row : ViewFile::read(suite, view).rows)
        lines.push_back(row.line());
    return lines;
}
