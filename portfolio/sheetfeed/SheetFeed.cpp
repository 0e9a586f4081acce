#include "portfolio/sheetfeed/SheetFeed.h"

#include <algorithm>

#include "platform/text/Numbers.h"
#include "shared/stock/QuotedTexts.h"
#include "shared/stock/Scripts.h"
#include "shared/stock/language/Formulas.h"

namespace portfolio {

using spreadsheet::Cell, spreadsheet::Row, spreadsheet::Rows;

namespace {

constexpr const char* configSheet = "Config";
constexpr const char* noValue = "#N/A";
constexpr int keyRows = 100;
constexpr int mostFormulas = 98;
constexpr int mostStocks = 299;
constexpr spreadsheet::Place firstFigure{2, 2};

bool isConfig(std::string_view sheet)
{
    return text::equalNoCase(sheet, configSheet);
}

/// Puts a formula of the sheet into the suite's language. Texts in quotes stay as they are. "&" is the user's And, so
/// "~" joins texts.
std::string rewritten(std::string formula, const Scripts& scripts)
{
    for (const char* curly : {"“", "”"}) // Calc makes curly quotes of typed ones.
        formula = text::replace(formula, curly, "\"");
    return text::replace(formatOutsideQuotes(scripts, formula), "~", "&");
}

Cell cellOf(const expression::Value& value)
{
    if (value.isNumber())
        return value.toNumber();
    std::string words = value.toText();
    if (const std::optional<double> number = text::number(words))
        return *number; // IF2 and Format give their numbers as texts.
    return words;
}

}

Task<SheetFeed::Setup> SheetFeed::SetViewSheet()
{
    std::string sheet = co_await m_book.activeSheet();
    if (isConfig(sheet)) {
        const std::vector<std::string> sheets = co_await m_book.sheets();
        const auto other = std::ranges::find_if_not(sheets, isConfig);
        if (other == sheets.end())
            co_return Setup::noViewSheet;
        sheet = *other;
    }
    co_return co_await choose(sheet);
}

Task<std::optional<SheetFeed::Setup>> SheetFeed::followActiveSheet()
{
    const std::string sheet = co_await m_book.activeSheet();
    if (isConfig(sheet) || sheet == m_sheet)
        co_return std::nullopt;
    co_return co_await choose(sheet);
}

Task<SheetFeed::Setup> SheetFeed::choose(std::string sheet)
{
    const bool hasConfig = std::ranges::any_of(co_await m_book.sheets(), isConfig);
    m_formulas = hasConfig ? co_await GetRowScript("#" + sheet) : Formulas();
    m_sheet = sheet;
    co_return !hasConfig ? Setup::noConfigSheet : hasFormulas() ? Setup::ready : Setup::noFormulas;
}

Task<SheetFeed::Formulas> SheetFeed::GetRowScript(std::string key) const
{
    Formulas formulas;
    const Rows keys = co_await m_book.read(configSheet, {}, keyRows, 1);
    const auto found =
        std::ranges::find_if(keys, [&](const Row& row) { return text::equalNoCase(textOf(row[0]), key); });
    if (found == keys.end())
        co_return formulas;

    const int row = static_cast<int>(found - keys.begin()) + 2;
    const Rows cells = co_await m_book.read(configSheet, {row, firstFigure.column}, 1, mostFormulas);
    for (int column = firstFigure.column; const Cell& cell : cells.at(0)) {
        try {
            if (std::holds_alternative<spreadsheet::Faulty>(cell))
                throw Error(errors::typeMismatch, "It shows an error. Type the formula without \"=\" before it.");
            // A break within a cell is LF alone.
            const std::string formula = text::replace(text::replace(textOf(cell), "\r\n", ""), "\n", " ");
            if (text::trim(formula).empty())
                break;
            formulas.push_back(m_scripts.market().formulas->compile(rewritten(formula, m_scripts)));
        } catch (const Error& error) {
            throw Error(error.number(), "Config, cell " + spreadsheet::columnName(column) + std::to_string(row) + ": " +
                                            error.description());
        }
        ++column;
    }
    co_return formulas;
}

Task<std::vector<std::string>> SheetFeed::viewSheets() const
{
    std::vector<std::string> views;
    const std::vector<std::string> sheets = co_await m_book.sheets();
    for (const std::string& sheet : sheets) {
        const Rows corner = co_await m_book.read(sheet, {}, 1, 1);
        if (!isConfig(sheet) && text::equalNoCase(textOf(corner.at(0).at(0)), "NAME"))
            views.push_back(sheet);
    }
    co_return views;
}

Rows SheetFeed::figuresOf(const Rows& names) const
{
    Rows figures;
    std::size_t stocks = 0;
    std::vector<std::size_t> failures(m_formulas.size());
    std::vector<std::string> firstFailure(m_formulas.size());
    for (const Row& cells : names) {
        Row& row = figures.emplace_back();
        const std::string name = textOf(cells[0]);
        if (!m_scripts.Exists(name))
            continue;
        ++stocks;
        const Script& stock = m_scripts.Item(name);
        for (std::size_t column = 0; column < m_formulas.size(); ++column) {
            try {
                row.push_back(cellOf(m_formulas[column]->value(stock)));
            } catch (const Error& error) {
                row.push_back(noValue);
                if (failures[column]++ == 0)
                    firstFailure[column] = name + ", column " +
                                           spreadsheet::columnName(firstFigure.column + static_cast<int>(column)) +
                                           ": " + error.description();
            }
        }
    }
    if (const auto useless = std::ranges::find(failures, stocks); stocks > 0 && useless != failures.end())
        throw Error(errors::invalidArgument, firstFailure[useless - failures.begin()]);
    return figures;
}

Task<void> SheetFeed::write(Mode mode) const
{
    Rows names = co_await m_book.read(m_sheet, {firstFigure.row, 1}, mostStocks, 1);
    while (!names.empty() && textOf(names.back()[0]).empty())
        names.pop_back();
    Rows figures = figuresOf(names);

    if (mode == Mode::snapshot) {
        for (Row& row : figures)
            row.resize(m_formulas.size());
        co_return co_await m_book.write(m_sheet, firstFigure, std::move(figures));
    }
    for (spreadsheet::Place place = firstFigure; const Row& row : figures) {
        co_await m_book.write(m_sheet, place, Rows(1, row));
        ++place.row;
    }
}

}
