#include "shared/settings/windows/frmInput.h"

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
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addWidget(txtBox);
    layout->addLayout(desktop::okCancelRow(*this, [this] {
        OK = true;
        hide();
    }));
    txtBox->setFocus();
}
