#pragma once
// For tests with a real LibreOffice, which is always one of their own (`Whose::own`).

#include <filesystem>
#include <xlsxwriter.h>

#include "platform/spreadsheet/Office.h"

/// Where the build has put the bridge program.
inline std::string bridgeFolder()
{
    auto folder = std::filesystem::read_symlink("/proc/self/exe");
    while (folder.has_relative_path() && !std::filesystem::exists(folder / "stage/fox"))
        folder = folder.parent_path();
    return folder / "stage/fox";
}

/// On a busy machine, LibreOffice's first start on a profile takes longer than tests wait for anything else.
inline constexpr std::chrono::seconds officePatience(240);

inline void waitLong(std::function<bool()> condition)
{
    events::SystemClock real;
    events::runToEnd(events::until(real, std::move(condition), std::chrono::milliseconds(5)), officePatience);
}

using NamedSheets = std::vector<std::pair<std::string, spreadsheet::Rows>>;

/// An .xlsx file whose sheets hold these rows from A1 on.
inline std::string writeWorkbook(const std::string& path, const NamedSheets& sheets)
{
    constexpr double daysBefore1970 = 25569;
    lxw_workbook* book = workbook_new(path.c_str());
    lxw_format* date = workbook_add_format(book);
    format_set_num_format(date, "dd/mm/yyyy");
    for (const auto& [name, rows] : sheets) {
        lxw_worksheet* sheet = workbook_add_worksheet(book, name.c_str());
        for (lxw_row_t row = 0; row < rows.size(); ++row) {
            for (lxw_col_t column = 0; column < rows[row].size(); ++column) {
                const spreadsheet::Cell& cell = rows[row][column];
                if (const auto* words = std::get_if<std::string>(&cell))
                    worksheet_write_string(sheet, row, column, words->c_str(), nullptr);
                else if (const auto* number = std::get_if<double>(&cell))
                    worksheet_write_number(sheet, row, column, *number, nullptr);
                else if (const auto* when = std::get_if<Moment>(&cell))
                    worksheet_write_number(sheet, row, column, daysBefore1970 + text::seconds(*when) / 86400.0, date);
                else
                    worksheet_write_formula_str(sheet, row, column, "=1/0", nullptr, ""); // to be computed
            }
        }
    }
    workbook_close(book);
    return path;
}
