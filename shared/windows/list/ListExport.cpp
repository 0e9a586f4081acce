#include "shared/windows/list/ListExport.h"

#include "platform/files/Files.h"
#include "platform/programs/Documents.h"
#include "platform/text/Error.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"
#include "shared/windows/list/Workbook.h"

using desktop::Color;
using desktop::rgb;

namespace {

/// A sheet is white whatever the list's theme, so only what a colour means is carried over.
Color sheetColor(Color color, const GridColors& colors)
{
    constexpr Color red = rgb(255, 0, 0), green = rgb(0, 128, 0), blue = rgb(51, 102, 255);
    const std::pair<Color, Color> table[] = {
        {colors.TextColor, desktop::noColor},
        {colors.RedColor, red},
        {colors.GreenColor, green},
        {colors.BlueColor, blue},
        {red, red},
        {green, green},
        {rgb(0, 0, 255), blue},
    };
    for (auto [ofList, ofSheet] : table)
        if (color == ofList)
            return ofSheet;
    return desktop::noColor;
}

std::vector<SheetColumn> shownColumns(const desktop::ListView& list, const GridColors& colors)
{
    std::vector<SheetColumn> columns;
    for (int column = 0; column < list.columnCount(); ++column) {
        if (list.columnWidth(column) == 0)
            continue;
        SheetColumn& shown = columns.emplace_back(list.column(column).caption, column == 0);
        for (const desktop::ListRow& row : list.rows())
            shown.cells.push_back({row.text(column), sheetColor(row.color(column), colors)});
    }
    return columns;
}

/// A path that no earlier export has: the user may have gone on working in that file.
std::string newFile(const Suite& suite, std::string_view title)
{
    const std::string folder = suite.config.fireDir() + "exports/";
    files::makeFolder(folder);
    const std::string name = folder + sheetName(title) + text::format(suite.clock.now(), " yyyy-mm-dd hh.nn.ss");
    std::string path = name + ".xlsx";
    for (int number = 2; files::exists(path); ++number)
        path = name + " (" + text::fromNumber(number) + ").xlsx";
    return path;
}

Task<std::string> write(Suite& suite, std::vector<SheetColumn> columns, std::string title)
{
    if (columns.empty() || columns.front().cells.empty())
        throw Error(errors::outOfRange, "There is nothing in the list to export");
    const auto loading = suite.common.ShowLoading("Exporting to Excel...");
    co_await events::nextTurn();
    std::string path = newFile(suite, title);
    Workbook book(path, title);
    for (int number = 1; const SheetColumn& column : columns) {
        loading->text("Exporting Column " + text::fromNumber(number++));
        co_await events::nextTurn();
        book.addColumn(column);
    }
    book.close();
    co_return path;
}

Task<void> writeAndOpen(Suite& suite, std::vector<SheetColumn> columns, std::string title)
{
    const std::string path = co_await write(suite, std::move(columns), std::move(title));
    if (!co_await programs::openDocument(path))
        throw Error(errors::fileNotFound, "No program opened the exported list. It is saved as\n" + path +
                                              "\nMake sure MS Excel Installed on your machine");
}

}

Task<void> ExportToExcel(Suite& suite, const desktop::ListView& list, std::string title, GridColors colors)
{
    return tellingErrors(suite, "Error: ", writeAndOpen(suite, shownColumns(list, colors), std::move(title)));
}
