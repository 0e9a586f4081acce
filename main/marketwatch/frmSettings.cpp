#include "main/marketwatch/frmSettings.h"

using desktop::ListRow;
namespace keys = desktop::keys;

void joinItsKind(desktop::ListView& list, ListRow& row)
{
    const int step = row.checked() ? -1 : 1;
    int index = row.index();
    while (index + step >= 0 && index + step < list.count() && list.row(index + step).checked() != row.checked())
        index += step;
    list.moveRow(row, index);
}

void frmSettings::onLoad()
{
    frmColumnSettings::onLoad();
    lv->onKeyDown = [this](desktop::Key& key) {
        if (key.is('A', keys::ctrl) || key.is('R', keys::ctrl)) {
            CheckAll(key.code == 'A');
            key.handled = true;
        }
    };
}

void frmSettings::LoadColumns(const desktop::ListView& source)
{
    int shown = 0;
    for (int column : source.columnsInOrder())
        if (source.columnWidth(column) > 0)
            addColumn(source, column, ++shown);
    for (int column = 0; column < source.columnCount(); ++column)
        if (source.columnWidth(column) == 0)
            addColumn(source, column, shown + 1);
}

void frmSettings::checkChanged(ListRow& row)
{
    frmColumnSettings::checkChanged(row);
    joinItsKind(*lv, row);
}
