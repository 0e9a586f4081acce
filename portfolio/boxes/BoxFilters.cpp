// The filter commands of the portfolio window.

#include "platform/desktop/Dialogs.h"
#include "platform/desktop/Menu.h"
#include "portfolio/boxes/frmBox.h"
#include "shared/settings/Suite.h"

namespace portfolio {

void frmBox::LoadAccountsMenu()
{
    const Names accounts = database().accounts();
    menus().shrinkGroup("mnuAccount");
    menus()("mnuAccount").setChecked(!m_filters.account);
    for (const std::string& account : accounts) {
        desktop::MenuItem& item = menus().addToGroup("mnuAccount", menus().groupSize("mnuAccount"),
                                                     text::replace(text::upper(account), "&", "&&"));
        item.tag = account;
        item.setChecked(m_filters.account && text::equalNoCase(account, *m_filters.account));
    }
}

void frmBox::chooseAccount(std::optional<std::string> account)
{
    m_filters.account = std::move(account);
    LoadAccountsMenu();
    refreshLists();
}

void frmBox::filterPeriod(Period period)
{
    m_period = period;
    m_filters.period = inPeriod(period, m_suite.config, today(), FilterDays);
    refreshLists();
    // In a window of a past day, the period "Today" is the day of its files.
    if (m_suite.marketTime.dataIsOld())
        StatusText(MarketTime::passingNotice(m_suite.config.Files123Date));
}

Task<void> frmBox::setFilterDays()
{
    const std::optional<std::string> answer = co_await desktop::inputBox(this, {"Set Filter Days", "Tupka"});
    if (!answer)
        co_return;
    FilterDays = text::wholeInt(text::leadingNumber(*answer));
    m_suite.common.StoreChoice("filterDays", text::fromNumber(FilterDays), "Settings");
    filterPeriod(Period::lastDays);
}

Task<void> frmBox::filterOnPrice()
{
    std::string typed;
    if (m_filters.price.empty()) {
        typed = co_await ask("LTP > 100 etc.", m_suite.common.ReadIniValue("priceFilter", "Settings", {}, "LTP > 100"));
        if (typed.empty())
            co_return;
        database().check(Filters{.price = typed}.condition(today()));
        m_suite.common.StoreChoice("priceFilter", typed, "Settings");
    }
    m_filters.price = typed;
    refreshLists();
}

void frmBox::filterThisStock()
{
    m_filters.stock = m_filters.stock.empty() ? m_tools.stock() : "";
    RefreshTradeList();
}

void frmBox::filterOnly(Filters::Only only)
{
    m_filters.only = m_filters.only == only ? Filters::Only::all : only;
    refreshLists();
}

void frmBox::removeFilters()
{
    m_filters = {.only = m_filters.only, .account = m_filters.account};
    m_period.reset();
    m_filtersRemoved = true;
    refreshLists();
}

void frmBox::toggleGroupByName()
{
    m_groupByName = !m_groupByName;
    RefreshTradeList();
}

}
