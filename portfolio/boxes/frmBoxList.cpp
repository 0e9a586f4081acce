#include "portfolio/boxes/frmBoxList.h"

#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"

namespace portfolio {

void frmBoxList::onLoad()
{
    setCaption("Boxes");
    List = new QListWidget;
    const auto accept = [this] {
        OKClicked = true;
        hide();
    };
    desktop::on(List.get(), &QListWidget::itemDoubleClicked, accept);
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addWidget(List);
    layout->addLayout(desktop::okCancelRow(*this, accept));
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
