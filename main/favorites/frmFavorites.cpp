#include "main/favorites/frmFavorites.h"

#include <QToolButton>

#include "shared/stock/Scripts.h"

void frmFavorites::LoadFavoritesSettings(const Scripts& scripts)
{
    load();
    setCaption("Favorites Settings");
    cmdMoveUp->setToolTip(QStringLiteral("Select All"));
    cmdMoveDown->setToolTip(QStringLiteral("UnSelect All"));
    AllowReorder = false;
    lv->setRowDragging(false);
    lv->setCaption(0, "Name");
    lv->setCaption(1, "Price");
    for (const Script& stock : scripts) {
        desktop::ListRow& row = lv->add(stock.iName, stock.iName);
        row.setText(1, text::fromNumber(stock.Price));
        row.setChecked(stock.inFavorite);
        showCheck(row);
    }
    lv->sort(0, desktop::SortOrder::ascending, desktop::SortBy::text);
    lv->stopSorting();
    if (lv->count() > 0)
        lv->setCurrent(lv->row(0));
}

void frmFavorites::showCheck(desktop::ListRow& row)
{
    frmColumnSettings::showCheck(row);
    row.setToolTip(row.checked() ? "Uncheck to Remove from Favorite" : "Check to Add in Favorite");
}
