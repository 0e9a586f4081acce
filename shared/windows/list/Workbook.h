#pragma once
// What a list shows, as an .xlsx file of one sheet: figures as numbers, percentages as fractions with their format, and
// all else as text, which no spreadsheet takes for a formula.

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/desktop/Colors.h"

struct SheetCell {
    std::string text;
    desktop::Color color = desktop::noColor;
};

struct SheetColumn {
    std::string caption;
    bool names = false; // texts, even those of digits only
    std::vector<SheetCell> cells;
};

class Workbook
{
public:
    /// The sheet is named after the title, as far as a sheet's name allows.
    Workbook(const std::string& path, std::string_view title);
    ~Workbook();

    void addColumn(const SheetColumn& column);
    /// Writes the file; an error leaves none. The last call.
    void close();

private:
    struct Parts;
    std::unique_ptr<Parts> m_parts;
};

/// At most 31 characters, none of which a sheet's or a file's name refuses; never empty.
std::string sheetName(std::string_view title);
