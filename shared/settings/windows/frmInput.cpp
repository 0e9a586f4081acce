#include "shared/settings/windows/frmInput.h"

#include <QPushButton>

#include "platform/desktop/DialogParts.h"

namespace {
constexpr int longestText = 50;
}

frmInput::frmInput()
{
    setCaption("SQL Save AS");
    setFrame({.resizable = false});
}

void frmInput::onLoad()
{
    txtBox = new QLineEdit;
    txtBox->setMaxLength(longestText);
    txtBox->setMinimumWidth(22 * txtBox->fontMetrics().height());
    auto* cmdOK = new QPushButton(QStringLiteral("&OK"));
    auto* cmdCancel = new QPushButton(QStringLiteral("&Cancel"));
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addWidget(txtBox);
    layout->addLayout(desktop::buttonRow({cmdOK, cmdCancel}));

    setDefaultButton(cmdOK);
    setCancelButton(cmdCancel);
    auto close = [this](bool ok) {
        OK = ok;
        hide();
    };
    desktop::on(cmdOK, &QPushButton::clicked, [close] { close(true); });
    desktop::on(cmdCancel, &QPushButton::clicked, [close] { close(false); });
    txtBox->setFocus();
}

void frmInput::SelectAll()
{
    txtBox->selectAll();
}
