#include "main/views/frmMiTupkaDefSaveAs.h"

#include <QComboBox>
#include <QPushButton>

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
    auto* cmdOK = new QPushButton(QStringLiteral("&Save"));
    auto* cmdCancel = new QPushButton(QStringLiteral("&Cancel"));

    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addWidget(cboViewName);
    layout->addLayout(desktop::buttonRow({cmdOK, cmdCancel}));
    setDefaultButton(cmdOK);
    setCancelButton(cmdCancel);
    for (QPushButton* button : {cmdOK, cmdCancel}) {
        desktop::on(button, &QPushButton::clicked, [this, saves = button == cmdOK] {
            OK = saves;
            hide();
        });
    }
}

int frmMiTupkaDefSaveAs::view() const
{
    return cboViewName->currentData().toInt();
}
