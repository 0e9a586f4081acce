#include "main/views/MiColumn.h"

#include <algorithm>

#include "platform/text/Numbers.h"
#include "shared/settings/Common.h"
#include "shared/stock/QuotedTexts.h"
#include "shared/stock/Scripts.h"

namespace {

constexpr double widest = 32767;

constexpr std::pair<std::string_view, MiColumn::Kind> specialFormulas[] = {
    {"@buy", MiColumn::Kind::buys},
    {"@sell", MiColumn::Kind::sells},
    {"@%", MiColumn::Kind::pricePerc},
    {"@2%", MiColumn::Kind::neighbourPerc},
};

/// "~" joins texts, but only in a formula without quotes.
std::string rewritten(std::string_view formula, const Scripts& scripts)
{
    if (!text::contains(formula, "\""))
        return text::replace(scripts.FormatScript(formula), "~", "&");
    return formatOutsideQuotes(scripts, formula);
}

}

std::optional<MiColumn> MiColumn::from(const ColumnRow& row, const Scripts& scripts)
{
    const std::optional<double> width = text::number(row.fields[ColumnRow::width]);
    if (!width || text::trim(row.fields[ColumnRow::formula]).empty())
        return {};
    MiColumn column;
    column.ColName = row.fields[ColumnRow::label];
    column.SQL(row.fields[ColumnRow::formula], scripts);
    column.PrintFirst = row.isOn(ColumnRow::printFirst);
    column.KeepFirst = row.isOn(ColumnRow::keepFirst);
    column.AlertFirst = row.isOn(ColumnRow::alertFirst);
    column.ApplyColor = row.isOn(ColumnRow::applyColor);
    column.ValFormat(row.fields[ColumnRow::format]);
    column.Length = text::wholeInt(std::clamp(*width, 0.0, widest));
    column.Allignment = Common::GetAlignment(row.fields[ColumnRow::alignment]);
    return column;
}

void MiColumn::ValFormat(std::string_view format)
{
    m_format = text::replace(format, "%", "");
    if (m_format.size() < format.size())
        PercSuffix = "%";
}

void MiColumn::SQL(std::string_view formula, const Scripts& scripts)
{
    m_formula = formula;
    m_kind = Kind::formula;
    for (auto [word, kind] : specialFormulas) {
        if (text::equalNoCase(formula, word))
            m_kind = kind;
    }
    frSQL = rewritten(formula, scripts);
}

std::string MiColumn::formatted(double value) const
{
    return text::trim(m_format).empty() ? text::fromNumber(value) : text::format(value, m_format);
}
