// ListView: its columns.

#include "platform/desktop/ListParts.h"
#include "platform/desktop/Twips.h"
#include "platform/text/Error.h"

namespace desktop {

void ListView::needColumn(int column) const
{
    if (column < 0 || column >= columnCount())
        throw Error(errors::outOfRange, "the list has no column " + std::to_string(column));
}

int ListView::columnCount() const
{
    return int(m_parts->columns.size());
}

int ListView::addColumn(const ListColumn& column)
{
    if (findColumn(column.key) >= 0)
        throw Error(errors::duplicateKey, "the list has a column " + column.key + " already");
    int added = columnCount();
    m_parts->model.beginInsertColumns({}, added, added);
    m_parts->columns.push_back(column);
    if (column.caption.empty())
        m_parts->columns.back().caption = column.key;
    if (!column.key.empty())
        m_parts->columnsByKey.emplace(column.key, added);
    m_parts->model.endInsertColumns();
    setColumnWidth(added, column.width);
    return added;
}

void ListView::clearColumns()
{
    clear();
    m_parts->model.beginResetModel();
    m_parts->columns.clear();
    m_parts->columnsByKey.clear();
    m_sortColumn = -1;
    m_parts->model.endResetModel();
}

int ListView::findColumn(std::string_view key) const
{
    auto found = m_parts->columnsByKey.find(key);
    return found == m_parts->columnsByKey.end() ? -1 : found->second;
}

int ListView::column(std::string_view key) const
{
    if (int found = findColumn(key); found >= 0)
        return found;
    throw Error(errors::outOfRange, "the list has no column " + std::string(key));
}

const ListColumn& ListView::column(int column) const
{
    needColumn(column);
    return m_parts->columns[std::size_t(column)];
}

void ListView::setCaption(int column, std::string_view caption)
{
    needColumn(column);
    m_parts->columns[std::size_t(column)].caption = caption;
    m_parts->header->viewport()->update();
}

double ListView::columnWidth(int column) const
{
    return this->column(column).width;
}

void ListView::setColumnWidth(int column, double twips)
{
    needColumn(column);
    ByProgram byProgram(m_parts->byProgram);
    int width = pixels(twips);
    m_parts->columns[std::size_t(column)].width = width > 0 ? twips : 0;
    setColumnHidden(column, width <= 0);
    if (width > 0)
        m_parts->header->resizeSection(column, width);
}

int ListView::columnPosition(int column) const
{
    needColumn(column);
    return m_parts->header->visualIndex(column) + 1;
}

void ListView::setColumnPosition(int column, int position)
{
    needColumn(column);
    needColumn(position - 1);
    m_parts->header->moveSection(m_parts->header->visualIndex(column), position - 1);
}

std::vector<int> ListView::columnsInOrder() const
{
    std::vector<int> columns;
    for (int position = 0; position < columnCount(); ++position)
        columns.push_back(m_parts->header->logicalIndex(position));
    return columns;
}

}
