#include "shared/windows/list/frmColumnSettings.h"

#include <QHeaderView>
#include <QToolButton>
#include <algorithm>

#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "shared/settings/windows/ColorSettings.h"
#include "shared/windows/list/ColumnProfile.h"

using desktop::ListRow;
using desktop::ListView;
using desktop::qt;

frmColumnSettings::frmColumnSettings(const Suite& suite) : m_suite(suite)
{
    setCaption("Column Settings");
}

void frmColumnSettings::onLoad()
{
    lv = new ListView;
    m_shownColor = ApplyColorSettings(m_suite, "Gray", *lv).BlueColor;
    lv->setFrameShape(QFrame::Box);
    lv->setMinimumSize(360, 480);
    lv->setCheckBoxes(true);
    lv->setRowDragging(true);
    lv->addColumn({.key = "Columns"});
    lv->addColumn({.key = "Current Position", .align = desktop::Align::right});
    lv->header()->setSectionResizeMode(QHeaderView::Stretch);

    auto button = [](const char* caption, const char* toolTip, auto click) {
        auto* made = desktop::newButton(caption, click);
        made->setToolTip(qt(toolTip));
        return made;
    };
    auto arrow = [this](Qt::ArrowType type, const char* toolTip, int by) {
        auto* made = new QToolButton;
        made->setArrowType(type);
        made->setToolTip(qt(toolTip));
        desktop::on(made, &QToolButton::clicked, [this, by] { arrowClicked(by); });
        return made;
    };
    cmdMoveUp = arrow(Qt::UpArrow, "Move Up", -1);
    cmdMoveDown = arrow(Qt::DownArrow, "Move Down", 1);
    auto* bottom = new QHBoxLayout;
    bottom->addWidget(cmdMoveUp);
    bottom->addWidget(cmdMoveDown);
    bottom->addWidget(button("&All", "Check All", [this] { CheckAll(true); }));
    bottom->addWidget(button("Cl&ear", "", [this] { CheckAll(false); }));
    bottom->addSpacing(16);
    const auto accept = [this] {
        OKClicked = true;
        hide();
    };
    bottom->addLayout(desktop::okCancelRow(*this, accept), 1);

    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addWidget(lv, 1);
    layout->addLayout(bottom);

    lv->onClick = [this](ListRow* row, int) {
        if (!row)
            return;
        row->setChecked(!row->checked());
        checkChanged(*row);
    };
    lv->onCheck = [this](ListRow& row) { checkChanged(row); };
    lv->onDrop = [this](ListRow& row, ListRow* target) { LVDragDropSingle(&row, target); };
}

void frmColumnSettings::Load(std::string_view name, const ListView& source, Reorder reorder)
{
    load();
    setCaption(name.empty() ? "Column Settings" : "Column Settings - " + std::string(name));
    AllowReorder = reorder == Reorder::yes;
    lv->setRowDragging(AllowReorder);
    cmdMoveUp->setVisible(AllowReorder);
    cmdMoveDown->setVisible(AllowReorder);
    for (int column : source.columnsInOrder())
        addColumn(source, column, source.columnPosition(column));
}

void frmColumnSettings::addColumn(const ListView& source, int column, int position)
{
    ListRow& row = lv->add("", source.column(column).caption);
    row.tag = source.column(column).key;
    row.setText(1, text::format(position, text::Pattern::twoDigits));
    row.setChecked(source.columnWidth(column) > 0);
    showCheck(row);
}

void frmColumnSettings::applyTo(ListView& list) const
{
    ListView::Filling quietly(list);
    for (int position = 1; const ListRow& row : lv->rows()) {
        const int column = list.findColumn(row.tag);
        if (column < 0)
            continue; // The list was built anew while the user chose.
        list.setColumnPosition(column, position++);
        if (!row.checked()) {
            list.setColumnWidth(column, 0);
        } else if (list.columnWidth(column) == 0) {
            list.setColumnWidth(column, defaultColumnWidth);
            list.resizeColumnToContents(column);
            list.setColumnWidth(column, std::max(defaultColumnWidth, list.columnWidth(column)));
        }
    }
}

void frmColumnSettings::showCheck(ListRow& row)
{
    row.setToolTip(row.checked() ? "Uncheck to Remove" : "Check to Add");
    row.setRowColor(row.checked() ? m_shownColor : desktop::noColor);
}

void frmColumnSettings::CheckAll(bool checked)
{
    for (ListRow& row : lv->rows()) {
        row.setChecked(checked);
        showCheck(row);
    }
}

void frmColumnSettings::LVDragDropSingle(ListRow* row, ListRow* target)
{
    if (!AllowReorder || !row || !target)
        return;
    lv->moveRow(*row, target->index());
    lv->setCurrent(*row);
    lv->scrollIntoView(*row);
}

void frmColumnSettings::arrowClicked(int by)
{
    ListRow* row = lv->current();
    if (int index = row ? row->index() + by : -1; index >= 0 && index < lv->count())
        LVDragDropSingle(row, &lv->row(index));
}
