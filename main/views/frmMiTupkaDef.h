#pragma once
// The editor of one view: its name, and a list with a row for each column. Nothing reaches the file before a save.
// Loaded with the library, the same window is the list of existing columns that a user ticks.

#include "main/views/ViewFile.h"
#include "platform/desktop/Window.h"
#include "shared/windows/list/ListTools.h"

class QLineEdit;
class QLayout;
class Scripts;

class frmMiTupkaDef : public desktop::Window
{
public:
    frmMiTupkaDef(Suite& suite, const Scripts& scripts);

    /// A file that can't be read is an error, so that no save takes its place.
    void LoadMe(int view);

    bool OK = false; // saved and closed
    /// The view that is edited: another one after "Save As".
    int view() const { return m_view; }

    desktop::ListView* const lv = new desktop::ListView(body());

protected:
    void onLoad() override;
    desktop::Closing onClose(desktop::ClosedBy by) override;

private:
    bool mayEdit() const { return !ExistingColumns || m_administrator; }
    bool isFull() const { return !ExistingColumns && lv->count() >= ViewFile::mostColumns; }

    void LoadColumns();
    QLayout* buildHead();
    QLayout* buildButtons();
    desktop::MenuLines menuLines();
    void showCount();
    void leave();

    void LoadRow(const ColumnRow& column);
    void moveRow(desktop::ListRow& row, int index);
    void moveCurrent(int places);

    Task<bool> SaveView(int view);
    Task<void> save();
    Task<void> saveAndClose();
    Task<void> saveAs();
    Task<void> newColumn();
    Task<void> editColumn();
    Task<void> deleteSelected();
    Task<void> deleteAll();
    Task<void> addExistingColumns();
    Task<void> uploadExistingColumns();

    Suite& m_suite;
    const Scripts& m_scripts;
    const bool m_administrator;
    ListTools m_tools;
    QLineEdit* txtViewName = nullptr;
    int m_view = 0;
    bool ExistingColumns = false; // the library: it may have any number of columns
    bool m_arranging = false;     // ticked rows gather at the top
    bool m_fetching = false;      // the library is on its way
    events::Tasks m_tasks;
};
