// The code tracker's menu, and its file: an ini file with the ending ".us".

#include "main/Program.h"
#include "main/formulas/frmSQLTracker.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/Strings.h"
#include "platform/files/FileName.h"
#include "platform/files/Files.h"
#include "platform/text/IsFlag.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/alerts/FormulaFault.h"
#include "shared/windows/filters/DocumentDialogs.h"
#include "shared/windows/list/ColumnProfile.h"

namespace {

const std::string section = "Settings";

std::string sharedKey(std::string_view key)
{
    return "JexFilter." + std::string(key);
}

const char* flagText(bool on)
{
    return on ? "True" : "False";
}

/// What is no flag changes nothing.
void readFlag(std::string_view stored, bool& on)
{
    if (text::isFlag(stored))
        on = text::flag(stored);
}

desktop::FileQuestion fileQuestion(const Suite& suite, std::string title)
{
    return {
        .title = std::move(title), .description = "Code File (*.us)", .pattern = "*.us", .name = suite.config.foxDir()};
}

}

desktop::MenuLines frmSQLTracker::fileMenu()
{
    const desktop::MenuLine separator{1, "", "-"};
    return {
        {0, "mnuFile", "File"},
        {1,
         "mnuAlwaysTop",
         "Always TOP",
         [this] { setTopMost(!isTopMost()); },
         {.checked = [this] { return isTopMost(); }}},
        separator,
        switchLine("mnuKeepStockAlwaysInList", "Keep Stock Always In List", keepON),
        separator,
        {1, "mnuNew", "New ", "Ctrl+N", [this] { newTracker(); }},
        {1, "mnuOpen", "Open", "Ctrl+O", [this] { return open(); }},
        {1, "mnuSave", "Save", "Ctrl+S", [this] { return tellingErrors(m_suite, "", save(m_file, "SQL Tracker")); }},
        {1, "mnuSaveAs", "Save As", [this] { return tellingErrors(m_suite, "", save("", "Code Tracker")); }},
        separator,
        {1, "mnuApply", "Apply", "Ctrl+A", [this] { return apply(); }},
        separator,
        {1, "mnuFontAndColors", "Font && Colors", [this] { return m_tools.editColors(); }},
        separator,
        switchLine("mnuAlertON", "Alert ON - When Stock Added in List", alertON),
        switchLine("mnuFlashON", "Flash In Taskbar ON - When Stock Added in List", flashON),
        switchLine("mnuSoundON", "Sound ON - When Flash", soundON),
        separator,
        {1, "mnuSaveColumnSettings", "Save  - Columns Settings",
         [this] {
             m_tools.saveLayout();
             ShowMessage("Columns Settings Saved.");
         }},
        {1, "mnuResetColumnSettings", "Reset  - Columns Settings",
         [this] {
             m_tools.loadLayout(Columns::reset);
             ShowMessage("Ready...");
         }},
        separator,
        {1, "mnuExit", "Exit", [this] { unload(); }},
    };
}

desktop::MenuLine frmSQLTracker::switchLine(std::string_view name, std::string_view caption, SwitchKey key)
{
    bool& on = m_switches.*key.on;
    auto flip = [this, &on, key] {
        on = !on;
        m_suite.common.StoreChoice(sharedKey(key.key), flagText(on), section);
    };
    return {1, name, caption, flip, {.checked = [&on] { return on; }}};
}

void frmSQLTracker::loadSwitches()
{
    for (const SwitchKey& key : {alertON, soundON, flashON, keepON})
        readFlag(m_suite.common.ReadIniValue(sharedKey(key.key), section), m_switches.*key.on);
}

void frmSQLTracker::nameAfterFormula()
{
    setCaption(desktop::utf8(txtSQL->text().left(20)) + "... - Code Tracker");
}

void frmSQLTracker::nameAfterFile(std::string_view kind)
{
    setCaption(text::replace(files::fileName(m_file), ".us", "") + " - " + std::string(kind));
}

void frmSQLTracker::newTracker()
{
    m_file.clear();
    txtSQL->clear();
    track("");
    LoadColumns();
    setCaption("New - SQL Tracked");
    txtSQL->setFocus();
}

Task<void> frmSQLTracker::apply()
{
    if (txtSQL->textColor() != notApplied || text::trim(txtSQL->formula()).empty())
        co_return;
    if (!co_await VerifySQL())
        co_return;
    nameAfterFormula();
    track(txtSQL->formula());
    showCount(" Stocks found...");
}

Task<bool> frmSQLTracker::VerifySQL()
{
    const Scripts& scripts = m_program.scripts;
    const std::string typed = txtSQL->formula();
    std::string failure;
    try {
        tryFormula(scripts, scripts.FormatScript(typed), Wanted::value);
        co_return true;
    } catch (const Error& error) {
        failure = error.description();
    }
    if (const auto fault = findFormulaFault(scripts, typed))
        txtSQL->point(*fault);
    co_await m_suite.tell("Error in Code: " + failure);
    co_return false;
}

// --- The file

Task<void> frmSQLTracker::open()
{
    const std::string path = co_await desktop::ShowFileDialog(this, fileQuestion(m_suite, "Open File"));
    try {
        if (!path.empty())
            OpenFile(path);
    } catch (const Error&) {
        // The tracker stays as it is, with the file that it had.
    }
}

void frmSQLTracker::OpenFile(const std::string& path)
{
    files::read(path); // Below, a file that can't be read would count as an empty one.
    load();
    auto stored = [&](std::string_view key) { return m_suite.common.ReadIniValue(key, section, path); };
    restorePlace(*this, section, path);
    ApplyColumnProfile(m_suite, {section, path}, *lv);
    for (const SwitchKey& key : {alertON, soundON, flashON})
        readFlag(stored(key.key), m_switches.*key.on);
    m_file = path;
    LoadMe(stored("Script"), files::fileName(path));
    nameAfterFile("Code Tracker");
}

/// Asks for a path if it is given none.
Task<void> frmSQLTracker::save(std::string path, std::string kind)
{
    if (path.empty())
        path = co_await askWhereToSave(m_suite, this, fileQuestion(m_suite, "Save File"), ".us");
    if (path.empty())
        co_return;
    SaveFile(path);
    m_file = path;
    nameAfterFile(kind);
    ShowMessage("Brackmoor - File Saved...");
}

void frmSQLTracker::SaveFile(const std::string& path) const
{
    files::IniEntries entries = placeEntries(*this);
    std::ranges::move(profileEntries(*lv), std::back_inserter(entries));
    entries.emplace_back("Sort", "0"); // the width of a column that older versions have
    entries.emplace_back("Script", txtSQL->formula());
    for (const SwitchKey& key : {alertON, soundON, flashON})
        entries.emplace_back(key.key, flagText(m_switches.*key.on));
    files::writeIni(path, section, entries);
}
