#include "chartfeed/windows/frmSelectList.h"

#include "chartfeed/windows/FeedList.h"
#include "chartfeed/windows/NameList.h"
#include "platform/desktop/DialogParts.h"
#include "shared/settings/windows/ColorSettings.h"
#include "shared/stock/Scripts.h"

namespace chartfeed {

void frmSelectList::onLoad()
{
    setCaption("Select In List");
    Width(4200);
    Height(7200);
    lv = new NameList;
    lv->markOnClick(ApplyColorSettings(m_suite, NameList::colorsOf, *lv).BlueColor, grey);

    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addWidget(lv);
    layout->addLayout(desktop::okCancelRow(*this, [this] {
        OKPressed = true;
        hide();
    }));
}

void frmSelectList::LoadStockList(const Scripts& scripts, const FeedList& listed)
{
    const desktop::ListView::Filling filling(*lv);
    for (const Script& record : scripts)
        if (!listed.contains(record.iName))
            lv->add(record.iName, record.iName);
}

}
