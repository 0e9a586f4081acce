#include "main/views/OpenedView.h"

#include <algorithm>
#include <utility>

#include "platform/files/Files.h"
#include "platform/files/IniFile.h"
#include "platform/text/Numbers.h"
#include "shared/stock/Scripts.h"
#include "shared/stock/language/Formulas.h"

using expression::Value;
using Kind = MiColumn::Kind;

namespace {

bool isEmpty(const Value& cell)
{
    return cell.type() == expression::Type::empty;
}

/// Whether a formula has failed for the figures of one stock, which is no fault of its own: most words do on a stock
/// that has just been listed, and a division by the day's range does on all of them before the open.
bool isOfItsFigures(const Error& error, const Script& stock)
{
    return error.number() == errors::divisionByZero || stock.DayCloses.empty() || stock.WeekCloses.empty();
}

/// Blanks alone are no value either: Print First would take them for a new one at every refresh.
Value asCell(Value value)
{
    if (value.isNumber())
        return value;
    if (!value.isText())
        value = value.toText();
    if (text::trim(*value.text()).empty())
        return {};
    if (const std::optional<double> number = text::number(*value.text()))
        return *number;
    return value;
}

}

OpenedView::OpenedView(Suite& suite, const Scripts& scripts, int view) : m_suite(&suite), m_number(view)
{
    const ViewFile file = ViewFile::read(suite, view);
    m_name = file.name;
    for (const ColumnRow& row : file.rows) {
        if (row.number > ViewFile::mostColumns)
            break;
        std::optional<MiColumn> column = MiColumn::from(row, scripts);
        if (!column) {
            m_faults.push_back("Column " + std::to_string(row.number) + " is left out: it has no Value or no Width.");
            continue;
        }
        if (column->counts())
            m_counting.push_back(m_columns.size());
        Column& added = m_columns.emplace_back(Column{std::move(*column), row, nullptr});
        try {
            if (added.column.kind() == Kind::formula)
                added.formula = scripts.market().formulas->compile(added.column.frSQL);
        } catch (const Error& error) {
            noteFault(added, "", error.description());
        }
    }
}

void OpenedView::RefreshRow(ViewRow& row, const OnAlert& alert)
{
    row.cells.resize(m_columns.size());
    for (std::size_t index = 0; index < m_columns.size(); ++index) {
        const MiColumn& column = m_columns[index].column;
        Value& cell = row.cells[index];
        const bool filled = !isEmpty(cell);
        if (column.counts() || (column.KeepFirst && filled))
            continue;
        Value value = valueOf(row, index);
        if (column.PrintFirst && filled != isEmpty(value))
            continue;
        cell = std::move(value);
        if (column.PrintFirst && column.AlertFirst && !filled && alert)
            alert(*row.stock, row.stock->iName + ": " + column.ColName + " - " + text(row, int(index)));
    }
    if (!m_counting.empty())
        countMarks(row);
}

Value OpenedView::valueOf(const ViewRow& row, std::size_t index)
{
    Column& column = m_columns[index];
    const Script& stock = *row.stock;
    try {
        switch (column.column.kind()) {
        case Kind::pricePerc:
            return stock.PricePerc(figureLeftOf(row, index, 1));
        case Kind::neighbourPerc:
            return stock.Perc(figureLeftOf(row, index, 1), figureLeftOf(row, index, 2));
        default:
            return column.formula ? asCell(column.formula->value(stock)) : Value();
        }
    } catch (const Error& error) {
        if (!isOfItsFigures(error, stock))
            noteFault(column, " for " + stock.iName, error.description());
        return {};
    }
}

/// The figure that the cell `places` to the left shows. 0 when it shows none, and when the column that was meant is
/// left out as damaged: the one that stands there now is another.
double OpenedView::figureLeftOf(const ViewRow& row, std::size_t column, std::size_t places) const
{
    if (column < places || m_columns[column - places].source.number != m_columns[column].source.number - int(places))
        return 0;
    std::string shown = text(row, int(column - places));
    std::erase(shown, ','); // of a format that groups the thousands
    return text::number(shown).value_or(0);
}

/// Counts the buys and sells of the row. Called after the other cells are computed, so that a count has those to its
/// right too.
void OpenedView::countMarks(ViewRow& row) const
{
    int buys = 0;
    int sells = 0;
    for (std::size_t index = 0; index < m_columns.size(); ++index) {
        if (const std::string* mark = row.cells[index].text(); mark && m_columns[index].column.PercSuffix.empty()) {
            buys += text::equalNoCase(*mark, "buy") || text::equalNoCase(*mark, "up");
            sells += text::equalNoCase(*mark, "sell") || text::equalNoCase(*mark, "down");
        }
    }
    for (std::size_t index : m_counting)
        row.cells[index] = m_columns[index].column.kind() == Kind::buys ? buys : sells;
}

std::string OpenedView::text(const ViewRow& row, int index) const
{
    if (std::size_t(index) >= row.cells.size() || isEmpty(row.cells[std::size_t(index)]))
        return {};
    const Value& cell = row.cells[std::size_t(index)];
    const MiColumn& shown = column(index);
    std::string result = cell.isNumber() ? shown.formatted(cell.toNumber()) : *cell.text();
    if (!shown.counts())
        result += shown.PercSuffix;
    return result;
}

bool OpenedView::isGreen(std::string_view shown)
{
    auto has = [shown](std::string_view part) { return text::containsNoCase(shown, part); };
    return has("Buy") || has("+") || has("Up") || !(has("Sell") || has("Down") || has("-"));
}

void OpenedView::noteFault(Column& column, const std::string& where, const std::string& description)
{
    if (!std::exchange(column.failed, true))
        m_faults.push_back("Column \"" + column.column.ColName + "\"" + where + ": " + description);
}

std::vector<std::string> OpenedView::takeFaults()
{
    return std::exchange(m_faults, {});
}

void OpenedView::SaveWidths(const std::vector<double>& widths)
{
    if (m_columns.empty())
        return;
    const std::vector<ColumnRow> stored = ViewFile::read(*m_suite, m_number).rows;
    std::vector<Column> columns = m_columns;
    files::IniEntries changed;
    for (std::size_t index = 0; index < columns.size(); ++index) {
        ColumnRow& source = columns[index].source;
        const auto now = std::ranges::find(stored, source.number, &ColumnRow::number);
        const int width = text::wholeInt(widths.at(index));
        if (width == columns[index].column.Length || now == stored.end() || now->fields != source.fields)
            continue;
        columns[index].column.Length = width;
        source.fields[ColumnRow::width] = std::to_string(width);
        changed.emplace_back("C" + std::to_string(source.number), source.line());
    }
    if (!changed.empty())
        files::writeIni(ViewFile::path(*m_suite, m_number), "Settings", changed);
    m_columns = std::move(columns);
}

void OpenedView::saveAs(int view)
{
    files::save(ViewFile::path(*m_suite, view), files::read(ViewFile::path(*m_suite, m_number)));
    m_number = view;
}
