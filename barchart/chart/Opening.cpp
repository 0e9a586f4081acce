// How a chart gets its bars and its first scale.

#include <algorithm>

#include "barchart/chart/Chart.h"
#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/stock/BarFrame.h"
#include "shared/stock/OutsideQuotes.h"
#include "shared/stock/PriceTime.h"
#include "shared/stock/Scripts.h"

using namespace std::chrono_literals;

namespace barchart {

namespace {
constexpr int openingFailed = 100000;
}

Task<void> Chart::OpenChart()
{
    const bool minutes = isIntraday(m_interval);
    try {
        m_file.iname(m_name);
        if (!minutes)
            co_await openDailyOrWeekly();
        else if (isCharted(m_interval))
            co_await openIntraday();
    } catch (const Error& error) {
        throw Error(openingFailed,
                    "Error Opening Chart: " + error.description() + (minutes ? "" : "\r\nPlease try again"));
    }
    if (!minutes || !m_bars.empty())
        co_return;
    const std::string failure =
        m_name + ": Failed to retrieve data from Brackmoor Server. Please try again or Contact Author";
    if (m_prices && (!updateFailure() || updateFailure()->cause() == UpdateError::Cause::stock))
        throw NoBars(openingFailed, failure);
    throw Error(openingFailed, failure);
}

Task<void> Chart::openPrices()
{
    m_prices.emplace(m_suite, m_file, m_interval, m_record);
    co_await m_prices->open(3s);
    m_prices->onBars = [this](std::size_t row) { showFrom(row); };
    m_prices->onWait = [this] { onChange(Change::lastBar); };
    takeOver(0);
}

// --- Minutes

Task<void> Chart::openIntraday()
{
    const Configuration& config = m_suite.config;
    m_record = m_scripts.find(m_name);
    if (!m_record) {
        m_record = &m_scripts.Add(m_name, m_name);
        m_scripts.SetGoogleNameExchange(*m_record);
        co_await m_record->Update(quotes::google, true);
    }
    co_await openPrices();
    if (!endsToday())
        takeOver(m_prices->bars.takePrice(*m_record));
    if (m_bars.empty())
        co_return;

    // The evening's files come a while after the server has the day. Until then the record's price may be one of noon.
    const bool filesAreFinal = config.Files123Date == config.DOxa123Date1 && PriceTime(m_suite, *m_record).isFinal();
    if (filesAreFinal && endsToday() && m_record->Price > 0)
        m_bars.back().close = m_record->Price;
    setPrice(endsToday() || m_record->Price <= 0 ? m_bars.back().close : m_record->Price);

    m_scale = extremes();
    m_scale.dMaxPrice = text::round2(m_scale.dMaxPrice * 1.0007);
    m_scale.dMinPrice = text::round2(m_scale.dMinPrice * 0.9993);
    widenBySavedScale();
    if (m_interval == 2 && m_prices->isLive())
        leaveRoomAtExtreme();
    countVolume();
    Resize();

    // The first quote isn't waited for: the chart shows at once.
    if (!isComplete())
        startTicks(7s);
    else if (!filesAreFinal)
        tick(); // brings the official close
}

/// The record and the bars tell each other where the day and the week began. The exchange's own open, from the
/// auction before the start, is better than the chart service's.
void Chart::takeOpens()
{
    Script& record = *m_record;
    if (Bar& first = m_bars.front(); m_interval == 2 && isToday(first)) {
        if (record.dOpen == 0)
            record.dOpen = first.open;
        first.open = record.dOpen;
        first.high = std::max(first.high, first.open);
        first.low = std::min(first.low, first.open);
    }
    if (m_interval == 5 && record.wOpen == 0) {
        const std::int64_t week = Configuration::GetWeeks(text::fromDays(m_suite.config.Files123Date));
        const auto first =
            std::ranges::find(m_bars, week, [](const Bar& bar) { return Configuration::GetWeeks(bar.time); });
        if (first != m_bars.end())
            record.wOpen = first->open;
    }
}

/// A price near the day's high or low is likely to go beyond it, in the morning by more.
void Chart::leaveRoomAtExtreme()
{
    constexpr double near = 0.3;         // percent
    constexpr int midday = 12 * 60 + 30; // minutes
    const Script& record = *m_record;
    if (record.dHigh == 0 || record.dLow == 0)
        return;
    const double room = text::minutes(m_bars.back().time) % 1440 <= midday ? 0.006 : 0.003;
    if (record.PriceNear(record.dHigh, near))
        m_scale.dMaxPrice = text::round2(m_scale.dMaxPrice * (1 + room));
    else if (record.PriceNear(record.dLow, near))
        m_scale.dMinPrice = text::round2(m_scale.dMinPrice * (1 - room));
}

// --- Days and weeks

Task<void> Chart::openDailyOrWeekly()
{
    m_record = &m_scripts.Item(m_name);
    co_await openPrices();
    if (updateFailure() && !files::exists(m_file.FilePath(m_interval)))
        throw *updateFailure();
    // A day that is stored is over; the stored week may end a day or two earlier.
    if (m_interval == interval::weekly || !endsToday())
        takeOver(m_prices->bars.takePrice(*m_record));

    m_scale = extremes();
    widenBySavedScale();
    setPrice(endsToday() ? m_bars.back().close : m_record->Price);
    countVolume();
    Resize();
    // A chart without a bar ticks too: the first trade brings one.
    if (!isComplete())
        startTicks(20s);
}

}
