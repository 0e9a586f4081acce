#include "main/marketwatch/frmSettings.h"

using desktop::ListRow;
namespace keys = desktop::keys;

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

/// The column joins the shown ones at their end, or the hidden ones at their beginning.
void frmSettings::checkChanged(ListRow& row)
{
    frmColumnSettings::checkChanged(row);
    int index = row.index();
    if (row.checked())
        while (index > 0 && !lv->row(index - 1).checked())
            --index;
    else
        while (index + 1 < lv->count() && lv->row(index + 1).checked())
            ++index;
    lv->moveRow(row, index);
}
