#include "main/views/frmMiTupkaDefSaveAs.h"

#include <QComboBox>

#include "main/views/ViewFile.h"
#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"

frmMiTupkaDefSaveAs::frmMiTupkaDefSaveAs(int from, const std::function<std::string(int)>& entry)
    : cboViewName(new QComboBox)
{
    setCaption(ViewFile::title(from) + " Save As");
    setFrame({.resizable = false, .taskbar = false});
    for (int view = 1; view <= ViewFile::ownViews; ++view) {
        if (view != from)
            cboViewName->addItem(desktop::qt(entry(view)), view);
    }
    cboViewName->setMinimumContentsLength(32);
    cboViewName->setMaxVisibleItems(ViewFile::ownViews);

    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addWidget(cboViewName);
    const auto accept = [this] {
        OK = true;
        hide();
    };
    layout->addLayout(desktop::okCancelRow(*this, accept, "&Save"));
}

int frmMiTupkaDefSaveAs::view() const
{
    return cboViewName->currentData().toInt();
}
