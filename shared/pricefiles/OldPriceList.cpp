// The reader of an older price list, whose minutes count from the year 2000.

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "shared/pricefiles/ChartBars.h"
#include "shared/pricefiles/dfile.h"
#include "shared/settings/Suite.h"

namespace {

constexpr std::size_t headerLines = 7; // A list with no more lines than these has no prices.

/// Prices are lines "date,close,high,low,open,volume". The date is "a" and the seconds since 1970, or counts bars from
/// the last such one.
std::vector<dRow> readList(std::string_view list, int minutes)
{
    if (!list.starts_with("EXCHANGE"))
        throw Error(errors::typeMismatch, "The price list can't be read");
    std::int64_t offset = 0; // of the exchange's clock, in minutes
    std::int64_t begin = 0;
    std::vector<dRow> bars;
    for (std::string_view line : files::linesIn(list, files::EmptyLines::skip)) {
        constexpr std::string_view offsetKey = "TIMEZONE_OFFSET=";
        if (line.starts_with(offsetKey))
            offset = text::whole(text::leadingNumber(line.substr(offsetKey.size())));
        const bool isAbsolute = line.starts_with('a');
        const std::optional<dRow> row = dRow::read(line.substr(isAbsolute ? 1 : 0));
        if (!row)
            continue;
        if (isAbsolute)
            begin = row->idate / 60;
        const std::int64_t minute = isAbsolute ? begin : begin + row->idate * minutes;
        // Open and close stand the other way round than in a price file.
        bars.push_back({minute + offset - text::minutes(text::moment(2000, 1, 1)), row->iclose, row->ihigh, row->ilow,
                        row->iopen, row->ivolume});
    }
    return bars;
}

}

Task<void> dfile::RefreshGRows_OLD(drows& rows, int minutes, int days)
{
    const dfile file = *this;
    const std::string address = m_suite.config.setting(defaults::GooglePrices);
    const std::string query = "q=" + gName + "&x=" + gExchange + "&i=" + std::to_string(minutes * 60) + "&p=";
    try {
        std::string list = co_await file.m_suite.request.GetText(address, query + std::to_string(days) + "d", 60);
        if (days == 1 && files::linesIn(list, files::EmptyLines::skip).size() == headerLines)
            list = co_await file.m_suite.request.GetText(address, query + "2d", 60);
        addBars(rows, readList(list, minutes), file.isIndex());
    } catch (const Error& error) {
        file.failed("RefreshGRows_OLD", "RGRows(" + std::to_string(minutes) + ")", error);
    }
}
