// The commands of the code-filter editor that change its list.

#include <algorithm>

#include "platform/desktop/Strings.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/frmInput.h"
#include "shared/windows/alerts/frmSQL.h"
#include "shared/windows/filters/frmSQLFilters.h"

using desktop::ListRow;

namespace {

/// Nothing when the user cancels.
Task<std::optional<std::string>> askForName(desktop::Window* owner, std::string caption, std::string proposed)
{
    frmInput input;
    input.txtBox->setText(desktop::qt(proposed));
    input.setCaption(caption);
    input.SelectAll();
    co_await input.showDialog(owner);
    if (!input.OK)
        co_return std::nullopt;
    co_return desktop::utf8(input.txtBox->text());
}

}

CodeFilters frmSQLFilters::filters() const
{
    CodeFilters listed;
    for (const ListRow& row : lv->rows())
        listed.push_back({row.text(), row.text(codeColumn)});
    return listed;
}

void frmSQLFilters::insert(int index, const CodeFilter& filter)
{
    lv->insert(index, "", filter.name).setText(codeColumn, filter.code);
}

Task<void> frmSQLFilters::saveBox()
{
    const std::string code = txtSQL->formula();
    if (code.empty())
        co_return;
    ListRow* const current = lv->current();
    const std::optional<std::string> name =
        co_await askForName(this, "Code Save As", current ? current->text() : desktop::utf8(txtSQL->text().left(25)));
    if (!name)
        co_return;

    ListRow* target = nullptr;
    if (name->empty()) {
        if (!co_await m_suite.confirm("Are you sure you want to save the script with no Name?"))
            co_return;
    } else {
        auto bearsIt = [&](const ListRow& row) { return row.text() == *name; };
        const desktop::ListRows rows = lv->rows();
        if (auto first = std::ranges::find_if(rows, bearsIt); first != rows.end())
            target = current && bearsIt(*current) ? current : &*first;
        const bool unforeseen = target != current || std::ranges::any_of(rows, [&](const ListRow& row) {
                                    return bearsIt(row) && !row.selected();
                                });
        if (target && unforeseen &&
            !co_await m_suite.confirm("Code Name already exists. Are you sure you want to overwrite it?"))
            co_return;
    }

    if (target)
        target->setText(codeColumn, code);
    else
        insert(0, {*name, code});
    SaveSQLFile();
}

Task<bool> frmSQLFilters::askForCode(frmSQL& dialog, std::string caption, const ListRow* from)
{
    dialog.setCaption(caption);
    if (from) {
        dialog.name(from->text());
        dialog.formula(text::replace(from->text(codeColumn), " && ", "\r\n"));
    }
    co_await dialog.showDialog(this);
    co_return dialog.OKClicked;
}

Task<void> frmSQLFilters::newEntry()
{
    frmSQL dialog(m_suite, *m_stocks);
    if (co_await askForCode(dialog, "Code - New", nullptr))
        insert(0, {dialog.name(), FormatThisScript(dialog.formula())});
    SaveSQLFile();
}

Task<void> frmSQLFilters::editEntry()
{
    ListRow* const row = lv->current();
    if (!row)
        co_return;
    frmSQL dialog(m_suite, *m_stocks);
    if (co_await askForCode(dialog, "Code - Edit", row)) {
        row->setText(0, dialog.name());
        row->setText(codeColumn, FormatThisScript(dialog.formula()));
        m_suite.common.PostServerLog("SQL Edit: " + dialog.formula(), 6);
    }
    SaveSQLFile();
}

Task<void> frmSQLFilters::copyEntry()
{
    if (!lv->current())
        co_return;
    frmSQL dialog(m_suite, *m_stocks);
    if (co_await askForCode(dialog, "Filter Script - New", lv->current()))
        insert(lv->count(), {dialog.name(), text::replace(dialog.formula(), "\r\n", " && ")});
    SaveSQLFile();
}

Task<void> frmSQLFilters::deleteEntry()
{
    ListRow* const row = lv->current();
    if (!row || focusWidget() != lv)
        co_return;
    if (!co_await m_suite.confirm("Are you sure you want to delete following Script?\n\n" + row->text() + "\n" +
                                  row->text(codeColumn)))
        co_return;
    lv->remove(*row);
    SaveSQLFile();
}

Task<void> frmSQLFilters::renameEntry()
{
    ListRow* const row = lv->current();
    if (!row)
        co_return;
    const std::optional<std::string> name = co_await askForName(this, "SQL Rename As", row->text());
    if (!name || name->empty())
        co_return;
    row->setText(0, *name);
    SaveSQLFile();
}

void frmSQLFilters::moveFirst()
{
    if (ListRow* row = lv->current(); row && row->index() > 0)
        LVDragDropSingle(*row, &lv->row(0));
}

void frmSQLFilters::LVDragDropSingle(ListRow& dragged, const ListRow* target)
{
    if (target) {
        lv->moveRow(dragged, target->index());
        lv->setCurrent(dragged);
        lv->scrollIntoView(dragged);
    }
    SaveSQLFile();
}
