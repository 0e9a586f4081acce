#pragma once
// Opens the code-filter editor and the code trackers, and brings their menu entries and keys.

#include <string>

#include "platform/desktop/MenuLine.h"
#include "platform/desktop/Window.h"

class Program;
class frmSQLFilters;
struct FilterHost;

class FormulaTools
{
public:
    explicit FormulaTools(Program& program);
    FormulaTools(const FormulaTools&) = delete;

    /// The program's one editor, for the market watch.
    void ApplySQL();
    /// The same editor, for another window from now on.
    void openEditor(FilterHost host);
    /// A second editor, in which a formula is picked for a tracker.
    void OpenSQLTrackers();
    /// A further tracker with each call. Code and title may be empty.
    void OpenCodeTracker(const std::string& code, const std::string& title);

    /// "Code Filters" and "Code Trackers", for the end of a window's filter menu.
    desktop::MenuLines menu();

private:
    Program& m_program;
    desktop::WindowRef<frmSQLFilters> m_filterEditor;
    desktop::WindowRef<frmSQLFilters> m_trackerEditor;
};
