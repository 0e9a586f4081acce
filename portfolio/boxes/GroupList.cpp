#include "portfolio/boxes/GroupList.h"

#include <cmath>

#include "portfolio/store/Names.h"

namespace portfolio {

using desktop::ListRow;

namespace {

enum Column { nameColumn, countColumn, investedColumn, valueColumn, gainColumn };

constexpr std::string_view all = "ALL"; // text and key; a group's key begins with "K"
constexpr int toolTipLength = 31;

std::int64_t numberOf(std::string_view key)
{
    return text::whole(text::leadingNumber(key));
}

}

GroupList::GroupList(desktop::ListView& list, const ListTools& tools) : m_list(list), m_tools(tools)
{
    constexpr auto right = desktop::Align::right;
    list.addColumn({"enName", "Name", 1750});
    list.addColumn({"enCount", "Count", 800, right});
    list.addColumn({"enInvested", "Invested", 1100, right});
    list.addColumn({"enValue", "Value", 1100, right});
    list.addColumn({"enGain%", "Gain%", 1000, right});
}

void GroupList::setView(ViewBy view)
{
    constexpr std::string_view headings[] = {"Name", "Date", "Week", "Month", "Year", "Name"};
    m_view = view;
    m_list.clear();
    m_list.setCaption(nameColumn, headings[static_cast<int>(view)]);
}

std::string GroupList::captionOf(const Group& group) const
{
    if (m_view == ViewBy::dates || m_view == ViewBy::weeks)
        return text::format(text::fromDays(numberOf(group.key) * (m_view == ViewBy::weeks ? 7 : 1)), "YYYY-MM-DD");
    if (m_view == ViewBy::months) {
        const auto month = std::chrono::year(1970) / 1 / 1 + std::chrono::months(numberOf(group.key));
        return text::format(std::chrono::local_days(month), "MMM-YYYY");
    }
    return group.name;
}

void GroupList::setFigures(ListRow& row, const Group& group) const
{
    const auto amount = [inLakhs = row.key() == all](double rupees) {
        return text::format(rupees / (inLakhs ? 100'000 : 1000), text::Pattern::decimals2) + (inLakhs ? "L" : "K");
    };
    row.setText(countColumn, text::format(std::nearbyint(group.count), text::Pattern::whole));
    row.setText(investedColumn, amount(group.invested));
    row.setText(valueColumn, amount(group.value));
    m_tools.setChange(row, gainColumn, Perc(group.value, group.invested), "%");
}

void GroupList::show(const Groups& groups)
{
    desktop::ListView::Filling filling(m_list);
    for (ListRow& row : m_list.rows())
        setFigures(row, {});
    const auto rowOf = [this](std::string_view key) -> ListRow& {
        ListRow* row = m_list.find(key);
        return row ? *row : m_list.add(key, key);
    };
    setFigures(rowOf(all), groups.all);
    for (const Group& group : groups.each) {
        ListRow& row = rowOf("K" + group.key);
        const std::string caption = captionOf(group);
        row.tag = group.key;
        row.setText(nameColumn, caption);
        row.setToolTip(characters(caption) >= toolTipLength ? caption : "");
        setFigures(row, group);
    }
}

bool GroupList::isOnGroup() const
{
    return m_list.current() && m_list.current()->key() != all;
}

std::string GroupList::currentText() const
{
    return m_list.current() ? m_list.current()->text() : "";
}

Condition GroupList::condition() const
{
    return isOnGroup() ? inGroup(m_view, m_list.current()->tag) : Condition();
}

std::int64_t GroupList::currentBox() const
{
    return m_view == ViewBy::boxes && isOnGroup() ? numberOf(m_list.current()->tag) : 0;
}

}
