#pragma once
// The code-filter editor: the user's list of named formulas, and a box for one that is only tried. It filters nothing
// itself, but hands formulas to its host:
//
//     if (!m_editor)
//         m_editor = desktop::makeWindow<frmSQLFilters>(m_suite);
//     m_editor->Initialize({.AddFreeScript = ..., .ApplyFilter = ..., .window = this}, m_scripts);
//     m_editor->toFront();
//
// Every change of the list is written at once: to its file, or to fire/tmpSQL.SQL while it has none.

#include <memory>

#include "platform/desktop/Window.h"
#include "shared/windows/filters/FilterFile.h"
#include "shared/windows/filters/FilterHost.h"
#include "shared/windows/filters/FormulaBox.h"
#include "shared/windows/list/ListTools.h"

class Scripts;
class frmSQL;

class frmSQLFilters : public desktop::Window
{
public:
    /// Opens a formula in a code tracker. Only the main program has those.
    using OpenTracker = std::function<void(std::string code, std::string title)>;
    explicit frmSQLFilters(Suite& suite, OpenTracker openTracker = {});

    /// Call it before `Initialize` where the list is only there to pick a formula for a tracker: it then has no formula
    /// box.
    void OpenForSQLTrackers();
    /// Works for this host from now on. Unless the window is open, loads the file that was open last. Shows nothing.
    void Initialize(FilterHost host, const Scripts& stocks);

    /// A missing file is an empty one. One that can't be read is an error, and changes nothing.
    void LoadSQLFile(const std::string& path);
    void SaveSQLFile();
    CodeFilters filters() const;

    desktop::ListView* lv = new desktop::ListView(body());
    FormulaBox* txtSQL;

protected:
    void onLoad() override;
    void onActivate() override;
    void onUnload() override;
    void onKeyDown(desktop::Key& key) override;

private:
    // frmSQLFilters.cpp: the window, and what it asks of its host
    desktop::MenuLines fileMenu();
    desktop::MenuLines codeMenu();
    void saveLayout() const;
    void boxKey(desktop::Key& key);
    Task<void> tellRewritten();
    void listKey(desktop::Key& key);
    void rowClicked();
    Task<void> ApplySelectedFilters();
    Task<void> applyBox();
    Task<bool> VerifyScript();
    void removeFilters();
    Task<void> openInTracker();
    Task<void> askFontSize();

    // Entries.cpp: changing the list
    void insert(int index, const CodeFilter& filter);
    Task<void> saveBox();
    Task<void> newEntry();
    Task<void> editEntry();
    Task<void> copyEntry();
    Task<void> deleteEntry();
    Task<void> renameEntry();
    void moveFirst();
    void LVDragDropSingle(desktop::ListRow& dragged, const desktop::ListRow* target);
    Task<bool> askForCode(frmSQL& dialog, std::string caption, const desktop::ListRow* from);

    // FileCommands.cpp
    void fill(const CodeFilters& filters);
    void leaveFile();
    void nameAfterFile(std::string_view kind);
    void remember(const std::string& path);
    void FlushFilesMenu();
    void followFile();
    Task<void> openLastFile();
    Task<bool> ConfirmDiscardNew();
    Task<void> newFile();
    Task<void> openFile();
    Task<void> openRecent(int index);
    Task<void> saveFile();
    Task<void> saveFileAs();
    Task<bool> confirmServer(std::string question);
    Task<void> saveOnServer();
    Task<void> restoreFromServer();

    static constexpr int codeColumn = 1;

    Suite& m_suite;
    OpenTracker m_openTracker;
    FilterHost m_host;
    std::unique_ptr<QObject> m_hostWatch; // ends the connection to the host's window
    const Scripts* m_stocks = nullptr;
    ListTools m_tools;
    bool m_forTrackers = false;
    std::string m_file;   // empty: a new list
    std::string m_onDisk; // its text, as last read or written
    RecentFilterFiles m_recent;
    std::string m_lastFreeFormula;
    events::Tasks m_edits; // the commands that hold a row while they wait: they end when the list is filled anew
    events::Tasks m_tasks;
};
