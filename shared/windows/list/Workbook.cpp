#include "shared/windows/list/Workbook.h"

#include <algorithm>
#include <clocale>
#include <map>
#include <tuple>
#include <xlsxwriter.h>

#include "platform/desktop/ListView.h"
#include "platform/desktop/Strings.h"
#include "platform/files/Files.h"
#include "platform/text/Error.h"

namespace {

enum class Kind { caption, text, number, percent };

// Of the formats that every spreadsheet has built in: "0.00" and "0.00%".
constexpr std::uint8_t numberFormat = 2;
constexpr std::uint8_t percentFormat = 10;

void check(lxw_error result)
{
    if (result != LXW_NO_ERROR)
        throw Error(errors::invalidArgument, lxw_strerror(result));
}

/// A long number, such as a trade's id, stays a text: as a number it would lose its last digits.
std::optional<double> exactFigure(std::string_view shown)
{
    constexpr int exactDigits = 15;
    auto isDigit = [](char letter) { return letter >= '0' && letter <= '9'; };
    if (std::ranges::count_if(text::piece(shown, '.', 0), isDigit) > exactDigits)
        return std::nullopt;
    return desktop::figureIn(shown);
}

/// The library writes numbers with printf, and Qt has set the user's locale, whose point may be a comma.
class PlainNumbers
{
public:
    ~PlainNumbers() { freelocale(uselocale(m_before)); }

private:
    locale_t m_before = uselocale(newlocale(LC_NUMERIC_MASK, "C", nullptr));
};

}

struct Workbook::Parts {
    ~Parts() { lxw_workbook_free(book); }
    lxw_format* format(Kind kind, desktop::Color color);

    std::string path;
    lxw_workbook* book = nullptr;
    lxw_worksheet* sheet = nullptr;
    lxw_col_t column = 0; // the next
    std::map<std::tuple<Kind, desktop::Color, bool>, lxw_format*> formats;
};

lxw_format* Workbook::Parts::format(Kind kind, desktop::Color color)
{
    lxw_format*& format = formats[{kind, color, column == 0}];
    if (format)
        return format;
    format = workbook_add_format(book);
    format_set_font_name(format, "Calibri");
    if (column > 0)
        format_set_align(format, LXW_ALIGN_RIGHT);
    if (kind == Kind::caption)
        format_set_bold(format);
    if (kind == Kind::number || kind == Kind::percent)
        format_set_num_format_index(format, kind == Kind::percent ? percentFormat : numberFormat);
    if (color != desktop::noColor)
        format_set_font_color(format, desktop::toQColor(color).rgb() & LXW_COLOR_MASK);
    return format;
}

Workbook::Workbook(const std::string& path, std::string_view title) : m_parts(std::make_unique<Parts>())
{
    m_parts->path = path;
    m_parts->book = workbook_new(path.c_str());
    m_parts->sheet = m_parts->book ? workbook_add_worksheet(m_parts->book, sheetName(title).c_str()) : nullptr;
    check(m_parts->sheet ? LXW_NO_ERROR : LXW_ERROR_MEMORY_MALLOC_FAILED);
    worksheet_set_zoom(m_parts->sheet, 80);
}

Workbook::~Workbook() = default;

void Workbook::addColumn(const SheetColumn& column)
{
    Parts& parts = *m_parts;
    lxw_row_t row = 0;
    std::size_t widest = 0;
    auto write = [&](const std::string& shown, Kind kind, desktop::Color color, double value = 0) {
        lxw_format* format = parts.format(kind, color);
        check(kind == Kind::number || kind == Kind::percent
                  ? worksheet_write_number(parts.sheet, row++, parts.column, value, format)
                  : worksheet_write_string(parts.sheet, row++, parts.column, shown.c_str(), format));
        widest = std::max(widest, shown.size() + (kind == Kind::number ? std::size(".00") - 1 : 0));
    };

    write(column.caption, Kind::caption, desktop::noColor);
    for (const SheetCell& cell : column.cells) {
        const auto figure = column.names ? std::nullopt : exactFigure(cell.text);
        if (!figure)
            write(cell.text, Kind::text, cell.color);
        else if (text::contains(cell.text, "%"))
            write(cell.text, Kind::percent, cell.color, *text::number(text::fromNumber(*figure / 100)));
        else
            write(cell.text, Kind::number, cell.color, *figure);
    }
    // A number that doesn't fit would show as "###".
    const double width = std::clamp(double(widest) * 1.1 + 2, 9.0, 80.0);
    check(worksheet_set_column(parts.sheet, parts.column, parts.column, width, nullptr));
    ++parts.column;
}

void Workbook::close()
{
    const PlainNumbers plain;
    const lxw_error result = workbook_close(std::exchange(m_parts->book, nullptr));
    if (result != LXW_NO_ERROR)
        files::remove(m_parts->path);
    check(result);
}

std::string sheetName(std::string_view title)
{
    QString name = desktop::qt(text::replace(title, " - LIVE", ""));
    for (QChar& letter : name)
        if (!letter.isPrint() || QLatin1String("[]:*?/\\'").contains(letter))
            letter = u' ';
    name = name.simplified().left(LXW_SHEETNAME_MAX).trimmed();
    // Spreadsheets keep "History" for themselves.
    if (name.isEmpty() || name.compare(QLatin1String("History"), Qt::CaseInsensitive) == 0)
        return "Sheet1";
    return desktop::utf8(name);
}
