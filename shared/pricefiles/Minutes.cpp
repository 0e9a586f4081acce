// dfile's minute files and bars, from the public chart service.

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/pricefiles/ChartBars.h"
#include "shared/pricefiles/dfile.h"
#include "shared/settings/Suite.h"

namespace {

constexpr int triesBeforeLast = 4;
constexpr int pauseBetween = 3; // seconds
constexpr int patience = 20;    // for one answer
constexpr int minutesOfDay = 375;

}

Task<std::vector<dRow>> dfile::chartBars(int minutes, int days) const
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
        }
        if (reply.empty())
            co_await m_suite.common.WaitSeconds(pauseBetween);
    }
    if (reply.empty())
        reply = co_await m_suite.request.GetText(address, query, patience);
    co_return readChart(reply, minutes);
}

Task<void> dfile::RefreshGRows(drows& rows, int minutes, int days)
{
    const dfile file = *this;
    try {
        const std::vector<dRow> bars = co_await file.chartBars(minutes, days);
        addBars(rows, bars, minutes, file.isIndex());
    } catch (const Error& error) {
        const std::string length = std::to_string(minutes);
        file.failed("RefreshGRows - " + file.m_name + " - " + length, "RGRows(" + length + ")", error);
    }
}

Task<drows> dfile::GetOneMinRows(double days)
{
    drows rows(m_suite);
    co_await RefreshGRows(rows, 1, text::wholeInt(days));
    co_return rows;
}

// --- Files

Task<void> dfile::Update15()
{
    return updateMinutes(15, m_suite.config.NumberOfDays15, 60);
}

Task<void> dfile::Update5()
{
    return updateMinutes(5, m_suite.config.NumberOfDays5, m_suite.config.NumberOfDays5);
}

Task<void> dfile::Update2()
{
    return updateMinutes(2, m_suite.config.NumberOfDays2, m_suite.config.NumberOfDays2);
}

Task<void> dfile::Update1()
{
    return updateMinutes(1, 1, 1);
}

Task<void> dfile::updateMinutes(int minutes, int firstDays, int mostDays)
{
    const dfile file = *this; // This one may be at the next stock before the service has answered.
    Suite& suite = m_suite;
    const std::string path = file.FilePath(minutes);
    const std::string name = std::to_string(minutes);
    const std::int64_t close = suite.config.Files123CloseTime();
    const bool isSingle = minutes == 1;
    int step = 1;
    try {
        drows rows(suite);
        if (files::exists(path) && !rows.LoadFile(path))
            rows = drows(suite); // A damaged file comes anew.
        if (rows.Count() > 0 && rows.LastUpdated() >= close - (isSingle ? 1 : 0))
            co_return;

        int days = firstDays;
        if (rows.Count() > 0)
            days = text::wholeInt(static_cast<double>(close - rows.LastUpdated()) / 1440 + 1);
        if (days > mostDays && !isSingle)
            rows = drows(suite); // Too far behind: there would be a hole. Readers of single minutes want one day only.
        days = std::min(days, mostDays);

        step = 2;
        const std::vector<dRow> bars = co_await file.chartBars(minutes, days);
        addBars(rows, bars, minutes, file.isIndex());
        suite.common.WriteLog("Update" + name + " - " + file.m_name + " - " + std::to_string(days) + " days - " +
                              std::to_string(rows.LastUpdated()) + " - " + std::to_string(close));

        if (minutes >= 5 && rows.LastUpdated() < close) {
            step = 3;
            const std::vector<dRow> single = co_await file.chartBars(1, 1);
            drows minuteRows(suite);
            addBars(minuteRows, single, 1, file.isIndex());
            rebuildDay(rows, minuteRows, minutes, suite.config.Files123Date);
        }
        step = 4;
        rows.WriteFile(path, isSingle ? minutesOfDay : suite.config.NumberOfRows);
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
