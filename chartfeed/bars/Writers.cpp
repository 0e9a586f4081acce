#include "chartfeed/bars/Writers.h"

#include <algorithm>
#include <limits>

#include "chartfeed/Session.h"
#include "chartfeed/broker/ImportFiles.h"
#include "platform/files/Files.h"
#include "platform/files/IniFile.h"
#include "platform/text/Numbers.h"
#include "shared/pricefiles/dfile.h"

namespace chartfeed {

namespace {

constexpr int daysOfMinutes = 7;
constexpr std::int64_t never = std::numeric_limits<std::int64_t>::max();

class Writer
{
public:
    Writer(Session& session, std::string name) : m_session(session), m_name(std::move(name)), m_file(session.suite) {}

    Task<Written> run(std::string member, Task<void> work);
    Task<void> minutes(int days);
    Task<void> layers();
    Task<void> candles(std::int64_t fromDay, std::int64_t beforeDay);

private:
    enum Step { binding, oneMinute, fifteenMinutes, daily, weekly };

    Task<drows> GetOneMinuteDrs(int days);
    drows load(const std::string& path, bool mayBeMissing) const;
    Task<void> settleSnapshots(const drows& bars);
    void keepLive(const drows& bars);

    Session& m_session;
    std::string m_name;
    dfile m_file;
    Written m_written;
    Step m_step = binding;
};

Task<Written> Writer::run(std::string member, Task<void> work)
try {
    m_file.iname(m_name);
    co_await work;
    co_return std::move(m_written);
} catch (const Error& error) {
    const std::string step = " (" + std::to_string(m_step) + ")";
    if (!m_session.is(Feed::minute))
        m_session.suite.common.PostServerLog("Error - fennick3 - " + member + " - " + error.description() + step, 3);
    const auto* update = dynamic_cast<const UpdateError*>(&error);
    co_return Written{.failure = error.description(), .cause = update ? std::optional(update->cause()) : std::nullopt};
}

Task<drows> Writer::GetOneMinuteDrs(int days)
{
    m_step = oneMinute;
    drows bars = co_await m_file.GetOneMinRows(days);
    // The service answers with the last days by its own clock. In a window of a past day, also one that slept just now,
    // they would hide that its own day isn't complete.
    const MarketTime& time = m_session.suite.marketTime;
    if (!co_await m_session.isOfToday())
        throw UpdateError(UpdateError::Cause::network,
                          time.dataIsOld() ? time.oldDataNotice() : "The server doesn't tell the time");
    if (bars.Count() == 0)
        throw Error(errors::server, "The chart service has no bars of " + m_name);
    co_return bars;
}

/// The bars of a price file. A missing or empty file is an error, since it would leave a hole where the charting
/// program had history. With `mayBeMissing`, a missing one has no bars.
drows Writer::load(const std::string& path, bool mayBeMissing) const
{
    drows bars(m_session.suite);
    if (mayBeMissing && !files::exists(path))
        return bars;
    if (!bars.LoadFile(path) || bars.Count() == 0)
        throw Error(errors::fileNotFound, "There are no prices in " + path);
    return bars;
}

/// The service may hold the trades of a snapshot's bar under other minutes: it dates them by the minute's end, which
/// may be the one before, and if the bar followed a pause, each by its own minute. If it has them, but no bar for the
/// stored bar's minute, the stored bar becomes one without trades; otherwise they would count twice. Where the service
/// has a hole, the snapshots' bars are all there is, and stay.
Task<void> Writer::settleSnapshots(const drows& bars)
{
    const files::IniEntries spans = files::iniSection(m_session.SnapsFile(), "Snapshots");
    std::int64_t before = 0;
    for (const Quotation& stored : co_await m_session.AB.Quotations(m_name, bars.Item(1).day())) {
        const std::int64_t minute = stored.idate;
        const bool isReplaced = std::ranges::binary_search(bars, minute, {}, &dRow::idate);
        const auto holds = [minute](const auto& span) {
            return text::leadingNumber(span.first) <= double(minute) &&
                   double(minute) <= text::leadingNumber(span.second);
        };
        if (!isReplaced && std::ranges::none_of(spans, holds))
            continue; // The bar is the user's own.
        const std::ranges::subrange same(
            std::ranges::upper_bound(bars, std::min(std::exchange(before, minute), minute - 2), {}, &dRow::idate),
            std::ranges::upper_bound(bars, minute + 1, {}, &dRow::idate));
        if (isReplaced || stored.ivolume == 0 || same.empty())
            continue;
        const double price = same.back().idate < minute ? same.back().iclose : same.back().iopen;
        appendMinuteRow(m_written.minuteRows, m_name, {minute, price, price, price, price, 0});
    }
}

void Writer::keepLive(const drows& bars)
{
    drows live(m_session.suite);
    for (const dRow& bar : bars)
        if (bar.day() == m_session.config.Files123Date)
            live.Add(bar);
    if (m_session.is(Feed::minute))
        m_session.LiveBarsByName.clear();
    m_session.LiveBarsByName.insert_or_assign(m_name, std::move(live));
}

Task<void> Writer::minutes(int days)
{
    drows bars = co_await GetOneMinuteDrs(days);
    if (m_session.isDayOver()) {
        m_session.cmdStartFeed.enabled = false;
        const double price = m_session.priceOf(m_name);
        if (price > 0 && bars.LastRow().day() == m_session.config.Files123Date)
            bars.LastRow().iclose = price;
    }
    for (const dRow& bar : bars)
        appendMinuteRow(m_written.minuteRows, m_name, bar);
    co_await settleSnapshots(bars);
    keepLive(bars);
}

Task<void> Writer::layers()
{
    const drows min1 = co_await GetOneMinuteDrs(daysOfMinutes);
    const dRow& first1 = min1.Item(1);

    m_step = fifteenMinutes;
    co_await m_file.Update15();
    const drows min15 = load(m_file.FilePath15(), first1.day() >= m_session.config.Files123Date);
    std::int64_t firstIntraday = first1.day();
    for (const dRow& bar : min15) {
        // The file keeps a number of rows, so its oldest day is cut short.
        if (bar.day() == min15.Item(1).day() || bar.idate >= first1.idate)
            continue;
        firstIntraday = std::min(firstIntraday, bar.day());
        appendMinuteRow(m_written.minuteRows, m_name, bar);
    }
    for (const dRow& bar : min1)
        appendMinuteRow(m_written.minuteRows, m_name, bar);
    co_await candles(0, firstIntraday);

    if (m_session.is(Feed::minute))
        m_session.LiveBarsByName.clear();
    else
        keepLive(min1);
}

Task<void> Writer::candles(std::int64_t fromDay, std::int64_t beforeDay)
{
    if (!m_session.scripts.Exists(m_name))
        co_return;
    const Configuration& config = m_session.config;
    const std::string ticker = m_session.kind.ticker(m_name);

    m_step = daily;
    const bool listedToday = beforeDay != never && beforeDay > config.DOxa123Date1;
    if (fromDay == 0 && !listedToday) // The rows replace the whole history, for which an updated file is too short.
        co_await m_file.FetchAnew(interval::daily);
    else
        co_await m_file.UpdateDOxa("", config.DOxa123Date1);
    const drows days = load(m_file.FilePathDOxa(), listedToday);
    for (const dRow& bar : days)
        if (bar.idate >= fromDay && bar.idate < beforeDay)
            appendDayRow(m_written.dayRows, ticker, bar);
    if (fromDay != 0 || days.Count() == 0)
        co_return;

    m_step = weekly;
    const std::int64_t firstDaily = std::min(days.Item(1).idate, beforeDay);
    co_await m_file.UpdateWOxa("", config.WOxa123Date1);
    const bool inFirstWeek = Configuration::GetWeeks(text::fromDays(firstDaily)) > config.WOxa123Date1;
    for (const dRow& bar : load(m_file.FilePathWOxa(), inFirstWeek))
        if (bar.day() < firstDaily)
            appendDayRow(m_written.dayRows, ticker, bar);
}

}

Task<Written> Write1(Session& session, std::string name, int days)
{
    Writer writer(session, std::move(name));
    co_return co_await writer.run("Write1", writer.minutes(days));
}

Task<Written> Write2(Session& session, std::string name)
{
    Writer writer(session, std::move(name));
    co_return co_await writer.run("Write2", writer.layers());
}

Task<Written> WriteDays(Session& session, std::string name, std::int64_t fromDay)
{
    Writer writer(session, std::move(name));
    co_return co_await writer.run("Write2", writer.candles(fromDay, never));
}

}
