#include "portfolio/boxes/frmBoxList.h"

#include <QPushButton>

#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"

namespace portfolio {

void frmBoxList::onLoad()
{
    setCaption("Boxes");
    List = new QListWidget;
    auto* cmdOK = new QPushButton(QStringLiteral("&OK"));
    auto* cmdCancel = new QPushButton(QStringLiteral("&Cancel"));
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addWidget(List);
    layout->addLayout(desktop::buttonRow({cmdOK, cmdCancel}));

    const auto accept = [this] {
        OKClicked = true;
        hide();
    };
    setDefaultButton(cmdOK);
    setCancelButton(cmdCancel);
    desktop::on(cmdOK, &QPushButton::clicked, accept);
    desktop::on(List.get(), &QListWidget::itemDoubleClicked, accept);
    desktop::on(cmdCancel, &QPushButton::clicked, [this] { hide(); });
}

void frmBoxList::LoadList(std::vector<BoxEntry> boxes)
{
    m_boxes = std::move(boxes);
    for (const BoxEntry& entry : m_boxes)
        List->addItem(desktop::qt(entry.name));
    List->setCurrentRow(0);
}

std::optional<BoxEntry> frmBoxList::picked() const
{
    if (!OKClicked || List->currentRow() < 0)
        return std::nullopt;
    return m_boxes[static_cast<std::size_t>(List->currentRow())];
}

}
