#include "extension/links/frmLinks.h"

#include <QScrollBar>

#include "extension/common/Addresses.h"
#include "extension/common/Server.h"
#include "extension/links/frmSaveSettings.h"
#include "platform/desktop/Clipboard.h"
#include "platform/desktop/Controls.h"
#include "platform/desktop/Dialogs.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/Strings.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"

using desktop::ListRow;
using desktop::qt;

namespace extension {

namespace {

enum Column { textColumn, linkColumn };

Link linkOf(const ListRow& row)
{
    return {std::stoll(row.tag), row.text(linkColumn), row.text(textColumn)};
}

void fill(ListRow& row, const Link& link)
{
    row.tag = std::to_string(link.id);
    row.setText(textColumn, link.text);
    row.setText(linkColumn, link.link);
}

}

frmLinks::frmLinks(Suite& suite) : m_suite(suite), m_tools(suite, *this, *lv, "frmLinks", HeaderRule::toggle) {}

void frmLinks::onLoad()
{
    setCaption(title);
    m_tools.fillWindow();
    desktop::closeOnEscape(*this);
    m_tools.addColumns({{"Text", 8000}, {"Link", 0}});
    Width(10485);
    Height(6405);
    centerOnScreen();
    m_tools.loadLayout(Columns::keep);
    m_tools.stockOf = [](const ListRow& row) { return row.text(linkColumn) + " >> " + row.text(textColumn); };

    lv->setRowDragging(true);
    lv->onDrop = [this](ListRow& dragged, ListRow* target) { LVDragDropSingle(dragged, target); };
    lv->onDoubleClick = [this](ListRow&, int) { m_tasks.start(open()); };
    lv->onRightClick = [this] { menus().popup("mnuFile"); };
    menus().add(m_tasks, {
                             {0, "mnuFile", "&File"},
                             {1, "mnuOpen", "Open", "Ctrl+O", [this] { return open(); }},
                             {1, "", "-"},
                             {1, "mnuFind", "Find", "Ctrl+F", [this] { return find(); }},
                             {1, "", "-"},
                             {1, "mnuFontAndColors", "&Font && Colors", [this] { return m_tools.editColors(); }},
                             {1, "", "-"},
                             {1, "mnuCopyLink", "&Copy Link", "Ctrl+C", [this] { copy(); }},
                             {0, "mnuAdmin", "Admin", {.visible = [this] { return m_suite.config.AdminUser; }}},
                             adminLine("mnuNew", "New", &frmLinks::add),
                             adminLine("mnuEdit", "Edit", &frmLinks::edit),
                             adminLine("mnuDelete", "Delete", &frmLinks::remove),
                             {1, "", "-"},
                             adminLine("mnuUpdateAll", "Update All", &frmLinks::updateAll),
                         });
}

void frmLinks::onResize()
{
    const int width = body()->width() - lv->verticalScrollBar()->sizeHint().width();
    lv->setColumnWidth(textColumn, desktop::twips(width) - 100);
}

Task<void> frmLinks::LoadMe()
{
    load();
    const auto loading = m_suite.common.ShowLoading("Brackmoor:  Loading Links...");
    const LinkList list = co_await fetchLinks(m_suite);
    m_isServers = list.isServers;
    m_tools.stopSorting();
    const desktop::ListView::Filling filling(*lv);
    lv->clear();
    for (const Link& link : list.links)
        fill(lv->add("", ""), link);
}

Task<void> frmLinks::open()
{
    if (const ListRow* row = lv->current())
        co_await openLink(m_suite, row->text(linkColumn), Opens::outside);
}

void frmLinks::copy()
{
    if (lv->current())
        desktop::copyText(m_tools.stockOf(*lv->current()));
}

Task<void> frmLinks::find()
{
    const auto wanted = co_await desktop::inputBox(this, {"Find For", "Find", m_lastSearch});
    if (!wanted || wanted->empty())
        co_return;
    const bool again = std::exchange(m_lastSearch, *wanted) == *wanted;
    for (int index = again && lv->current() ? lv->current()->index() + 1 : 0; index < lv->count(); ++index) {
        if (ListRow& row = lv->row(index); qt(row.text()).contains(qt(*wanted), Qt::CaseInsensitive)) {
            lv->setCurrent(row);
            lv->scrollIntoView(row);
            break;
        }
    }
}

void frmLinks::LVDragDropSingle(ListRow& dragged, ListRow* target)
{
    if (!target)
        return;
    lv->moveRow(dragged, target->index());
    lv->setCurrent(dragged);
    lv->scrollIntoView(dragged);
}

// --- The administrator's commands

desktop::MenuLine frmLinks::adminLine(std::string_view name, std::string_view caption,
                                      Task<void> (frmLinks::*command)())
{
    const auto isIdle = [this] { return m_change.idle(); };
    const auto start = [this, isIdle, command] {
        if (isIdle())
            m_change.start(tellingErrors(m_suite, "Error: ", (this->*command)()));
    };
    return {1, name, caption, start, {.enabled = isIdle}};
}

Task<bool> frmLinks::confirmTwice(std::string question, std::string again)
{
    if (!co_await m_suite.confirm(question, Suite::Enter::no))
        co_return false;
    co_await m_suite.common.WaitSeconds(2);
    co_return co_await m_suite.confirm(again, Suite::Enter::no);
}

Task<void> frmLinks::add()
{
    frmSaveSettings editor(m_suite, {});
    co_await editor.showDialog(this);
    if (editor.Saved)
        co_await LoadMe();
}

Task<void> frmLinks::edit()
{
    ListRow* row = lv->current();
    if (!row)
        co_return;
    frmSaveSettings editor(m_suite, linkOf(*row));
    co_await editor.showDialog(this);
    fill(*row, editor.Record);
}

Task<void> frmLinks::remove()
{
    ListRow* row = lv->current();
    if (!row)
        co_return;
    const std::string beginning = desktop::utf8(qt(row->text()).left(20));
    if (!co_await confirmTwice("Are you sure you want to delete Link \"" + beginning + "...?", "Sure again?"))
        co_return;
    co_await execute(m_suite, deleteStatement(linkOf(*row)));
    lv->remove(*row);
}

Task<void> frmLinks::updateAll()
{
    if (!m_isServers)
        co_return co_await m_suite.tell("These links are not the server's whole list, so they can't replace it. "
                                        "Please open this window again.");
    if (!co_await confirmTwice("Are you sure you want to delete all Links and update it again in arranged order?",
                               "Are you Sure again?"))
        co_return;
    std::vector<Link> links;
    for (const ListRow& row : lv->rows())
        links.push_back(linkOf(row));
    co_await execute(m_suite, replaceAllStatements(links));
    co_await LoadMe();
}

}
