#include "charttable/common/StockWindow.h"

#include <QGuiApplication>
#include <QScreen>

#include "platform/desktop/Menu.h"
#include "platform/files/Files.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

namespace charttable {

StockWindow::StockWindow(start::Sibling& sibling, const std::string& name, std::string section)
    : m_sibling(sibling), m_suite(sibling.suite), m_name(files::safeName(name)),
      m_tools(m_suite, *this, *lv, std::move(section), HeaderRule::none)
{
    m_tools.fillWindow();
    m_tools.stockOf = [this](const desktop::ListRow&) { return m_name; };
    // Until the user has stored a size: as many of the columns as the screen takes.
    const QSize room = screen()->availableSize();
    Width(std::min(desktop::twips(room.width() - 10), 24000.0));
    Height(std::min(desktop::twips(room.height() - 120), 10500.0));
}

events::Answer<bool> StockWindow::open(events::Tasks& tasks, Task<void> filling)
{
    tasks.start(fillAndShow(std::move(filling)));
    return m_opened;
}

Task<void> StockWindow::fillAndShow(Task<void> filling)
{
    try {
        co_await filling;
    } catch (...) {
        m_opened.fail(std::current_exception());
        unload();
        co_return;
    }
    m_wasFilled = true;
    toFront();
    m_opened.give(true);
}

void StockWindow::addStockMenus(events::Tasks& tasks, std::initializer_list<std::string_view> disabled)
{
    const auto stock = [this] { return m_name; };
    menus().add(tasks, BuildBarMenu(m_sibling.actions, stock));
    menus().add(tasks, BuildExcelMenu(m_sibling.actions, stock));

    StockActions actions = m_sibling.actions;
    actions.set("BUY", [this](const std::string&) { return trade("BUY", "High"); });
    actions.set("SELL", [this](const std::string&) { return trade("SELL", "Low"); });
    actions.disable(disabled);
    menus().add(tasks, BuildRightClickMenu(actions, stock));
    lv->onRightClick = [this] { menus().popup("mnuRightClick"); };
}

Task<void> StockWindow::trade(std::string side, std::string priceColumn)
{
    if (const desktop::ListRow* row = lv->current()) {
        const double price = text::strictNumber(row->text(lv->column(priceColumn)));
        m_sibling.calls.tradeBookTransaction(m_name, price, side, TradeNote(*row));
    }
    co_return;
}

void StockWindow::loadPrimes()
{
    if (m_sibling.scripts.PrimeSeries().empty())
        m_sibling.scripts.LoadPrimes();
}

bool StockWindow::isPrime(double price) const
{
    return m_sibling.scripts.PrimeSeries().contains(text::round2(price));
}

void StockWindow::onUnload()
{
    m_opened.give(false);
    if (m_wasFilled)
        m_tools.saveLayout();
}

std::unique_ptr<LoadingWindow> showLoading(Suite& suite, std::string_view message)
{
    constexpr int aboveBottom = 1800;
    const double bottom = desktop::twips(QGuiApplication::primaryScreen()->size().height());
    return suite.common.ShowLoading(message, 0, int(bottom) - aboveBottom);
}

}
