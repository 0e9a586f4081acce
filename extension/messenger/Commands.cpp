// What can be done with the messenger's rows: its menus, keys and clicks.

#include <QPlainTextEdit>
#include <algorithm>

#include "extension/Application.h"
#include "extension/common/Addresses.h"
#include "extension/common/Server.h"
#include "extension/messenger/Dialogs.h"
#include "extension/messenger/MessageText.h"
#include "extension/messenger/frmMessenger.h"
#include "platform/desktop/Clipboard.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"

using desktop::ListRow;
namespace keys = desktop::keys;

namespace extension {

void frmMessenger::addCommands()
{
    Application& application = m_application;
    const desktop::MenuLine line{1, "", "-"};
    const auto copy = [this] { desktop::copyText(current() ? current()->text : ""); };
    const auto remove = [this] { return tellingErrors(m_suite, "Error: ", deleteSelected()); };
    const auto userLine = [this](std::string_view name, std::string_view caption,
                                 std::function<Task<void>(Person user)> command) {
        return desktop::MenuLine(1, name, caption, [this, command] { return withUser(command); },
                                 {.enabled = [this] { return current() && current()->user().id != allUsers; }});
    };
    menus().add(m_tasks,
                {
                    {0, "mnuFile", "File"},
                    {1, "mnuFontAndColors", "&Font && Colors", [this] { return m_tools.editColors(); }},
                    line,
                    {1, "mnuKnowledgeLinks", "Links - Knowledge", [this] { return openLinks(); }},
                    {0, "mnuAdmin", "Admin", {.visible = [this] { return m_suite.config.AdminUser; }}},
                    userLine("mnuHisMessages", "User's - Messages",
                             [&](Person user) { return application.Messenger(user.id, user.name); }),
                    line,
                    userLine("mnuLog", "Log", [&](Person user) { return application.Log(1000, user.id); }),
                    line,
                    {1, "mnuCopy", "Copy", copy},
                    line,
                    userLine("mnuSendEmail", "Email", [&](Person user) { return application.NewMail(user.id); }),
                    line,
                    {1, "mnuDeleteMessage", "Delete Message", remove},
                    line,
                    userLine("mnuEditUser", "Edit - User", [&](Person user) { return application.EditUser(user.id); }),
                    line,
                    {1, "mnuReadyMessages", "Ready - Messages", [this] { return pickReadyMessage(); }},
                });
    statusBar().addPanels(m_tasks, {{.stretches = true},
                                    {.visible = false},
                                    {.text = "Links",
                                     .align = desktop::Align::center,
                                     .toolTip = "Click to Open Knowledge Links",
                                     .click = [this] { return openLinks(); }}});

    lv->onDoubleClick = [this](ListRow& row, int) {
        m_tasks.start(open(row.record<Line>().message, row.text(timeColumn)));
    };
    lv->onRightClick = [this] {
        if (m_suite.config.AdminUser)
            menus().popup("mnuAdmin");
    };
    lv->onKeyDown = [this, copy, remove](desktop::Key& key) {
        if (key.is(keys::del))
            m_tasks.start(remove());
        else if (key.is('C', keys::ctrl))
            copy();
        else
            return;
        key.handled = true;
    };
}

const Message* frmMessenger::current() const
{
    return lv->current() ? &lv->current()->record<Line>().message : nullptr;
}

Task<void> frmMessenger::withUser(std::function<Task<void>(Person user)> command)
{
    if (current())
        co_await tellingErrors(m_suite, "Error: ", command(current()->user()));
}

Task<void> frmMessenger::open(Message message, std::string sent)
{
    if (const std::string link = linkIn(message.text); !link.empty())
        co_return co_await openLink(m_suite, link, text::contains(link, "ie=0") ? Opens::inWebWindow : Opens::outside);
    frmMessage window(message, sent);
    co_await window.showDialog(this);
}

Task<void> frmMessenger::deleteSelected()
{
    std::vector<std::int64_t> ids;
    for (const ListRow* row : lv->selectedRows())
        ids.push_back(row->record<Line>().message.id);
    std::ranges::reverse(ids);
    if (ids.empty() || !co_await m_suite.confirm("Are you sure deleting Selected Messages?"))
        co_return;
    for (const std::int64_t id : ids) {
        co_await m_conversation.remove(id);
        if (ListRow* row = lv->find(std::to_string(id)))
            lv->remove(*row);
        m_lines.erase(id);
    }
}

Task<void> frmMessenger::pickReadyMessage()
{
    frmMessages chooser(m_suite.config.foxDir() + "mymessages.txt");
    co_await chooser.showDialog(this);
    if (!chooser.Picked)
        co_return;
    Text1->setPlainText(chooser.List1->currentItem()->text());
    Text1->moveCursor(QTextCursor::End);
    Text1->setFocus();
}

Task<void> frmMessenger::openLinks()
{
    if (!co_await m_suite.config.InternetCheck())
        co_return;
    Common& common = m_suite.common;
    common.PostServerLog("Messenger - Links - Knowledge - Links", 3);
    common.StartScrambled(m_suite.config.OstrynExe(), common.stampedCommand("LINKS", "ABCD"),
                          programs::WindowStyle::hidden);
}

}
