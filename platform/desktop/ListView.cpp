#include "platform/desktop/ListView.h"

#include <QCoreApplication>
#include <QScrollBar>
#include <algorithm>

#include "platform/desktop/ListParts.h"
#include "platform/desktop/ListScrollBar.h"
#include "platform/desktop/Strings.h"
#include "platform/desktop/Twips.h"
#include "platform/events/Faults.h"
#include "platform/text/Dates.h"
#include "platform/text/Error.h"

namespace desktop {

namespace {
const auto settleEvent = static_cast<QEvent::Type>(QEvent::registerEventType());
}

// --- The model

QVariant ListModel::data(const QModelIndex& index, int role) const
{
    if (!index.isValid())
        return {}; // Qt asks for the current cell at Ctrl+C, also where there is none.
    if (role == Qt::DisplayRole)
        return qt(m_list.row(index.row()).text(index.column()));
    if (role == Qt::SizeHintRole)
        return QSize(0, m_list.rowHeight());
    return {};
}

QVariant ListModel::headerData(int column, Qt::Orientation orientation, int role) const
{
    if (orientation == Qt::Horizontal && role == Qt::DisplayRole)
        return qt(m_list.column(column).caption);
    return {};
}

// --- The view

ListView::ListView(QWidget* parent) : QTreeView(parent), m_parts(std::make_unique<Parts>(*this))
{
    m_parts->header = new ListHeader(*this);
    setHeader(m_parts->header);
    m_parts->header->setSectionsClickable(true); // setHeader switched it off.
    setVerticalScrollBar(new ListScrollBar(Qt::Vertical));
    setHorizontalScrollBar(new ListScrollBar(Qt::Horizontal));
    setModel(&m_parts->model);
    setRootIsDecorated(false);
    setItemsExpandable(false);
    setIndentation(0);
    setUniformRowHeights(true);
    setAllColumnsShowFocus(true);
    setSelectionBehavior(SelectRows);
    setSelectionMode(SingleSelection);
    setVerticalScrollMode(ScrollPerPixel);
    setHorizontalScrollMode(ScrollPerPixel);
    setEditTriggers(NoEditTriggers);
    setFrameShape(NoFrame);
    setLook({});

    connect(m_parts->header, &QHeaderView::sectionClicked, this, [this](int column) {
        if (onHeaderClick)
            events::guarded([&] { onHeaderClick(column); });
    });
    connect(m_parts->header, &QHeaderView::sectionMoved, viewport(), [this] { viewport()->update(); });
    connect(m_parts->header, &QHeaderView::sectionResized, this, [this](int column, int, int width) {
        if (!m_parts->byProgram)
            m_parts->columns[std::size_t(column)].width = twips(width);
    });
    connect(&m_parts->dragScrolling, &QTimer::timeout, this,
            [this] { dragTo(viewport()->mapFromGlobal(QCursor::pos())); });
}

ListView::~ListView()
{
    setModel(nullptr); // The model is destroyed before the view.
}

// --- Adding, moving and removing rows

void ListView::number(int from)
{
    for (std::size_t i = std::size_t(from); i < m_rows.size(); ++i)
        m_rows[i]->m_index = int(i);
}

ListRow& ListView::add(std::string_view key, std::string_view text, RowRecord record)
{
    return insert(count(), key, text, record);
}

ListRow& ListView::insert(int index, std::string_view key, std::string_view text, RowRecord record)
{
    if (index < 0 || index > count())
        throw Error(errors::outOfRange, "the list has no row " + std::to_string(index));
    if (find(key))
        throw Error(errors::duplicateKey, "the list has a row " + std::string(key) + " already");

    std::unique_ptr<ListRow> row(new ListRow(*this, key, record));
    ListRow& added = *row;
    if (!text.empty())
        added.m_cells.push_back({std::string(text)});
    ByProgram byProgram(m_parts->byProgram);
    m_parts->model.beginInsertRows({}, index, index);
    m_rows.insert(m_rows.begin() + index, std::move(row));
    number(index);
    if (!key.empty())
        m_parts->rowsByKey.emplace(key, &added);
    m_parts->model.endInsertRows();
    if (!current())
        setCurrent(added);
    refresh();
    return added;
}

/// For a new row Qt lays out every row again, which takes longer each time in a list that grows all day. A row at the
/// end only makes the list longer here: `layOutNewRows` lets Qt follow when it has to walk through the rows.
void ListView::rowsInserted(const QModelIndex& parent, int first, int last)
{
    if (first == 0 || last + 1 < count())
        return QTreeView::rowsInserted(parent, first, last);
    QAbstractItemView::rowsInserted(parent, first, last);
    m_parts->grown = true;
    viewport()->update(rowsRect(first, last - first + 1));
}

void ListView::layOutNewRows()
{
    if (std::exchange(m_parts->grown, false))
        doItemsLayout();
}

void ListView::updateGeometries()
{
    layOutNewRows();
    QTreeView::updateGeometries();
}

void ListView::remove(ListRow& row)
{
    int index = row.m_index;
    ByProgram byProgram(m_parts->byProgram);
    bool wasCurrent = current() == &row;
    if (m_parts->dragged == &row || m_parts->dropTarget == &row)
        m_parts->dragged = m_parts->dropTarget = nullptr;
    m_parts->model.beginRemoveRows({}, index, index);
    if (auto found = m_parts->rowsByKey.find(row.m_key); found != m_parts->rowsByKey.end() && found->second == &row)
        m_parts->rowsByKey.erase(found);
    m_rows.erase(m_rows.begin() + index);
    number(index);
    m_parts->model.endRemoveRows();
    if (wasCurrent && !m_rows.empty())
        setCurrent(*m_rows[std::size_t(std::min(index, count() - 1))]);
    refresh();
}

void ListView::clear()
{
    if (m_rows.empty())
        return;
    m_parts->emptied = true;
    m_parts->dragged = m_parts->dropTarget = nullptr;
    ByProgram byProgram(m_parts->byProgram);
    m_parts->model.beginResetModel();
    m_parts->rowsByKey.clear();
    m_rows.clear();
    m_parts->model.endResetModel();
}

ListRow& ListView::row(int index) const
{
    if (index < 0 || index >= count())
        throw Error(errors::outOfRange, "the list has no row " + std::to_string(index));
    return *m_rows[std::size_t(index)];
}

ListRow* ListView::find(std::string_view key) const
{
    auto found = m_parts->rowsByKey.find(key);
    return found == m_parts->rowsByKey.end() ? nullptr : found->second;
}

/// Lets `change` bring the rows into another order; selection, current row and scrolling stay with the user.
template <class Change>
void ListView::rearrange(Change change)
{
    auto& model = m_parts->model;
    Q_EMIT model.layoutAboutToBeChanged({}, QAbstractItemModel::VerticalSortHint);
    const QModelIndexList before = model.persistentIndexList();
    std::vector<ListRow*> rows;
    for (const QModelIndex& index : before)
        rows.push_back(m_rows[std::size_t(index.row())].get());
    change();
    number(0);
    QModelIndexList after;
    for (qsizetype i = 0; i < before.size(); ++i)
        after << model.index(rows[std::size_t(i)]->m_index, before[i].column());
    model.changePersistentIndexList(before, after);
    Q_EMIT model.layoutChanged({}, QAbstractItemModel::VerticalSortHint);
    refresh();
}

void ListView::moveRow(ListRow& row, int index)
{
    this->row(index); // must be there
    stopSorting();
    rearrange([&] {
        auto from = m_rows.begin() + row.m_index;
        auto to = m_rows.begin() + index;
        if (from < to)
            std::rotate(from, from + 1, to + 1);
        else
            std::rotate(to, from, from + 1);
    });
}

// --- Sorting

ListRow::SortValue ListView::sortValueOf(const ListRow& row) const
{
    const std::string whole = sortText ? sortText(row, m_sortColumn) : row.text(m_sortColumn);
    const std::string_view shown = text::trim(whole);
    if (m_sortBy == SortBy::value && !shown.empty()) {
        if (auto figure = figureIn(shown))
            return {figure};
        if (auto date = shown[0] >= '0' && shown[0] <= '9' ? text::date(shown) : std::nullopt)
            return {double(text::seconds(*date))};
    }
    return {.text = text::lower(shown)};
}

bool ListView::standsBefore(const ListRow::SortValue& a, const ListRow::SortValue& b) const
{
    bool down = m_sortOrder == SortOrder::descending;
    if (a.number && b.number)
        return down ? *a.number > *b.number : *a.number < *b.number;
    if (a.number || b.number)
        return a.number.has_value();
    if (a.text.empty() || b.text.empty())
        return !a.text.empty();
    return down ? a.text > b.text : a.text < b.text;
}

void ListView::putIntoPlace()
{
    for (ListRow& row : rows())
        if (!std::exchange(row.m_placed, true))
            row.m_sortValue = sortValueOf(row);
    auto before = [this](const std::unique_ptr<ListRow>& a, const std::unique_ptr<ListRow>& b) {
        return standsBefore(a->m_sortValue, b->m_sortValue);
    };
    if (!std::ranges::is_sorted(m_rows, before))
        rearrange([&] { std::ranges::stable_sort(m_rows, before); });
}

/// Notes whether the rows are still in order. That is cheap where it happens most: among moving prices, the first pair
/// that is out of order comes soon.
void ListView::checkOrder()
{
    bool inOrder = true;
    ListRow::SortValue above;
    for (std::size_t i = 0; inOrder && i < m_rows.size(); ++i) {
        ListRow::SortValue value = sortValueOf(*m_rows[i]);
        inOrder = i == 0 || !standsBefore(value, above);
        above = std::move(value);
    }
    if (std::exchange(m_inOrder, inOrder) != inOrder)
        m_parts->header->viewport()->update();
}

void ListView::sort(int column, SortOrder order, SortBy by)
{
    needColumn(column);
    m_sortColumn = column;
    m_sortOrder = order;
    m_sortBy = by;
    m_inOrder = true;
    for (auto& row : m_rows)
        row->m_placed = false;
    if (!m_parts->filling)
        putIntoPlace();
    m_parts->header->viewport()->update();
}

void ListView::stopSorting()
{
    m_sortColumn = -1;
    m_parts->header->viewport()->update();
}

// --- Settling what changed

/// Texts that are set, rows that are added and records that change are all looked at together, once, before the next
/// painting.
void ListView::refresh()
{
    if (!std::exchange(m_parts->settling, true))
        QCoreApplication::postEvent(this, new QEvent(settleEvent));
}

void ListView::settle()
{
    m_parts->settling = false;
    if (m_parts->filling)
        return; // The end of the filling does this.
    if (m_sortColumn >= 0 && !std::ranges::all_of(m_rows, &ListRow::m_placed))
        putIntoPlace();
    if (m_sortColumn >= 0)
        checkOrder();
    executeDelayedItemsLayout(); // now, or one painting would show rows of both orders
    if (m_parts->grown)
        verticalScrollBar()->setMaximum(std::max(count() * m_parts->rowHeight - viewport()->height(), 0));
    repaintChanges();
}

bool ListView::event(QEvent* event)
{
    if (event->type() != settleEvent)
        return QTreeView::event(event);
    events::guarded([this] { settle(); });
    return true;
}

ListView::Filling::Filling(ListView& list) : m_list(list)
{
    Parts& parts = *list.m_parts;
    if (parts.filling++)
        return;
    parts.emptied = false;
    parts.currentKey = list.current() ? list.current()->key() : std::string();
    parts.selectedKeys.clear();
    for (ListRow* row : list.selectedRows())
        parts.selectedKeys.push_back(row->key());
    parts.scrolled = list.verticalScrollBar()->value();
    list.setUpdatesEnabled(false);
}

ListView::Filling::~Filling()
{
    if (--m_list.m_parts->filling == 0)
        events::guarded([this] { m_list.finishFilling(); });
}

void ListView::finishFilling()
{
    settle();
    if (m_parts->emptied) {
        ByProgram byProgram(m_parts->byProgram);
        if (ListRow* row = find(m_parts->currentKey))
            setCurrent(*row);
        if (selectionMode() != SingleSelection)
            for (const std::string& key : m_parts->selectedKeys)
                if (ListRow* row = find(key))
                    row->setSelected(true);
        executeDelayedItemsLayout();
        verticalScrollBar()->setValue(m_parts->scrolled);
    }
    setUpdatesEnabled(true);
}

// --- Current and selected rows

ListRow* ListView::current() const
{
    int index = currentIndex().row();
    return index >= 0 && index < count() ? m_rows[std::size_t(index)].get() : nullptr;
}

void ListView::setCurrent(ListRow& row)
{
    ByProgram byProgram(m_parts->byProgram);
    selectionModel()->setCurrentIndex(m_parts->model.index(row.m_index, 0),
                                      QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
}

void ListView::currentChanged(const QModelIndex& current, const QModelIndex& previous)
{
    QTreeView::currentChanged(current, previous);
    ListRow* row = this->current();
    if (row && !m_parts->byProgram && onCurrent)
        events::guarded([&] { onCurrent(*row); });
}

void ListView::setMultiSelect(bool on)
{
    setSelectionMode(on ? ExtendedSelection : SingleSelection);
    if (ListRow* row = on ? nullptr : current())
        setCurrent(*row);
}

std::vector<ListRow*> ListView::selectedRows() const
{
    std::vector<int> indexes;
    for (const QItemSelectionRange& range : selectionModel()->selection())
        for (int index = range.top(); index <= range.bottom(); ++index)
            indexes.push_back(index);
    std::ranges::sort(indexes);
    std::vector<ListRow*> rows;
    for (int index : indexes)
        if (index >= 0 && index < count() && (rows.empty() || rows.back()->m_index != index))
            rows.push_back(m_rows[std::size_t(index)].get());
    return rows;
}

}
