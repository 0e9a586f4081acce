#include "shared/pricefiles/LivePrices.h"

#include <algorithm>

#include "platform/files/Files.h"
#include "shared/settings/Suite.h"
#include "shared/stock/BarFrame.h"
#include "shared/stock/PriceTime.h"
#include "shared/stock/RunningBar.h"

using namespace std::chrono_literals;

namespace {

constexpr auto slowQuote = 300ms; // Sooner, the sign that a quote is slow would flicker.
constexpr auto patience = 3s;
constexpr auto aMinute = 55s;        // A tick may come a little early.
constexpr std::size_t periods = 219; // days or weeks, before the running one

/// The rows in the order of their dates, without those that have no price, and of two rows with one date the first.
std::vector<dRow> soundRows(const drows& all)
{
    std::vector<dRow> rows;
    std::ranges::copy_if(all, std::back_inserter(rows), [](const dRow& row) {
        return std::min({row.iopen, row.ihigh, row.ilow, row.iclose}) > 0;
    });
    std::ranges::stable_sort(rows, {}, &dRow::idate);
    rows.erase(std::ranges::unique(rows, {}, &dRow::idate).begin(), rows.end());
    return rows;
}

}

LivePrices::LivePrices(Suite& suite, dfile& file, int interval, Script* stock)
    : bars(suite, interval, {}), pace(20s * interval + 15s), m_suite(suite), m_file(file), m_interval(interval),
      m_stock(stock)
{
}

Task<void> LivePrices::open(events::milliseconds patience)
{
    try {
        m_file.dropOtherVersion(); // so that prices of another version don't show meanwhile
    } catch (const Error&) {
        // The update below meets the same error, and reports it.
    }
    if (!co_await fetch(files::size(m_file.FilePath(m_interval)) > 0 ? patience : 0s))
        m_failure.emplace(UpdateError::Cause::busy, "The prices of " + m_file.iname() + " are long in coming");
    if (bars.rows().empty())
        bars.take(stored());
}

Task<bool> LivePrices::refresh()
{
    const bool wasAsleep = m_suite.marketTime.inDoubt();
    if (!co_await m_suite.marketTime.confirm() || bars.dayIsOver())
        co_return false;
    // Missed bars come before the price, but a page that stalls holds it up only for `patience`.
    if (m_fetching.idle() && (barsAreDue() || wasAsleep))
        co_await fetch(patience);
    co_return m_stock ? co_await fetchQuote() : false;
}

// --- What a window says

bool LivePrices::isLive() const
{
    const Configuration& config = m_suite.config;
    if (bars.dayIsOver())
        return false;
    if (!m_file.hasMarketHours)
        return isIntraday(m_interval);
    const bool hasLastBar =
        isIntraday(m_interval) ? !m_failure && m_minute >= m_suite.marketTime.minuteOfClosingPrices() : m_hasClose;
    return config.Files123Date > config.DOxa123Date1 && !hasLastBar;
}

bool LivePrices::isSilent() const
{
    const bool hasNone = m_lacksQuotes && (m_failure || !isIntraday(m_interval));
    return isLive() && (hasNone || m_suite.marketTime.inDoubt());
}

std::string LivePrices::trouble() const
{
    if (!isLive() || (!m_failure && !isSilent()))
        return "";
    std::string reason = "No new prices come";
    if (m_suite.marketTime.inDoubt())
        reason = "The server doesn't tell the time";
    else if (m_failure)
        reason = m_failure->description();
    else if (!hasTraded(*m_stock) && PriceTime(m_suite, *m_stock).isOld())
        return PriceTime(m_suite, *m_stock).oldNotice(); // No error: a stock has no quote until it trades.
    return std::string(refreshError) + reason;
}

// --- Bars

bool LivePrices::barsAreDue()
{
    const bool hasTurned = bars.takeTurn();
    const auto waited = m_suite.clock.elapsed() - m_fetched;
    if (m_failure || m_lacksQuotes) // The last fetch failed, or only bars still bring prices.
        return hasTurned || (waited >= aMinute && (m_failure || isIntraday(m_interval)));
    if (!isIntraday(m_interval) || !isLive())
        return false;
    const bool isLast = m_file.hasMarketHours && m_suite.marketTime.closingPricesAreOut();
    return hasTurned || isLast || waited >= pace;
}

/// Brings the price file up to date. Gives the running bar of minutes, if one came.
Task<std::optional<dRow>> LivePrices::update()
{
    std::optional<dRow> running;
    try {
        running = co_await m_file.UpdateLive(m_interval);
        m_failure.reset();
    } catch (const UpdateError& error) {
        m_failure = error;
    }
    m_fetched = m_suite.clock.elapsed();
    m_minute = m_suite.marketTime.minute();
    co_return running;
}

std::vector<dRow> LivePrices::stored() const
{
    drows rows(m_suite);
    const std::string path = m_file.FilePath(m_interval);
    if (!files::exists(path))
        return {};
    if (isIntraday(m_interval))
        rows.LoadFileForChart(path, barFrame(m_interval).shownDays);
    else
        rows.LoadFileDWOxa(path);
    std::vector<dRow> sound = soundRows(rows);
    if (!isIntraday(m_interval) && sound.size() > periods)
        sound.erase(sound.begin(), sound.end() - periods);
    return sound;
}

/// Fetches the bars. False when they are still on their way after `patience`.
Task<bool> LivePrices::fetch(events::milliseconds patience)
{
    events::Answer<bool> came;
    events::Timer enough(m_suite.clock, [&] { came.give(false); });
    enough.start(patience);
    m_fetching.start(fetchBars(came));
    co_return co_await came;
}

Task<void> LivePrices::fetchBars(events::Answer<bool> came)
{
    const events::milliseconds asked = m_suite.clock.elapsed();
    const std::optional<dRow> running = co_await update();
    try {
        if (!m_failure && !bars.dayIsOver()) {
            std::vector<dRow> fetched = stored();
            if (running)
                fetched.push_back(*running);
            onBars(bars.take(fetched, m_quoted > asked && !dayIsStored()));
        }
    } catch (const Error& error) {
        m_failure = UpdateError(UpdateError::Cause::stock, error.description());
    }
    came.give(true);
}

// --- Quotes

void LivePrices::takePrice()
{
    if (!dayIsStored())
        onBars(bars.takePrice(*m_stock));
}

Task<bool> LivePrices::fetchQuote()
{
    const auto wait = [this](bool now) {
        if (std::exchange(m_awaitsQuote, now) != now)
            onWait();
    };
    events::Timer slow(m_suite.clock, [&] { wait(true); });
    slow.start(slowQuote);
    const bool quoted = co_await m_stock->Update(0, false, true, m_quotedAt) && m_stock->Price > 0 && !bars.dayIsOver();
    slow.stop();
    // A stock that hasn't traded may have no quote. Until prices should have come, the server's clock tells whether
    // anybody answers.
    const bool lacked = m_lacksQuotes;
    m_lacksQuotes = !quoted && (hasTraded(*m_stock) || PriceTime(m_suite, *m_stock).isOld() ||
                                !co_await m_suite.config.SyncServerTime());
    if (m_lacksQuotes && !lacked)
        m_fetched -= aMinute; // The next tick asks for the bars, and from then on one each minute.
    wait(!quoted && !isIntraday(m_interval));
    if (quoted) {
        m_quoted = m_suite.clock.elapsed();
        m_quotedAt = m_suite.clock.now();
        takePrice();
        m_hasClose = m_suite.marketTime.dayIsFiled();
    }
    co_return quoted;
}
