#pragma once
// Writes figures beside the stock names of a workbook's view sheets. What to write stands in its sheet "Config": below
// "#" and a view sheet's name in column A, a formula for each column from B on.

#include <memory>

#include "platform/spreadsheet/Office.h"

class Scripts;
namespace expression {
class Expression;
}

namespace portfolio {

class SheetFeed
{
public:
    enum class Mode {
        snapshot, // one block; the cells beside a name that is no stock are emptied
        rowByRow, // rows of names that are no stocks stay as they are
    };
    enum class Setup { ready, noViewSheet, noConfigSheet, noFormulas };

    SheetFeed(const Scripts& scripts, spreadsheet::Book book) : m_scripts(scripts), m_book(std::move(book)) {}

    /// The active sheet becomes the view sheet; in place of Config, the first other one.
    Task<Setup> SetViewSheet();
    /// The same, if the user has turned to another sheet than Config. Else nothing is read, and nothing returned.
    Task<std::optional<Setup>> followActiveSheet();
    /// Reads and compiles the sheet's formulas. One that is wrong is an error, which names its cell.
    Task<Setup> choose(std::string sheet);

    const std::string& viewSheet() const { return m_sheet; }
    bool hasFormulas() const { return !m_formulas.empty(); }
    /// The sheets with "NAME" in A1.
    Task<std::vector<std::string>> viewSheets() const;

    /// One pass. A formula without a value for a stock, such as a new one, shows "#N/A" there. One without a value
    /// for any of them is an error, and then nothing was written.
    Task<void> write(Mode mode) const;

private:
    using Formulas = std::vector<std::shared_ptr<const expression::Expression>>;

    Task<Formulas> GetRowScript(std::string key) const;
    /// A row for each name; an empty one where there is no such stock.
    spreadsheet::Rows figuresOf(const spreadsheet::Rows& names) const;

    const Scripts& m_scripts;
    spreadsheet::Book m_book;
    std::string m_sheet;
    Formulas m_formulas;
};

}
