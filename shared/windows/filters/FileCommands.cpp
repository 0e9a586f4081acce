// The code-filter editor's files, and their copy on the server.

#include "platform/desktop/Menu.h"
#include "platform/files/FileName.h"
#include "platform/files/Files.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/ConfirmationCode.h"
#include "shared/windows/filters/DocumentDialogs.h"
#include "shared/windows/filters/ServerCopy.h"
#include "shared/windows/filters/frmSQLFilters.h"

void frmSQLFilters::fill(const CodeFilters& filters)
{
    m_edits.stop();
    lv->clear();
    for (const CodeFilter& filter : filters)
        insert(lv->count(), filter);
    lv->clearSelection(); // A selected row would look applied.
}

void frmSQLFilters::nameAfterFile(std::string_view kind)
{
    setCaption(std::string(kind) + " - Brackmoor - " + text::replaceNoCase(files::fileName(m_file), ".sql", "") +
               ".SQL");
}

void frmSQLFilters::LoadSQLFile(const std::string& path)
{
    std::string content = files::exists(path) ? files::read(path) : std::string();
    try {
        fill(filtersIn(content));
    } catch (const Error& error) {
        throw Error(error.number(), path + "\n" + error.description());
    }
    m_file = path;
    m_onDisk = std::move(content);
    txtSQL->clear();
    if (!m_forTrackers)
        txtSQL->setFocus();
    // The usual file is remembered without its path, so that a moved or copied installation opens its own.
    m_suite.common.WriteIniValue("SQLFile", path == m_suite.config.SQLFile() ? "" : path, "Settings");
    nameAfterFile(m_forTrackers ? "Open Code Tracker" : "Code Filters");
}

void frmSQLFilters::SaveSQLFile()
{
    std::string content = filterText(filters());
    if (!m_file.empty())
        files::save(m_file, content);
    else if (!content.empty())
        files::save(m_suite.config.fireDir() + "tmpSQL.SQL", content);
    m_onDisk = std::move(content);
}

/// Reads the file again if it was changed elsewhere. Another editor, of this program or of the scanner, may have it
/// open, and the next change here would undo that editor's.
void frmSQLFilters::followFile()
{
    if (m_file.empty() || !files::exists(m_file))
        return;
    try {
        std::string content = files::read(m_file);
        if (content == m_onDisk)
            return;
        fill(filtersIn(content));
        m_onDisk = std::move(content);
    } catch (const Error&) {
        leaveFile(); // What can't be read isn't written over.
    }
}

/// The list has no file from now on.
void frmSQLFilters::leaveFile()
{
    m_file.clear();
    setCaption("Code Filters - Brackmoor - New File");
}

Task<void> frmSQLFilters::openLastFile()
{
    if (m_file.empty() && lv->count() > 0)
        co_return; // The user hasn't saved this list yet.
    const std::string usual = m_suite.config.SQLFile();
    const std::string last = RestoreOldVersion(m_suite) ? usual : m_suite.common.ReadIniValue("SQLFile", "Settings");
    leaveFile(); // in case the file can't be read
    fill({});
    LoadSQLFile(files::exists(last) ? last : usual);
}

// --- Recent files

void frmSQLFilters::remember(const std::string& path)
{
    m_recent.AddFile(path);
    m_recent.save();
    FlushFilesMenu();
}

void frmSQLFilters::FlushFilesMenu()
{
    const std::vector<std::string>& paths = m_recent.paths();
    for (int index = 1; index <= RecentFilterFiles::most; ++index) {
        desktop::MenuItem& item = menus()("mnuFiles", index);
        const bool used = index <= int(paths.size());
        item.tag = used ? paths[std::size_t(index - 1)] : std::string();
        item.setCaption(std::to_string(index + 1) + ". " + text::replace(files::fileName(item.tag), "&", "&&"));
        item.setVisible(used);
    }
}

// --- The menu

Task<bool> frmSQLFilters::ConfirmDiscardNew()
{
    if (lv->count() == 0 || !m_file.empty())
        co_return true;
    co_return co_await m_suite.common.ShowMsgBox("You have not yet saved New File. You may loose your work.\n"
                                                 "Are you sure you want to continue without Save?",
                                                 Common::secondIsDefault, "Yes Continue", "Cancel");
}

Task<void> frmSQLFilters::newFile()
{
    if (!co_await ConfirmDiscardNew())
        co_return;
    txtSQL->clear();
    fill({});
    leaveFile();
}

Task<void> frmSQLFilters::openFile()
{
    if (!co_await ConfirmDiscardNew())
        co_return;
    const std::string path =
        co_await desktop::ShowFileDialog(this, {.title = "Open File - Brackmoor",
                                                .description = "Brackmoor Code Filter File (*.sql)",
                                                .pattern = "*.sql",
                                                .name = m_suite.config.foxDir()});
    if (path.empty())
        co_return;
    LoadSQLFile(path);
    remember(path);
}

Task<void> frmSQLFilters::openRecent(int index)
{
    if (!co_await ConfirmDiscardNew())
        co_return;
    if (index == 0)
        LoadSQLFile(m_suite.config.SQLFile());
    else if (const std::string path = menus()("mnuFiles", index).tag; files::exists(path))
        LoadSQLFile(path);
}

Task<void> frmSQLFilters::saveFile()
{
    if (m_file.empty())
        co_await saveFileAs();
    else
        SaveSQLFile();
}

Task<void> frmSQLFilters::saveFileAs()
{
    const std::string path = co_await askWhereToSave(m_suite, this,
                                                     {.title = "Save As - Brackmoor",
                                                      .description = "Brackmoor SQL Filter File (*.SQL)",
                                                      .pattern = "*.SQL",
                                                      .name = m_suite.config.foxDir()},
                                                     ".SQL");
    if (path.empty())
        co_return;
    std::string content = filterText(filters());
    files::save(path, content); // first: a place that can't be written doesn't become the list's file
    m_file = path;
    m_onDisk = std::move(content);
    nameAfterFile("Code Filters");
    remember(path);
}

// --- The server

Task<bool> frmSQLFilters::confirmServer(std::string question)
{
    if (!co_await m_suite.confirm(std::move(question), Suite::Enter::no))
        co_return false;
    co_return co_await AskConfirmationCode(m_suite, 3, this);
}

Task<void> frmSQLFilters::saveOnServer()
{
    if (!co_await confirmServer("Are you sure you want to save your SQL File on Server?\n\n"
                                "Only you can restore it back your SQL File"))
        co_return;
    if (m_file.empty())
        throw Error(errors::fileNotFound, "The list has no file yet. Please save it first.");
    co_await storeFilters(m_suite, m_suite.config.UID, files::read(m_file));
    co_await m_suite.tell("Saved Successfully");
}

Task<void> frmSQLFilters::restoreFromServer()
{
    if (!co_await ConfirmDiscardNew())
        co_return;
    if (!co_await confirmServer("Are you sure you want to Restore your Code File from Server?\n\n"
                                "You can restore only if you have already it Saved on Server"))
        co_return;
    std::string userId = m_suite.config.UID;
    if (m_suite.config.AdminUser) {
        const std::optional<std::string> answer = co_await desktop::inputBox(this, {"Enter UID", "Brackmoor", userId});
        if (!answer || text::trim(*answer).empty())
            co_return;
        userId = text::trim(*answer);
    }

    const std::string content = co_await fetchFilters(m_suite, userId);
    if (content.empty()) {
        co_await m_suite.tell("No File on Server");
        co_return;
    }
    filtersIn(content); // Throws for an error page, which must not replace the last copy.
    const std::string path = m_suite.config.fireDir() + "SQLScripts.sql";
    files::save(path, content);
    LoadSQLFile(path);
    setCaption("Code - Brackmoor - Server File");
    co_await m_suite.tell(
        "Restored Successfully.\nPlease verify and Save Local if you want to overwrite Local SQL File");
}
