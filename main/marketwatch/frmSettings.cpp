#include "main/marketwatch/frmSettings.h"

#include <QHeaderView>
#include <QPushButton>
#include <QToolButton>

#include "platform/desktop/Strings.h"
#include "platform/text/Numbers.h"
#include "shared/settings/windows/ColorSettings.h"
#include "shared/settings/windows/DialogParts.h"

using desktop::ListRow;
using desktop::ListView;
using desktop::qt;
namespace keys = desktop::keys;

frmSettings::frmSettings(const Suite& suite) : m_suite(suite)
{
    setCaption("Column Settings");
}

void frmSettings::onLoad()
{
    lv = new ListView;
    lv->setFrameShape(QFrame::Box);
    lv->setMinimumSize(360, 420);
    lv->setCheckBoxes(true);
    lv->setRowDragging(true);
    lv->addColumn({.key = "Columns"});
    lv->addColumn({.key = "Current Position", .align = desktop::Align::right});
    lv->header()->setSectionResizeMode(QHeaderView::Stretch);

    auto button = [](const char* caption, const char* toolTip, auto click) {
        auto* made = new QPushButton(qt(caption));
        made->setToolTip(qt(toolTip));
        desktop::on(made, &QPushButton::clicked, click);
        return made;
    };
    auto arrow = [this](Qt::ArrowType type, const char* toolTip, int by) {
        auto* made = new QToolButton;
        made->setArrowType(type);
        made->setToolTip(qt(toolTip));
        desktop::on(made, &QToolButton::clicked, [this, by] { move(by); });
        return made;
    };
    auto* cmdOK = button("&OK", "", [this] {
        OKClicked = true;
        hide();
    });
    auto* cmdCancel = button("&Cancel", "", [this] { hide(); });
    auto* bottom = new QHBoxLayout;
    bottom->addWidget(arrow(Qt::UpArrow, "Move Up", -1));
    bottom->addWidget(arrow(Qt::DownArrow, "Move Down", 1));
    bottom->addWidget(button("&All", "Check All", [this] { CheckAll(true); }));
    bottom->addWidget(button("Cl&ear", "", [this] { CheckAll(false); }));
    bottom->addSpacing(16);
    bottom->addLayout(buttonRow({cmdOK, cmdCancel}), 1);

    QVBoxLayout* layout = dialogLayout(*this);
    layout->addWidget(lv, 1);
    layout->addLayout(bottom);
    setDefaultButton(cmdOK);
    setCancelButton(cmdCancel);

    lv->onClick = [this](ListRow* row, int) {
        if (!row)
            return;
        row->setChecked(!row->checked());
        checkChanged(*row);
    };
    lv->onCheck = [this](ListRow& row) { checkChanged(row); };
    lv->onDrop = [this](ListRow& row, ListRow* target) {
        if (target)
            lv->moveRow(row, target->index());
    };
    lv->onKeyDown = [this](desktop::Key& key) {
        if (key.is('A', keys::ctrl) || key.is('R', keys::ctrl)) {
            CheckAll(key.code == 'A');
            key.handled = true;
        }
    };
}

void frmSettings::LoadColumns(const ListView& source)
{
    load();
    m_shownColor = ApplyColorSettings(m_suite, "Gray", *lv).BlueColor;

    ListView::Filling filling(*lv);
    int position = 0;
    auto add = [&](int column, bool checked) {
        ListRow& row = lv->add("", source.column(column).caption);
        row.tag = source.column(column).key;
        row.setText(1, text::format(position, text::Pattern::twoDigits));
        row.setChecked(checked);
        showCheck(row);
    };
    for (int column : source.columnsInOrder())
        if (source.columnWidth(column) > 0) {
            ++position;
            add(column, true);
        }
    ++position; // All hidden columns stand behind the shown ones.
    for (int column = 0; column < source.columnCount(); ++column)
        if (source.columnWidth(column) == 0 && source.column(column).key != "Sort")
            add(column, false);
}

void frmSettings::showCheck(ListRow& row)
{
    row.setToolTip(row.checked() ? "Uncheck to Remove" : "Check to Add");
    row.setRowColor(row.checked() ? m_shownColor : desktop::noColor);
}

/// The column joins the shown ones at their end, or the hidden ones at their beginning.
void frmSettings::checkChanged(ListRow& row)
{
    showCheck(row);
    int index = row.index();
    if (row.checked())
        while (index > 0 && !lv->row(index - 1).checked())
            --index;
    else
        while (index + 1 < lv->count() && lv->row(index + 1).checked())
            ++index;
    lv->moveRow(row, index);
}

void frmSettings::CheckAll(bool checked)
{
    for (int i = 0; i < lv->count(); ++i) {
        lv->row(i).setChecked(checked);
        showCheck(lv->row(i));
    }
}

void frmSettings::move(int by)
{
    ListRow* row = lv->current();
    int index = row ? row->index() + by : -1;
    if (index < 0 || index >= lv->count())
        return;
    lv->moveRow(*row, index);
    lv->scrollIntoView(*row);
}
