// dfile's minute files and bars, from the public chart service.

#include <algorithm>

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/pricefiles/ChartBars.h"
#include "shared/pricefiles/dfile.h"
#include "shared/settings/Suite.h"
#include "shared/stock/BarFrame.h"
#include "shared/stock/ChartReply.h"

namespace {

constexpr int triesBeforeLast = 4;
constexpr int pauseBetween = 3; // seconds
constexpr int patience = 20;    // for one answer
constexpr int minutesOfDay = 375;
constexpr int farAhead = 5 * 1440;

/// How many days the service is asked for, so that the rows reach the close, and whether more than those are missing.
std::pair<int, bool> daysBehind(const drows& rows, const BarFrame& frame, const Configuration& config,
                                std::int64_t close)
{
    const int daysOfNewFile = frame.days ? config.*frame.days : 1;
    if (rows.Count() == 0)
        return {daysOfNewFile, false};
    const int mostDays = frame.interval == 15 ? 60 : daysOfNewFile;
    const int days = text::wholeInt(static_cast<double>(close - rows.LastUpdated()) / 1440 + 1);
    return {std::min(days, mostDays), days > mostDays};
}

/// Whether the service would say the same again: to a name or a span that it doesn't have.
bool isRefusal(int status)
{
    return status / 100 == 4 && status != 408 && status != 429;
}

/// The market's minute, read before the bars are asked for, so that they are at least as new. A minute that lags behind
/// only costs another request.
Task<std::int64_t> minuteOfMarket(Suite& suite, std::int64_t close)
{
    std::int64_t minute = suite.marketTime.inDoubt() ? 0 : suite.marketTime.minute();
    if (minute <= close && co_await suite.config.SyncServerTime())
        minute = suite.marketTime.minute();
    co_return minute;
}

/// Takes the day's last bar out of the rows, and returns it, unless it is over: rows that reach the close are never
/// fetched again. The minute of the close still counts as open, since the official close comes a moment late.
std::optional<dRow> dropUnfinishedClose(drows& rows, int closeMinute, std::int64_t now)
{
    if (rows.Count() == 0 || rows.LastUpdated() % 1440 != closeMinute || now > rows.LastUpdated())
        return std::nullopt;
    const dRow last = rows.LastRow();
    rows.Remove(rows.Count());
    return last;
}

}

Task<std::string> dfile::chartReply(int minutes, int days) const
{
    const std::string address = m_suite.config.YahooChartUrl + m_symbol;
    const std::string length = minutes == interval::daily ? "1d" : std::to_string(minutes) + "m";
    const std::string query = "range=" + std::to_string(days) + "d&interval=" + length;
    std::string reply;
    for (int tries = triesBeforeLast; tries > 0 && reply.empty(); --tries) {
        try {
            reply = co_await m_suite.request.GetText(address, query, patience);
        } catch (const NoPage& error) {
            if (error.status() == 404)
                throw Error(errors::server, "The chart service doesn't know " + m_name);
            if (isRefusal(error.status()))
                throw;
        }
        if (reply.empty())
            co_await m_suite.common.WaitSeconds(pauseBetween);
    }
    if (reply.empty())
        reply = co_await m_suite.request.GetText(address, query, patience);
    co_return reply;
}

void dfile::addChart(drows& rows, std::string_view reply, int minutes) const
{
    addBars(rows, readChart(reply, minutes, m_suite.config), isIndex());
}

Task<void> dfile::RefreshGRows(drows& rows, int minutes, int days)
{
    const dfile file = *this;
    try {
        const std::string reply = co_await file.chartReply(minutes, days);
        file.addChart(rows, reply, minutes);
    } catch (const Error& error) {
        const std::string length = std::to_string(minutes);
        file.failed("RefreshGRows - " + file.m_name + " - " + length, "RGRows(" + length + ")", error);
    }
}

Task<drows> dfile::GetOneMinRows(double days)
{
    const dfile file = *this;
    Suite& suite = m_suite;
    drows rows(suite);
    try {
        const std::int64_t asked = co_await minuteOfMarket(suite, suite.config.Files123CloseTime());
        const std::string reply = co_await file.chartReply(1, text::wholeInt(days));
        file.addChart(rows, reply, 1);
        dropUnfinishedClose(rows, suite.config.MARKET_CLOSE_MINUTE, std::max(asked, ChartReply(reply).minute()));
    } catch (const Error& error) {
        file.failed("GetOneMinRows - " + file.m_name, "GetOneMinRows(1)", error);
    }
    co_return rows;
}

// --- Files

Task<std::optional<dRow>> dfile::UpdateLive(int interval)
{
    std::optional<dRow> running;
    if (isIntraday(interval))
        co_await updateMinutes(interval, Stored::keep, &running);
    else
        co_await Update(interval);
    co_return running;
}

Task<void> dfile::updateMinutes(int minutes, Stored stored, std::optional<dRow>* running)
{
    const dfile file = *this; // a copy: `iname` may move this object on to another stock before the service answers
    Suite& suite = m_suite;
    Configuration& config = suite.config;
    const std::string path = file.FilePath(minutes);
    const std::string name = std::to_string(minutes);
    const std::int64_t close = config.Files123CloseTime() + (file.hasMarketHours ? 0 : farAhead);
    const bool isSingle = minutes == 1;
    int step = 1;
    try {
        for (;;) {
            file.dropOtherVersion();
            const std::string before = files::readOrEmpty(path);
            drows rows(suite);
            if (stored == Stored::keep && !before.empty() && !rows.LoadFile(path))
                rows = drows(suite); // A damaged file comes anew.
            if (rows.Count() > 0 && rows.LastUpdated() >= close)
                co_return;

            const auto [days, leavesHole] = daysBehind(rows, barFrame(minutes), config, close);
            if (leavesHole && !isSingle) // Readers of single minutes want one day only.
                rows = drows(suite);

            step = 2;
            const std::int64_t asked = co_await minuteOfMarket(suite, close);
            const std::string reply = co_await file.chartReply(minutes, days);
            const std::int64_t now = std::max(asked, ChartReply(reply).minute());
            file.addChart(rows, reply, minutes);
            suite.common.WriteLog("Update" + name + " - " + file.m_name + " - " + std::to_string(days) + " days - " +
                                  std::to_string(rows.LastUpdated()) + " - " + std::to_string(close));

            std::optional<dRow> unfinished;
            if (minutes >= 5 && rows.LastUpdated() < close && now <= close) {
                step = 3;
                const std::string single = co_await file.chartReply(1, 1);
                drows minuteRows(suite);
                file.addChart(minuteRows, single, 1);
                unfinished = rebuildDay(rows, minuteRows, minutes, config, now);
            }
            if (const std::optional<dRow> last = dropUnfinishedClose(rows, config.MARKET_CLOSE_MINUTE, now))
                unfinished = last;
            if (running && rows.Count() > 0 && rows.LastRow().day() == config.Files123Date)
                *running = unfinished;

            step = 4;
            if (stored == Stored::replace && rows.Count() == 0)
                throw Error(errors::server, "The chart service has no bars");
            const std::string text = rows.fileText(isSingle ? minutesOfDay : config.NumberOfRows);
            if (text.empty() || files::replaceUnchanged(path, before, text))
                co_return;
            if (stored == Stored::keep && LastUpdated(path) >= rows.LastUpdated())
                co_return; // Another program has asked in the same moment.
        }
    } catch (const Error& error) {
        file.failed("Update" + name, "U" + name + "(" + std::to_string(step) + ")", error);
    }
}

// --- Older sources

Task<double> dfile::GetGPrice()
{
    const std::string address = m_suite.config.setting(defaults::RediffMoney) + "/money1/currentstatus.php";
    const std::string reply = co_await m_suite.request.GetText(address, "companycode=" + gName, 60);
    constexpr std::size_t shortest = 50;
    const std::vector<std::string_view> pieces = text::split(reply, "\"");
    if (reply.size() <= shortest || pieces.size() < 4)
        co_return 0;
    co_return text::leadingNumber(text::replace(pieces[3], ",", ""));
}
