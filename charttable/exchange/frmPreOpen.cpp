#include "charttable/exchange/frmPreOpen.h"

#include "platform/desktop/Controls.h"
#include "platform/desktop/StatusBar.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

using namespace std::chrono_literals;

namespace charttable {

namespace {

enum Column { name, price, change, changePerc, volume };

constexpr int niftyId = 9, bankNiftyId = 23;
// Minutes before the market opens.
constexpr int firstRefresh = 14, lastRefresh = 4;

}

frmPreOpen::frmPreOpen(Suite& suite, Scripts& scripts)
    : m_suite(suite), m_scripts(scripts), m_market(suite, scripts),
      m_tools(suite, *this, *lv, "frmPreOpen", HeaderRule::tenSeconds),
      Timer1(suite.clock, [this] { refresh(By::clock); })
{
    setCaption(title);
}

void frmPreOpen::onLoad()
{
    statusBar().addPanel({.stretches = true});
    m_tools.fillWindow();
    desktop::closeOnEscape(*this);
    Width(6420);
    Height(8310);
    centerOnScreen();
    LoadColumns();
    m_tools.loadLayout();
    lv->onDoubleClick = [this](desktop::ListRow&, int) { refresh(By::user); };
    lv->onHeaderClick = [this](int column) {
        if (column == name && lv->sortColumn() < 0)
            lv->sort(name, desktop::SortOrder::ascending); // as the names come: the first click turns them round
        m_tools.sortBy(column);
    };
    Timer1.start(15s);
}

void frmPreOpen::LoadColumns()
{
    m_tools.addColumns({{"Name", 1650},
                        {"Price", 1100, desktop::Align::right, "Open"},
                        {"Change", 1100},
                        {"Change%", 1100},
                        {"Volume", 1100}});
    m_tools.useColorsOf("frmGoogle");
}

void frmPreOpen::onUnload()
{
    Timer1.stop();
    m_tasks.stop();
    m_tools.saveLayout();
}

void frmPreOpen::LoadScripts()
{
    load();
    {
        const desktop::ListView::Filling filling(*lv);
        for (const Script& stock : m_scripts) {
            if (stock.mControlID != 0 && stock.mControlID != niftyId && stock.mControlID != bankNiftyId)
                continue;
            desktop::ListRow& row = lv->add(stock.iName, stock.iName, &stock);
            if (stock.inBan)
                row.setRowColor(m_tools.colors().RedColor);
        }
    }
    if (isAt(firstRefresh))
        refresh(By::clock);
    else
        showStart();
}

void frmPreOpen::RefreshList()
{
    for (desktop::ListRow& row : lv->rows()) {
        const Script& stock = row.record<Script>();
        if (!m_market.hasPrice(stock))
            continue;
        row.setText(price, text::format(stock.Price, text::Pattern::decimals2));
        m_tools.setChange(row, change, stock.dChange);
        m_tools.setChange(row, changePerc, stock.dChangePerc, "%");
        row.setText(volume, text::format(stock.dVolume, text::Pattern::whole));
    }
}

void frmPreOpen::showStart()
{
    const Moment start = Configuration::GetDate(m_suite.config.MarketStartTime - firstRefresh);
    ShowMessage("PreOpen will start at " + text::format(start, "dd-MMM h:mmAMPM"));
}

bool frmPreOpen::isAt(int minutesToOpen) const
{
    return m_suite.marketTime.now() >= text::fromMinutes(m_suite.config.MarketStartTime - minutesToOpen);
}

Task<void> frmPreOpen::bringPrices(By by)
{
    const MarketTime& time = m_suite.marketTime;
    std::string failure;
    try {
        if (!co_await time.confirm())
            throw Error(errors::network, "The server doesn't tell the time");
        if (m_refreshed && time.day() > text::days(*m_refreshed))
            co_return becomeOld();
        if (!isAt(firstRefresh))
            co_return showStart();
        if (m_isFinal && by == By::clock)
            co_return;
        failure = co_await m_market.RefreshPro();
        RefreshList();
        m_isFinal = isAt(lastRefresh);
        Timer1.setInterval(20s);
    } catch (const Error& error) {
        failure = "Error - " + error.description();
    }
    if (!failure.empty())
        co_return ShowMessage(failure);
    m_refreshed = time.now();
    ShowMessage("Refreshed - " + text::format(*m_refreshed, "hh:mm AMPM"));
}

/// The caption changes too: with the usual one, this window would come to the front in place of a new one.
void frmPreOpen::becomeOld()
{
    Timer1.stop();
    setCaption(std::string(title) + text::format(*m_refreshed, " - DD-MM"));
    ShowMessage("Old prices: they came on " + text::format(*m_refreshed, "DD-MM") + ". Open it again for today's.");
}

}
