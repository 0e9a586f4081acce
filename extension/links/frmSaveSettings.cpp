#include "extension/links/frmSaveSettings.h"

#include <QFormLayout>

#include "extension/common/Server.h"
#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"

using desktop::qt;
using desktop::utf8;

namespace extension {

void frmSaveSettings::onLoad()
{
    setCaption(Record.id == 0 ? "New Link" : "Edit Link");
    QFont font(qt("Courier New"));
    font.setStyleHint(QFont::TypeWriter);
    txtKey = new QLineEdit(qt(Record.text));
    txtValue = new QLineEdit(qt(Record.link));
    for (QLineEdit* box : {txtKey.get(), txtValue.get()}) {
        box->setFont(font);
        box->setMinimumWidth(64 * box->fontMetrics().averageCharWidth());
    }
    auto* boxes = new QFormLayout;
    boxes->addRow(qt("Text"), txtKey);
    boxes->addRow(qt("Link"), txtValue);

    auto* cmdSave = desktop::newButton("&Save", [this] { m_tasks.start(save()); });
    auto* cmdEncrypt = desktop::newButton("&Encrypt", [this] {
        txtValue->setText(qt(Common::ScrambleText(utf8(txtValue->text()), m_suite.config.commandKey())));
    });
    auto* Command1 = desktop::newButton("&Decrypt", [this] { m_tasks.start(tellingErrors(m_suite, "", decrypt())); });
    auto* cmdCancel = desktop::newButton("&Cancel", [this] { hide(); });
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addLayout(boxes);
    layout->addLayout(desktop::buttonRow({cmdSave, cmdEncrypt, Command1, cmdCancel}));
    setDefaultButton(cmdSave);
    setCancelButton(cmdCancel);
    txtKey->setFocus();
}

/// Refuses to close while the server has yet to say whether it took the link.
desktop::Closing frmSaveSettings::onClose(desktop::ClosedBy by)
{
    return by == desktop::ClosedBy::user && !body()->isEnabled() ? desktop::Closing::refuse : desktop::Closing::unload;
}

Task<void> frmSaveSettings::save()
{
    const Link link = asStored({Record.id, utf8(txtValue->text()), utf8(txtKey->text())});
    body()->setEnabled(false);
    co_await tellingErrors(m_suite, "Error: ", store(link));
    body()->setEnabled(true);
    txtKey->setFocus();
    if (Saved)
        hide();
}

Task<void> frmSaveSettings::store(Link link)
{
    co_await execute(m_suite, saveStatement(link));
    Record = link;
    Saved = true;
}

Task<void> frmSaveSettings::decrypt()
{
    txtValue->setText(qt(Common::UnscrambleText(utf8(txtValue->text()), m_suite.config.commandKey())));
    co_return;
}

}
