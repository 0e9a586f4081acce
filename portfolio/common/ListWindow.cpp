#include "portfolio/common/ListWindow.h"

#include <QScreen>
#include <cmath>

#include "platform/desktop/Dialogs.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "shared/settings/Suite.h"

namespace portfolio {

using desktop::ListRow;
using namespace std::chrono_literals;

namespace {

constexpr int minutesAfterClose = 4;
constexpr const char* oldPrices = "Old prices: an update brings today's."; // also shown before the day's files are here

}

std::string chosenDatabase(const Suite& suite)
{
    const std::string chosen = suite.common.ReadIniValue("boxDB", "Settings");
    return chosen.empty() ? suite.root + "boxDB.mdb" : chosen;
}

ListWindow::ListWindow(Session& session, std::string section)
    : DatabaseFile(chosenDatabase(session.sibling.suite)), m_session(session), m_suite(session.sibling.suite),
      m_tools(m_suite, *this, *lv, std::move(section), HeaderRule::toggle),
      m_minute(m_suite.clock, [this] { m_day.start(minutePassed()); })
{
    lv->setMultiSelect(true);
}

void ListWindow::showEachDay(desktop::Action fill)
{
    toFront();
    m_minute.start(1min);
    m_tasks.start(run(fill));
    m_day.start(m_session.sibling.fillEachDay([this, fill] { return takeNewDay(fill); }));
}

Task<bool> ListWindow::takeNewDay(desktop::Action fill)
{
    if (!isIdle())
        co_return false;  // A running command or refresh works with the rows.
    m_minute.start(1min); // The timer stopped when the data became old.
    co_await run(std::move(fill));
    if (!holdsPricesOf(m_suite.marketTime.now()))
        StatusText(oldPrices);
    co_return true;
}

void ListWindow::onUnload()
{
    m_minute.stop();
    m_day.stop();
    m_tools.saveLayout();
}

void ListWindow::StatusText(std::string_view message)
{
    statusBar().setText(1, message);
}

void ListWindow::placeAtFirst(double width, double height)
{
    const QSize room = screen()->availableSize();
    Width(std::min(width, desktop::twips(room.width() - 20)));
    Height(std::min(height, desktop::twips(room.height() - 60)));
    centerOnScreen();
}

std::int64_t ListWindow::today() const
{
    return m_suite.marketTime.today();
}

// --- Commands

Task<void> ListWindow::run(desktop::Action command)
{
    co_await tellingNumberedErrors(m_suite, command.await());
}

std::function<Task<void>()> ListWindow::onStock(std::string_view tag)
{
    return
        [this, tag] { return run([this, tag] { return m_session.sibling.actions.RightClick(m_tools.stock(), tag); }); };
}

// --- Questions

Task<std::string> ListWindow::ask(std::string prompt, std::string proposal)
{
    const std::optional<std::string> answer = co_await desktop::inputBox(this, {prompt, "Tupka", proposal});
    co_return std::string(text::trim(answer.value_or("")));
}

Task<bool> ListWindow::Confirm(std::string prompt)
{
    return m_suite.common.ShowMsgBox(std::move(prompt), Common::twoButtons, "Yes", "No", "Confirm");
}

Task<std::optional<int>> ListWindow::askTrackPoint()
{
    const std::optional<double> answer = text::number(co_await ask("Enter Tracker Number between 1 and 5."));
    const double point = std::nearbyint(answer.value_or(0));
    if (point >= 1 && point <= trackPoints)
        co_return static_cast<int>(point);
    co_await m_suite.tell(answer ? "Please enter tracker number between 1 and 5"
                                 : "Please enter valid tracker number ");
    co_return std::nullopt;
}

// --- Quotes

void ListWindow::startRefresh(desktop::Action refresh)
{
    m_refresh.startIfIdle(run(std::move(refresh)));
}

Task<std::optional<Quotes>> ListWindow::fetchQuotes(Names names, QuoteCache cache)
{
    const MarketTime& time = m_suite.marketTime;
    StatusText("Getting Yahoo Quotes...");
    Quotes quotes = co_await m_session.quotes.fetch(names, cache);
    if (!quotes.empty() || names.empty()) {
        m_lacksClose &= time.minute() < m_suite.config.Files123CloseTime();
        // Where the data is old, the status bar shows the time of these quotes, and "old prices" must not replace it.
        if (time.dataIsOld())
            m_minute.stop();
        co_return quotes;
    }
    showNoPrices("No quotes came" + (time.inDoubt() ? "" : " at " + text::format(time.now(), "hh:mm:ss")));
    co_return std::nullopt;
}

void ListWindow::showNoPrices(std::string reason)
{
    StatusText(m_suite.marketTime.dataIsOld() ? reason + ". " + oldPrices : reason);
}

void ListWindow::showTime(std::string_view pattern, std::optional<Moment> ofPrices)
{
    StatusText(ofPrices ? text::format(*ofPrices, pattern) : "Ready...");
}

std::optional<Moment> ListWindow::storedAt() const
{
    const std::string ofHoldings = m_suite.common.ReadIniValue(holdingsTimeKey, "Settings");
    return ofHoldings.empty() ? m_session.quotes.cachedAt(QuoteCache::boxes) : text::date(ofHoldings);
}

bool ListWindow::holdsPricesOf(const std::optional<Moment>& time)
{
    return time && database().lastPriceDay() >= dayOf(time);
}

Task<bool> ListWindow::isMarketOpen(events::Timer& timer, std::string refresh)
{
    const MarketTime& time = m_suite.marketTime;
    if (!co_await m_suite.config.SyncServerTime() && time.inDoubt()) {
        StatusText("The server doesn't tell the time: " + refresh + " waits");
        co_return false;
    }
    using enum MarketTime::Session;
    const MarketTime::Session session = time.session(0, minutesAfterClose);
    m_lacksClose |= session == open;
    if (m_lacksClose && session != before && !time.dataIsOld())
        co_return true;
    const bool isOld = time.dataIsOld(), waits = isOld || time.isBeforeBell();
    if (!waits)
        timer.stop();
    const std::string reason = isOld ? "" : waits ? "The market is not open yet: " : "The market is closed: ";
    showNoPrices(reason + refresh + (waits ? " waits" : " stopped"));
    co_return false;
}

Task<void> ListWindow::minutePassed()
{
    const MarketTime& time = m_suite.marketTime;
    co_await time.confirm();
    if (!time.dataIsOld())
        co_return;
    StatusText(oldPrices);
    m_minute.stop();
}

Task<void> ListWindow::registerUrl(Names names, std::string file)
{
    co_await m_session.quotes.registerUrl(names, file);
    StatusText("Url Posted successfully...");
}

void ListWindow::saveInTracker(int point, Names names, Tracker tracker)
{
    if (!database().SaveInTracker(point, std::move(names), tracker))
        StatusText("Not all were tracked: some have no price of a known day");
}

void ListWindow::addStockHandling(desktop::Action refresh)
{
    menus().add(m_tasks, {
                             {0, "mnurClick", ""},
                             {1, "mnuEQDaily", "EQ - Daily", onStock("EQDAY")},
                             {1, "mnuEQWeekly", "EQ - Weekly", onStock("EQWEEK")},
                             {1, "mnuEQMonthly", "EQ - Monthly", onStock("EQMONTH")},
                             {1, "mnuEQYearly", "EQ - Yearly", onStock("EQYEAR")},
                             {1, "", "-"},
                             {1, "mnuOpenInScreener", "Open - In Screener", onStock("SCREENER")},
                             {1, "mnuOpenInTradingView", "Open - In TradingView", onStock("TRADINGVIEW")},
                             {1, "mnuOpenInGoogleFinance", "Open - In Google Finance", onStock("GOOGLEFINANCE")},
                         });
    lv->onRightClick = [this] {
        if (lv->current())
            menus().popup("mnurClick");
    };
    lv->onDoubleClick = [this](ListRow&, int) { menus()("mnuEQYearly").click(); };
    lv->onKeyDown = [this, refresh](desktop::Key& key) {
        if (key.code == desktop::keys::space) {
            key.handled = true;
            startRefresh(refresh);
        }
        m_tools.listKey(key);
    };
}

Names ListWindow::listedNames() const
{
    Names names;
    for (const ListRow& row : lv->rows())
        names.push_back(row.text());
    return names;
}

Names ListWindow::selectedNames() const
{
    Names names;
    for (const ListRow* row : lv->selectedRows())
        names.push_back(row->text());
    return names;
}

}
