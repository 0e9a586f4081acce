#include "main/views/frmMiTupkaDef.h"

#include <QLabel>
#include <QLineEdit>
#include <QScopedValueRollback>
#include <QVBoxLayout>
#include <algorithm>

#include "main/commands/Lines.h"
#include "main/marketwatch/frmSettings.h"
#include "main/views/frmMiTupkaColumn.h"
#include "main/views/frmMiTupkaDefSaveAs.h"
#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "platform/desktop/Strings.h"
#include "platform/files/Files.h"
#include "shared/settings/Passwords.h"
#include "shared/windows/list/ColumnWidths.h"

using desktop::Align;
using desktop::ListRow;
using desktop::qt;

namespace {

constexpr const char* viewIsFull =
    "You have already added 50 Columns in this View.\nDelete unnecessary Coulmns and Try adding New again.";

ColumnRow columnIn(const ListRow& row)
{
    ColumnRow column;
    for (int field = 0; field < ColumnRow::fieldCount; ++field)
        column.fields[field] = row.text(field);
    return column;
}

void put(const ColumnRow& column, ListRow& row)
{
    for (int field = 0; field < ColumnRow::fieldCount; ++field)
        row.setText(field, column.fields[field]);
}

}

frmMiTupkaDef::frmMiTupkaDef(Suite& suite, const Scripts& scripts)
    : m_suite(suite), m_scripts(scripts), m_administrator(suite.config.AdminUser),
      m_tools(suite, *this, *lv, "frmMiTupkaDef", HeaderRule::none)
{
}

void frmMiTupkaDef::LoadMe(int view)
{
    const ViewFile file = ViewFile::read(m_suite, view);
    m_view = view;
    ExistingColumns = view == ViewFile::library;
    load();
    setCaption(ExistingColumns ? "Existing Columns" : "TUPKA Edit - " + ViewFile::title(view));
    txtViewName->setText(qt(file.name));
    for (const ColumnRow& column : file.rows)
        LoadRow(column);
    const double labelWidth = lv->columnWidth(ColumnRow::label);
    lv->resizeColumnToContents(ColumnRow::label); // with room for the library's check boxes
    lv->setColumnWidth(ColumnRow::label, std::max(labelWidth, lv->columnWidth(ColumnRow::label)));
    if (ExistingColumns) { // The library's explanations take the room that its short formulas leave.
        lv->resizeColumnToContents(ColumnRow::formula);
        lv->resizeColumnToContents(ColumnRow::comment);
        constexpr double scrollBar = 400, widest = 20000; // of a small screen
        double needed = scrollBar;
        for (int column = 0; column < lv->columnCount(); ++column)
            needed += lv->columnWidth(column);
        Width(std::clamp(needed, Width(), std::max(Width(), widest)));
    }
    showCount();
    if (!ExistingColumns && file.name.empty())
        txtViewName->setFocus();
}

// --- Building

void frmMiTupkaDef::onLoad()
{
    auto* layout = new QVBoxLayout(body());
    layout->setContentsMargins(0, 8, 0, 0);
    layout->setSpacing(8);
    layout->addLayout(buildHead());
    if (mayEdit()) {
        layout->addLayout(buildButtons());
        menus().add(m_tasks, menuLines());
    }
    layout->addWidget(lv, 1);
    statusBar().addPanel({.stretches = true});
    Width(17400);
    Height(8400);
    LoadColumns();

    lv->setMultiSelect(true);
    lv->setCheckBoxes(ExistingColumns);
    if (!mayEdit())
        return;
    lv->setRowDragging(true);
    lv->onDrop = [this](ListRow& dragged, ListRow* target) {
        if (target)
            moveRow(dragged, target->index());
    };
    lv->onCheck = [this](ListRow& row) {
        if (m_arranging)
            joinItsKind(*lv, row);
    };
    lv->onDoubleClick = [this](ListRow&, int) { m_tasks.start(editColumn()); };
    lv->onRightClick = [this] { menus().popup("mnuFile"); };
}

/// In the order of a row's fields.
void frmMiTupkaDef::LoadColumns()
{
    m_tools.addColumns({
        {"Label", 1300},
        {"Value", 6000, Align::left},
        {"Format", 700},
        {"Length", 900, Align::right, "Width"},
        {"Alignment"},
        {"PrintFirst", 900, Align::center, "Print First"},
        {"KeepFirst", 900, Align::center, "Keep First"},
        {"AlertFirst", 900, Align::center, "Alert First"},
        {"ApplyColor", 900, Align::center, "Apply Color"},
        {"Comment", 2000, Align::left},
    });
    widenColumns(*lv);
    m_tools.loadLayout();
    lv->stopSorting(); // The rows' order is the view's.
}

QLayout* frmMiTupkaDef::buildHead()
{
    auto* lblName = new QLabel(qt(ExistingColumns ? "Check the Columns to Add in View and Click OK" : "View Name:"));
    txtViewName = new QLineEdit(body());
    txtViewName->setVisible(!ExistingColumns);
    auto* cmdOK =
        desktop::newButton(ExistingColumns ? "OK" : "Save && Close", [this] { m_tasks.start(saveAndClose()); });
    auto* cmdCancel = desktop::newButton("&Cancel", [this] { leave(); });
    setDefaultButton(cmdOK);
    setCancelButton(cmdCancel);

    auto* head = new QHBoxLayout;
    head->setContentsMargins(8, 0, 8, 0);
    head->addWidget(lblName);
    head->addWidget(txtViewName, 1);
    head->addLayout(desktop::buttonRow({cmdOK, cmdCancel}), 1);
    return head;
}

QLayout* frmMiTupkaDef::buildButtons()
{
    auto* buttons = new QHBoxLayout;
    buttons->setContentsMargins(8, 0, 8, 0);
    auto add = [&](const char* caption, desktop::Action action) {
        buttons->addWidget(desktop::newButton(caption, [this, action] { action.run(&m_tasks); }));
    };
    if (!ExistingColumns)
        add("Existing Columns", [this] { return addExistingColumns(); });
    add("New Column", [this] { return newColumn(); });
    add("Edit Column", [this] { return editColumn(); });
    add("Delete Columns", [this] { return deleteSelected(); });
    add("Move Up", [this] { moveCurrent(-1); });
    add("Move Down", [this] { moveCurrent(1); });
    buttons->addStretch(1);
    return buttons;
}

desktop::MenuLines frmMiTupkaDef::menuLines()
{
    auto help = [this] {
        return m_suite.common.ShowWebPage(joined(m_suite.config.WebUrl(), "help/sql.mht"), "SQL Help", 8000, 16000);
    };
    auto upload = [this] { return tellingErrors(m_suite, "Error uploading Columns\n", uploadExistingColumns()); };
    return {
        {0, "mnuFile", "&File"},
        {1, "mnuAddExistingColumns", "Add - Existing Columns", [this] { return addExistingColumns(); }},
        separator(),
        {1, "mnuNewColumn", "New - Column", [this] { return newColumn(); }},
        {1, "mnuEditColumn", "Edit  - Column", [this] { return editColumn(); }},
        separator(),
        {1, "mnuDeleteColumn", "Delete - Columns", [this] { return deleteSelected(); }},
        {1, "mnuDeleteAllColumns", "Delete All - Columns", [this] { return deleteAll(); }},
        separator(),
        {1, "mnuSaveView", "Save - View", [this] { return save(); }},
        {1, "mnuSaveViewAs", "Save - View As", [this] { return saveAs(); }},
        separator(),
        {1, "mnuFontAndColors", "Font && Colors", [this] { return m_tools.editColors(); }},
        {1, "mnuHelpSQL", "Help - SQL", help},
        separator(),
        {1, "mnuExit", "Exit", [this] { leave(); }},
        {0, "mnuAdmin", "Admin", {.visible = [this] { return m_administrator; }}},
        {1, "mnuUploadExistingColumns", "Upload      - Existing Columns", upload},
        {1, "mnuArrangeColumns", "Arrange    - Columns", [this] { m_arranging = !m_arranging; },
         desktop::MenuState{.checked = [this] { return m_arranging; }}},
    };
}

void frmMiTupkaDef::showCount()
{
    ShowMessage(std::to_string(lv->count()) + " Columns in View.");
}

void frmMiTupkaDef::leave()
{
    if (!ExistingColumns) // the library's widths follow its texts
        events::guarded([this] { m_tools.saveLayout(); });
    hide();
}

desktop::Closing frmMiTupkaDef::onClose(desktop::ClosedBy by)
{
    if (by == desktop::ClosedBy::user)
        leave();
    return by == desktop::ClosedBy::user ? desktop::Closing::hide : desktop::Closing::unload;
}

// --- Rows

void frmMiTupkaDef::LoadRow(const ColumnRow& column)
{
    put(column, lv->add("", ""));
}

void frmMiTupkaDef::moveRow(ListRow& row, int index)
{
    lv->moveRow(row, index);
    lv->setCurrent(row);
    lv->scrollIntoView(row);
}

void frmMiTupkaDef::moveCurrent(int places)
{
    ListRow* row = lv->current();
    if (row && row->index() + places >= 0 && row->index() + places < lv->count())
        moveRow(*row, row->index() + places);
}

Task<void> frmMiTupkaDef::newColumn()
{
    if (isFull())
        co_return co_await m_suite.tell(viewIsFull);
    frmMiTupkaColumn editor(m_suite, m_scripts);
    editor.add([this](const ColumnRow& column) {
        if (isFull())
            return false;
        LoadRow(column);
        lv->scrollIntoView(lv->row(lv->count() - 1));
        showCount();
        return true;
    });
    co_await editor.showDialog(this);
    showCount();
}

Task<void> frmMiTupkaDef::editColumn()
{
    ListRow* row = lv->current();
    if (!row)
        co_return;
    frmMiTupkaColumn editor(m_suite, m_scripts);
    editor.edit(columnIn(*row), [this, row](const ColumnRow& column) {
        put(column, *row);
        ShowMessage("Ready...");
        return true;
    });
    co_await editor.showDialog(this);
}

Task<void> frmMiTupkaDef::deleteSelected()
{
    if (lv->selectedRows().empty())
        co_return;
    if (!co_await m_suite.confirm(
            "Are you sure you want to delete Selected Columns?\nYou have to Save the View after done."))
        co_return;
    for (ListRow* row : lv->selectedRows())
        lv->remove(*row);
    showCount();
    co_await m_suite.tell("Selected Columns Deleted. You have to save the View to make this in effect.");
}

Task<void> frmMiTupkaDef::deleteAll()
{
    if (lv->count() == 0)
        co_return;
    if (!co_await m_suite.confirm(
            "Are you sure you want to delete All Columns?\nYou have to Save the View after done."))
        co_return;
    lv->clear();
    showCount();
}

// --- Saving

Task<bool> frmMiTupkaDef::SaveView(int view)
{
    if (!ExistingColumns && lv->count() > ViewFile::mostColumns) {
        const std::string refusal =
            "You have added " + std::to_string(lv->count()) + " Columns. Only 50 Columns allowed in one View.";
        ShowMessage(refusal);
        co_await m_suite.tell(refusal);
        co_return false;
    }
    ViewFile file{.name = desktop::utf8(txtViewName->text())};
    for (const ListRow& row : lv->rows())
        file.rows.push_back(columnIn(row));
    file.write(m_suite, view);
    co_return true;
}

Task<void> frmMiTupkaDef::save()
{
    co_await SaveView(m_view);
}

Task<void> frmMiTupkaDef::saveAndClose()
{
    OK = co_await SaveView(m_view);
    if (OK)
        leave();
}

Task<void> frmMiTupkaDef::saveAs()
{
    frmMiTupkaDefSaveAs dialog(m_view, ViewFile::title);
    co_await dialog.showDialog(this);
    if (!dialog.OK)
        co_return;
    const std::string title = ViewFile::title(dialog.view());
    if (!co_await m_suite.confirm("Are you sure you want to overwrite " + title + " View?"))
        co_return;
    if (!co_await SaveView(dialog.view()))
        co_return;
    m_view = dialog.view();
    setCaption("TUPKA Edit - " + title);
}

// --- The library

Task<void> frmMiTupkaDef::addExistingColumns()
{
    if (m_fetching)
        co_return;
    if (!m_administrator && isFull())
        co_return co_await m_suite.tell(viewIsFull);
    if (!files::exists(ViewFile::path(m_suite, ViewFile::library))) {
        QScopedValueRollback fetching(m_fetching, true);
        const std::optional<Error> error =
            co_await errorOf(ViewFile::download(m_suite, std::string(libraryId), ViewFile::library));
        if (error)
            co_await m_suite.tell("Error downloading Exiting Columns\n" + error->description() +
                                  "\n\nPossible internet down or Existing Columns not available this time.");
    }

    frmMiTupkaDef library(m_suite, m_scripts);
    library.LoadMe(ViewFile::library);
    co_await library.showDialog(this);
    for (const ListRow& row : library.lv->rows()) {
        if (library.OK && row.checked())
            LoadRow(columnIn(row));
    }
    // An empty one, saved after a failed download, would keep the real one from being fetched.
    if (library.lv->count() == 0)
        Common::DeleteFile(ViewFile::path(m_suite, ViewFile::library));
    showCount();
}

Task<void> frmMiTupkaDef::uploadExistingColumns()
{
    constexpr int few = 100;
    if (!co_await m_suite.confirm(
            "Are you sure you want to upload this View on Brackmoor Server for Existing Columns?"))
        co_return;
    if (lv->count() < few) {
        if (!co_await m_suite.confirm("There are only " + std::to_string(lv->count()) +
                                      " Columns. Are you sure you want to continue?"))
            co_return;
    }
    if (!co_await askPassword(m_suite, this, "Please enter password", defaults::AdminPassword))
        co_return;
    if (!co_await SaveView(m_view))
        co_return;
    co_await ViewFile::upload(m_suite, std::string(libraryId), m_view);
    co_await m_suite.tell("Existing Columns uploaded Successfully...");
}
