#include "shared/windows/filters/frmSQLFilters.h"

#include "platform/desktop/Dialogs.h"
#include "platform/desktop/Menu.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/alerts/FormulaFault.h"

using desktop::ListRow;
using desktop::MenuLines;
namespace keys = desktop::keys;

namespace {

constexpr desktop::Color lightYellow = desktop::rgb(255, 255, 208);

std::string allOf(const std::vector<std::string>& codes)
{
    return codes.size() == 1 ? codes.front() : "(" + text::join(codes, ") And (") + ")";
}

}

frmSQLFilters::frmSQLFilters(Suite& suite, OpenTracker openTracker)
    : txtSQL(new FormulaBox(suite, *this, lv, lightYellow, 480)), m_suite(suite), m_openTracker(std::move(openTracker)),
      m_tools(suite, *this, *lv, "frmSQLFilters", HeaderRule::none), m_recent(suite)
{
}

void frmSQLFilters::onLoad()
{
    Width(10000);
    Height(6000);
    centerOnScreen();
    menus().add(m_tasks, fileMenu());
    menus().add(m_edits, codeMenu());
    for (int index = 1; index <= RecentFilterFiles::most; ++index)
        menus().addToGroup("mnuFiles", index, "");

    m_tools.addColumns({{"Name", 2000}, {"Code", 5000, desktop::Align::left}});
    lv->setMultiSelect(true);
    lv->setRowDragging(true);
    lv->onClick = [this](ListRow*, int) { rowClicked(); };
    lv->onDoubleClick = [this](ListRow&, int) { m_edits.start(m_forTrackers ? openInTracker() : editEntry()); };
    lv->onKeyDown = [this](desktop::Key& key) { listKey(key); };
    lv->onRightClick = [this] { menus().popup("mnuSQL"); };
    lv->onDrop = [this](ListRow& dragged, ListRow* target) { LVDragDropSingle(dragged, target); };
}

MenuLines frmSQLFilters::fileMenu()
{
    auto telling = [this](const char* prefix, Task<void> (frmSQLFilters::*command)()) {
        return [=, this] { return tellingErrors(m_suite, prefix, (this->*command)()); };
    };
    return {
        {0, "mnuFile", "&File"},
        {1, "mnuNewFile", "New", [this] { return newFile(); }},
        {1, "mnuOpenFile", "Open", telling("", &frmSQLFilters::openFile)},
        {1, "mnuSaveFile", "Save", telling("", &frmSQLFilters::saveFile)},
        {1, "mnuSaveAsFile", "Save As", telling("", &frmSQLFilters::saveFileAs)},
        {1, "", "-"},
        {1, "mnuSaveSettings", "Save Settings", [this] { saveLayout(); }},
        {1, "mnuFontAndColors", "Font And Colors", [this] { return m_tools.editColors(); }},
        {1, "mnuTextFontSize", "Text Font Size", [this] { return askFontSize(); }},
        {1, "", "-"},
        {1, "mnuRestoreFromServer", "Open - Server Code File",
         telling("Error Opening File - ", &frmSQLFilters::restoreFromServer)},
        {1, "mnuSaveOnServer", "Save - On Server", telling("Error Saving File - ", &frmSQLFilters::saveOnServer)},
        {1, "", "-"},
        {1, "mnuFiles", "1. Brackmoor - Code File",
         [this](desktop::MenuItem& item) { return tellingErrors(m_suite, "", openRecent(item.index())); }},
        {1, "", "-"},
        {1, "mnuSQLHelp", "Code - Help",
         [this] {
             m_suite.common.PostServerLog("Help - SQL Help", 3);
             return m_suite.common.ShowWebPage(m_suite.config.WebUrl() + "help/sql.mht", "SQL Help", 8000, 16000);
         }},
    };
}

MenuLines frmSQLFilters::codeMenu()
{
    const desktop::MenuState ifHostCan = {.enabled = [this] { return bool(m_host.RemoveAllFilters); }};
    return {
        {0, "mnuSQL", "&Code"},
        {1, "mnuNew", "&New", [this] { return newEntry(); }},
        {1, "mnuSave", "&Save", [this] { return tellingErrors(m_suite, "Error - ", saveBox()); }},
        {1, "mnuEdit", "&Edit", [this] { return editEntry(); }},
        {1, "mnuDelete", "&Delete", [this] { return deleteEntry(); }},
        {1, "mnuCopy", "&Copy", [this] { return copyEntry(); }},
        {1, "mnuRename", "Rename", [this] { return renameEntry(); }},
        {1, "mnuMoveFirst", "Move Frist", [this] { moveFirst(); }},
        {1, "mnuRemoveScriptFilter", "Remove - Code Filter", [this] { removeFilters(); }, ifHostCan},
        {1, "mnuOpenJexFilters", "Open - With Code-Tracker", [this] { return openInTracker(); }},
    };
}

void frmSQLFilters::OpenForSQLTrackers()
{
    m_forTrackers = true;
    txtSQL->hide();
}

void frmSQLFilters::Initialize(FilterHost host, const Scripts& stocks)
{
    load();
    if (host.window != m_host.window)
        lv->clearSelection(); // The new host would seem to have the selected filters.
    m_host = std::move(host);
    m_hostWatch = std::make_unique<QObject>();
    if (m_host.window)
        connect(m_host.window, &QObject::destroyed, m_hostWatch.get(), [this] { unload(); });
    m_stocks = &stocks;
    if (isVisible())
        return; // The user may be typing a formula.

    m_tools.useColorsOf("frmSQLFilters");
    txtSQL->loadFontSize();
    m_tools.loadLayout(Columns::keep);
    m_recent.load();
    FlushFilesMenu();
    m_tasks.start(tellingErrors(m_suite, "", openLastFile()));
}

void frmSQLFilters::onActivate()
{
    if (m_edits.idle())
        followFile();
}

void frmSQLFilters::onUnload()
{
    m_edits.stop();
    m_tasks.stop();
    saveLayout();
}

void frmSQLFilters::saveLayout() const
{
    try {
        m_tools.saveLayout();
    } catch (const Error&) {
        // The window opens where it did before.
    }
}

Task<void> frmSQLFilters::askFontSize()
{
    const std::optional<std::string> answer = co_await desktop::inputBox(
        this, {"Text Font Size", "Brackmoor", text::fromNumber(txtSQL->font().pointSizeF())});
    if (!answer || text::trim(*answer).empty())
        co_return;
    if (const std::optional<double> points = text::number(*answer); points && *points >= 8 && *points <= 18)
        txtSQL->storeFontSize(*points);
    else
        co_await m_suite.tell("Invalid Font Size. Please Set between 8 to 18");
}

// --- Keys and clicks

void frmSQLFilters::onKeyDown(desktop::Key& key)
{
    if (focusWidget() == txtSQL)
        boxKey(key);
}

void frmSQLFilters::boxKey(desktop::Key& key)
{
    const bool leftToTheBox =
        key.code == 'A' || key.code == 'S' || key.code == 'C' || key.code == 'V' || key.code == 'R';
    if (key.code == keys::enter) {
        key.handled = true;
        m_tasks.start(applyBox());
    } else if (key.is('F', keys::ctrl)) {
        key.handled = true;
        m_tasks.start(tellRewritten());
    } else {
        if (key.code == keys::escape)
            setState(desktop::WindowState::minimized);
        if (key.shift == keys::ctrl && !leftToTheBox && m_host.KeyDown)
            m_host.KeyDown(key);
    }
}

Task<void> frmSQLFilters::tellRewritten()
{
    co_await m_suite.common.ShowMsgBox(m_stocks->FormatScript(txtSQL->formula()), Common::oneButton, "&OK", "&Cancel",
                                       "Formated Script");
}

void frmSQLFilters::listKey(desktop::Key& key)
{
    if (key.code == keys::del) {
        key.handled = true;
        m_edits.start(deleteEntry());
    } else if (key.code == keys::enter) {
        key.handled = true;
        m_tasks.start(m_suite.config.Simulating ? openInTracker() : ApplySelectedFilters());
    } else if (key.code == keys::escape) {
        key.handled = true;
        if (m_forTrackers)
            unload();
        else
            setState(desktop::WindowState::minimized); // as in the box
    }
}

void frmSQLFilters::rowClicked()
{
    if (m_forTrackers || !lv->current())
        return;
    const std::vector<ListRow*> selected = lv->selectedRows();
    txtSQL->formula(selected.size() == 1 ? selected.front()->text(codeColumn) : std::string());
    m_tasks.start(ApplySelectedFilters());
}

// --- The host

Task<void> frmSQLFilters::ApplySelectedFilters()
{
    std::string failure;
    try {
        std::vector<std::string> codes;
        for (const ListRow* row : lv->selectedRows()) {
            const std::string code = row->text(codeColumn);
            if (const std::optional<FormulaFault> fault = findFormulaFault(*m_stocks, code))
                co_return co_await m_suite.tell(fault->message()); // The host would list no stock, and not say why.
            codes.push_back(m_stocks->FormatScript(code));
        }
        if (m_host.SQLScripts)
            m_host.SQLScripts(codes);
        if (codes.empty())
            co_return;
        if (!m_host.SQLScripts)
            m_host.AddFreeScript(allOf(codes));
        m_host.ApplyFilter();
        m_suite.common.PostServerLog("SQL Applied: " + (codes.size() == 1 ? codes.front() : "More Than 1"), 6);
        co_return;
    } catch (const Error& error) {
        failure = error.description();
    }
    co_await m_suite.tell(failure +
                          "\nError Applying Filter Script.\nPlease check the syntex of the script and try again");
}

Task<void> frmSQLFilters::applyBox()
{
    int failure = 0;
    try {
        if (!co_await VerifyScript())
            co_return;
        const std::string typed = txtSQL->formula();
        m_host.AddFreeScript(m_stocks->FormatScript(typed));
        m_host.ApplyFilter();
        if (!text::equalNoCase(typed, m_lastFreeFormula)) {
            m_suite.common.PostServerLog("Free Script - " + typed, 5);
            m_lastFreeFormula = typed;
        }
        co_return;
    } catch (const Error& error) {
        failure = error.number();
    }
    co_await m_suite.tell("Invalid Script. Please correct it and try again " + std::to_string(failure));
}

Task<bool> frmSQLFilters::VerifyScript()
{
    const std::optional<FormulaFault> fault = findFormulaFault(*m_stocks, txtSQL->formula());
    if (!fault)
        co_return true;
    txtSQL->point(*fault);
    co_await m_suite.tell(fault->message());
    co_return false;
}

void frmSQLFilters::removeFilters()
{
    if (!m_host.RemoveAllFilters)
        return;
    if (m_host.SQLScripts)
        m_host.SQLScripts({});
    lv->clearSelection();
    m_host.RemoveAllFilters();
}

Task<void> frmSQLFilters::openInTracker()
{
    if (!m_openTracker)
        co_await m_suite.tell("Try this through Main screen of Brackmoor.");
    else if (const ListRow* row = lv->current())
        m_openTracker(row->text(codeColumn), row->text());
}
