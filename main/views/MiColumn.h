#pragma once
// One column of a custom view, ready to be computed: its formula is rewritten once, when it is set.

#include <optional>
#include <string>
#include <string_view>

#include "main/views/ViewFile.h"

class Scripts;

class MiColumn
{
public:
    /// Four formulas are no expressions over a stock: they look at the other cells of its row.
    enum class Kind {
        formula,
        buys,         // "@buy"
        sells,        // "@sell"
        pricePerc,    // "@%": the price against the cell to the left
        neighbourPerc // "@2%": that cell against the one before it
    };

    std::string ColName;
    bool PrintFirst = false; // a value stays until the formula gives none
    bool KeepFirst = false;  // a value stays for good
    bool AlertFirst = false; // with PrintFirst: a value that appears is an alert
    std::string frSQL;
    int Length = 0; // twips
    bool ApplyColor = false;
    std::string PercSuffix;
    int Allignment = 0; // as desktop::Align

    /// Nothing for a row without a formula or a width.
    static std::optional<MiColumn> from(const ColumnRow& row, const Scripts& scripts);

    /// A "%" only stands behind the figure: the percentages of a stock are hundredths already.
    void ValFormat(std::string_view format);
    const std::string& ValFormat() const { return m_format; }
    void SQL(std::string_view formula, const Scripts& scripts);
    const std::string& SQL() const { return m_formula; }
    Kind kind() const { return m_kind; }
    /// No switch and no suffix applies to a count.
    bool counts() const { return m_kind == Kind::buys || m_kind == Kind::sells; }

    /// The value in the column's format, without the suffix.
    std::string formatted(double value) const;

private:
    std::string m_format;
    std::string m_formula;
    Kind m_kind = Kind::formula;
};
