// What the server computes on request: every stock over a number of days, and the state of its data files.

#include <algorithm>

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "server/market/Calendar.h"
#include "server/pages/Pages.h"

namespace server {

namespace {

/// `bars` are newest first. Empty when none of them lies in the period.
std::string periodLine(const Stock& stock, const std::vector<Bar>& bars, std::int64_t firstDay)
{
    const auto before = std::ranges::find_if(bars, [&](const Bar& bar) { return bar.date < firstDay; });
    if (before == bars.begin())
        return {};
    Bar period;
    double closes = 0;
    for (auto bar = std::make_reverse_iterator(before); bar != bars.rend(); ++bar) {
        period = period.close > 0 ? joined(period, *bar) : *bar;
        closes += bar->close;
    }
    const double reference = before == bars.end() ? period.open : before->close;
    std::string line = stock.name;
    for (const double figure : {period.open, period.high, period.low, period.close, period.close - reference,
                                double(period.volume), closes / double(before - bars.begin())})
        line += "," + text::fromNumber(text::round2(figure));
    return line + "\r\n";
}

}

Reply periodPage(const Call& call)
{
    const Site& site = call.site;
    const int days = std::min(call.number("days"), 10000);
    if (days < 1)
        return notFound();
    const std::int64_t last = site.lastDay();
    const std::int64_t first = std::min(last, tradingDayFrom(text::days(site.clock.now()) - days));
    const auto date = [](std::int64_t day) { return text::format(text::fromDays(day), "DD-MMM-YYYY"); };
    std::string lines = "From " + date(first) + " to " + date(last) + "\r\n";
    for (const Stock& stock : site.market.stocks())
        lines += periodLine(stock, site.market.days(stock, last, days + 2), first);
    return {lines};
}

Reply filesStatusPage(const Call& call)
{
    const Site& site = call.site;
    Archive& archive = *site.archive;
    const std::int64_t day = site.filesDay(), last = site.lastDay();
    const std::int64_t evening = last * 1440 + marketClose + 150; // a minute number: when the day's files are made
    std::string lines;
    const auto add = [&](std::string_view name, const std::string& file, std::int64_t time) {
        const std::size_t rows = files::linesIn(file, files::EmptyLines::skip).size();
        lines += text::join({std::string(name), std::to_string(rows), std::to_string(time)}, "~~~") + "\r\n";
    };
    // Every edition lists the same stocks, and making one takes a moment: those that were made already are counted.
    const std::string daily = archive.daily(day, Edition::morning), weekly = archive.weekly(day, Edition::morning);
    add("New Daily File", site.withoutDeleted("newfiles", daily), day);
    add("New Weekly File", site.withoutDeleted("newfiles", weekly), day);
    add("EOD Daily File", site.withoutDeleted("eodfiles", daily), evening);
    add("EOD Weekly File", site.withoutDeleted("eodfiles", weekly), evening);
    add("Futures File", archive.contracts(last), evening);
    add("Backup Daily File", site.withoutDeleted("bakfiles", daily), last);
    add("Backup Weekly File", site.withoutDeleted("bakfiles", weekly), last);
    add("Daily Price Rows", daily, last);
    return {lines};
}

}
