#pragma once
// The columns of the view that is open, and what they make of a stock. No widgets.
//
// A cell holds its value, not its text: 100,000 cells are computed at each refresh, and only those in sight are
// formatted. It is Empty, a number, or a text that is no number.

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "main/views/MiColumn.h"
#include "platform/expression/value.h"

class Script;
namespace expression {
class Expression;
}

struct ViewRow {
    const Script* stock;
    std::vector<expression::Value> cells = {}; // one for each column, from the first refresh on
};

class OpenedView
{
public:
    OpenedView() = default;
    /// A damaged row is left out, and a formula that can't be compiled leaves its column blank: see `takeFaults`.
    OpenedView(Suite& suite, const Scripts& scripts, int view);

    int number() const { return m_number; } // 0 before a view is open
    const std::string& name() const { return m_name; }
    int count() const { return int(m_columns.size()); }
    const MiColumn& column(int column) const { return m_columns[std::size_t(column)].column; } // from 0

    /// Gets the text of a view alert.
    using OnAlert = std::function<void(const Script& stock, const std::string& text)>;
    void RefreshRow(ViewRow& row, const OnAlert& alert = {});

    /// What the cell shows.
    std::string text(const ViewRow& row, int column) const;
    /// Whether a cell with that text is green, else red, in a column with colours.
    static bool isGreen(std::string_view text);

    /// What went wrong since the last call, a line each. Each column is named once, however many stocks it fails on. A
    /// division by zero, or a stock without past days or weeks, only gives an empty cell.
    std::vector<std::string> takeFaults();

    /// Writes the widths that changed, one for each column, into the rows that the columns came from. A row that
    /// somebody has changed since stays as it is.
    void SaveWidths(const std::vector<double>& widths);
    /// Copies the file over another view's, and is that view from now on.
    void saveAs(int view);

private:
    struct Column {
        MiColumn column;
        ColumnRow source;
        std::shared_ptr<const expression::Expression> formula;
        bool failed = false;
    };

    expression::Value valueOf(const ViewRow& row, std::size_t column);
    double figureLeftOf(const ViewRow& row, std::size_t column, std::size_t places) const;
    void countMarks(ViewRow& row) const;
    void noteFault(Column& column, const std::string& where, const std::string& description);

    Suite* m_suite = nullptr;
    int m_number = 0;
    std::string m_name;
    std::vector<Column> m_columns;
    std::vector<std::size_t> m_counting; // the columns of buys and sells
    std::vector<std::string> m_faults;
};
