#include "shared/windows/list/ListTools.h"

#include <QVBoxLayout>

#include "platform/desktop/Clipboard.h"
#include "platform/desktop/Menu.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/Look.h"
#include "shared/windows/list/ListExport.h"
#include "shared/windows/list/frmColumnSettings.h"

using desktop::ListRow;
using desktop::ListView;
using desktop::MenuLines;
namespace keys = desktop::keys;

ListTools::ListTools(Suite& suite, desktop::Window& window, ListView& list, std::string section, HeaderRule rule)
    : m_suite(suite), m_window(window), m_list(list), m_section(std::move(section)), m_headerClicks(rule)
{
    useColorsOf(m_section);
    whenColorsChange(list, [this] {
        if (!m_window.isUnloaded() && ReadColorSettings(m_suite, m_colorSection) != m_settings)
            takeNewColors();
    });
    if (rule != HeaderRule::none)
        list.onHeaderClick = [this](int column) { sortBy(column); };
    list.onKeyDown = [this](desktop::Key& key) { listKey(key); };
}

void ListTools::fillWindow()
{
    auto* layout = new QVBoxLayout(m_window.body());
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(&m_list);
}

void ListTools::addColumns(std::initializer_list<Column> columns)
{
    for (const Column& column : columns)
        m_list.addColumn({.key = std::string(column.key),
                          .caption = std::string(column.caption),
                          .width = column.width,
                          .align = m_list.columnCount() == 0 ? desktop::Align::left : column.align});
}

// --- Colours

void ListTools::useColorsOf(std::string section)
{
    m_colorSection = std::move(section);
    const GridColors old = colors();
    m_settings = ReadColorSettings(m_suite, m_colorSection);
    m_list.setLook(m_settings.look());
    m_list.replaceColors([&](desktop::Color color) {
        for (auto role :
             {&GridColors::TextColor, &GridColors::GreenColor, &GridColors::RedColor, &GridColors::BlueColor})
            if (color == old.*role)
                return colors().*role;
        return color;
    });
}

void ListTools::takeNewColors()
{
    useColorsOf(m_colorSection);
    if (onColorsChanged)
        onColorsChanged();
}

Task<void> ListTools::editColors(desktop::Action then)
{
    if (!co_await EditFontColors(m_suite, m_colorSection, &m_window))
        co_return;
    if (!then)
        co_return takeNewColors();
    useColorsOf(m_colorSection);
    co_await then.await();
}

void ListTools::setChange(ListRow& row, int column, double value, std::string_view suffix) const
{
    desktop::Cell cell;
    setChange(cell, value, suffix);
    row.setText(column, cell.text());
    row.setColor(column, cell.color);
}

void ListTools::setChange(desktop::Cell& cell, double value, std::string_view suffix) const
{
    cell.set(value, text::Pattern::decimals2);
    cell.append(suffix);
    cell.color = signColor(value);
}

// --- Sorting

void ListTools::sortBy(int column)
{
    if (m_list.count() == 0)
        return;
    const bool figures = holdsFigures ? holdsFigures(column) : looksLikeFigures(m_list, column);
    m_headerClicks.click(m_list, column, figures, m_suite.clock.elapsed());
    if (onSorted)
        onSorted(column);
}

void ListTools::stopSorting()
{
    m_list.stopSorting();
    m_headerClicks.forget();
}

// --- Columns

void ListTools::loadLayout(Columns columns)
{
    LoadFormLayout(m_suite, m_window, m_list, m_section, columns);
}

Task<void> ListTools::chooseColumns(std::string name)
{
    using enum frmColumnSettings::Reorder;
    frmColumnSettings chooser(m_suite);
    chooser.Load(name, m_list, allowReorder ? yes : no);
    co_await chooser.showDialog(&m_window);
    if (!chooser.OKClicked)
        co_return;
    chooser.applyTo(m_list);
    onColumnsChosen();
}

Task<void> ListTools::exportToExcel(std::string title)
{
    return ExportToExcel(m_suite, m_list, std::move(title), colors());
}

// --- The current stock

std::string ListTools::stock() const
{
    const ListRow* row = m_list.current();
    return row ? stockOf(*row) : std::string();
}

void ListTools::listKey(desktop::Key& key)
{
    if (key.handled)
        return;
    if (key.is('C', keys::ctrl)) {
        key.handled = true;
        desktop::copyText(stock());
    } else if (key.is(keys::enter) && m_list.onDoubleClick && m_list.current()) {
        key.handled = true;
        m_list.onDoubleClick(*m_list.current(), 0);
    }
}

MenuLines ListTools::rightClickMenu(const StockActions& actions)
{
    m_list.onRightClick = [this] {
        if (!stock().empty())
            m_window.menus().popup("mnuRightClick");
    };
    return BuildRightClickMenu(actions, [this] { return stock(); });
}

MenuLines ListTools::barMenu(const StockActions& actions, IntervalMenu menu) const
{
    return BuildBarMenu(
        actions, [this] { return stock(); }, std::move(menu));
}

MenuLines ListTools::excelMenu(const StockActions& actions, IntervalMenu menu) const
{
    return BuildExcelMenu(
        actions, [this] { return stock(); }, std::move(menu));
}
