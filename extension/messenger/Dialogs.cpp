#include "extension/messenger/Dialogs.h"

#include <QLabel>
#include <QPlainTextEdit>

#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "platform/files/Files.h"
#include "platform/text/Text.h"

using desktop::qt;

namespace extension {

void frmSendTo::onLoad()
{
    setCaption("Send To");
    setFrame({.resizable = false});
    const auto answer = [this](std::optional<std::int64_t> to) {
        ToUid = to;
        hide();
    };
    auto* cmdSelected = desktop::newButton(m_selected ? text::replace(m_selected->name, "&", "&&") : "Selected",
                                           [this, answer] { answer(m_selected->id); });
    auto* cmdAllUsers = desktop::newButton("All Users", [answer] { answer(allUsers); });
    auto* cmdCancel = desktop::newButton("Cancel", [answer] { answer({}); });
    cmdSelected->setEnabled(m_selected.has_value());
    desktop::dialogLayout(*this)->addLayout(desktop::buttonRow({cmdSelected, cmdAllUsers, cmdCancel}));
    setCancelButton(cmdCancel);
    // The Enter that sent the message may come twice: it never writes to everybody.
    (m_selected && m_selected->id != allUsers ? cmdSelected : cmdCancel)->setFocus();
}

void frmMessage::onLoad()
{
    setCaption("Message");
    auto* box = new QPlainTextEdit(qt("From: " + m_message.from.name + "   To: " + m_message.to.name + "\n\n" +
                                      text::replace(m_message.text, " - ", "\n")));
    box->setReadOnly(true);
    box->setMinimumSize(460, 220);
    auto* lblSent = new QLabel(qt(m_sent));
    auto* cmdClose = desktop::newButton("&Close", [this] { unload(); });
    QHBoxLayout* foot = desktop::buttonRow({cmdClose});
    foot->insertWidget(0, lblSent);
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addWidget(box);
    layout->addLayout(foot);
    setDefaultButton(cmdClose);
    setCancelButton(cmdClose);
    cmdClose->setFocus();
}

void frmMessages::onLoad()
{
    setCaption("Messages");
    List1 = new QListWidget;
    List1->setMinimumSize(460, 260);
    const std::string file = files::readOrEmpty(m_file);
    for (const std::string_view line : files::linesIn(file, files::EmptyLines::stop))
        List1->addItem(qt(line));
    auto* cmdCancel = desktop::newButton("Cancel", [this] { hide(); });
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addWidget(List1);
    layout->addLayout(desktop::buttonRow({cmdCancel}));
    setCancelButton(cmdCancel);
    desktop::on(List1.get(), &QListWidget::itemDoubleClicked, [this] { pick(); });
}

void frmMessages::onKeyDown(desktop::Key& key)
{
    if (key.is(desktop::keys::enter) && List1->hasFocus() && List1->currentItem()) {
        key.handled = true;
        pick();
    }
}

void frmMessages::pick()
{
    Picked = true;
    hide();
}

}
