// ListView: its rows and their cells.

#include <algorithm>

#include "platform/desktop/ListParts.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"

namespace desktop {

void Cell::set(std::string_view text)
{
    m_length = 0;
    append(text);
}

void Cell::append(std::string_view text)
{
    m_isSet = true;
    m_length += text.copy(m_text + m_length, size - m_length);
}

std::optional<double> figureIn(std::string_view text)
{
    text = text::trim(text);
    if (text.ends_with('%'))
        text.remove_suffix(1);
    return text::number(text);
}

const void* ListRow::recordOf(const std::type_info& type) const
{
    if (!hasRecord() || *m_record.type != type)
        throw Error(errors::typeMismatch, "the row " + m_key + " has no such record");
    return m_record.address;
}

ListRow::StoredCell& ListRow::cell(int column)
{
    m_list.needColumn(column);
    if (std::size_t(column) >= m_cells.size())
        m_cells.resize(std::size_t(column) + 1);
    m_list.refresh();
    return m_cells[std::size_t(column)];
}

const ListRow::StoredCell* ListRow::findCell(int column) const
{
    return column >= 0 && std::size_t(column) < m_cells.size() ? &m_cells[std::size_t(column)] : nullptr;
}

std::string ListRow::text(int column) const
{
    m_list.needColumn(column);
    Cell shown;
    m_list.fill(*this, column, shown);
    return std::string(shown.text());
}

void ListRow::setText(int column, std::string_view text)
{
    cell(column).text = text;
}

Color ListRow::color(int column) const
{
    Cell shown;
    m_list.fill(*this, column, shown);
    return shown.color;
}

void ListRow::setColor(int column, Color color)
{
    cell(column).color = color;
}

void ListRow::setBold(int column, bool bold)
{
    cell(column).bold = bold;
}

void ListRow::setRowColor(Color color)
{
    m_color = color;
    m_list.refresh();
}

void ListRow::setRowBold(bool bold)
{
    m_bold = bold;
    m_list.refresh();
}

void ListRow::setChecked(bool checked)
{
    if (std::exchange(m_checked, checked) != checked)
        m_list.viewport()->update(m_list.rowRect(*this));
}

bool ListRow::selected() const
{
    return m_list.selectionModel()->isSelected(m_list.m_parts->model.index(m_index, 0));
}

void ListRow::setSelected(bool selected)
{
    m_list.selectionModel()->select(m_list.m_parts->model.index(m_index, 0),
                                    (selected ? QItemSelectionModel::Select : QItemSelectionModel::Deselect) |
                                        QItemSelectionModel::Rows);
}

void ListRow::setToolTip(int column, std::string_view text)
{
    m_list.needColumn(column);
    std::erase_if(m_cellToolTips, [column](const auto& toolTip) { return toolTip.first == column; });
    m_cellToolTips.emplace_back(column, text);
}

}
