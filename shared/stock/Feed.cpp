#include "shared/stock/Feed.h"

#include <algorithm>
#include <cmath>

#include "platform/text/Numbers.h"
#include "platform/text/Text.h"

namespace {

constexpr double mostShares = 1e15;        // A record with more is garbage, its price too.
constexpr std::size_t shortestRecord = 11; // a letter, and five digits each behind its separator
constexpr double farthest = 0.2;           // how far the price may lie beyond the day's high or low, as a part of it

/// The price may be newer than the high and low beside it, so it may lie beyond them, but not far. Where these are 0,
/// any price is possible.
bool isPossible(const FeedRecord& record)
{
    return (record.high <= 0 || record.price <= record.high * (1 + farthest)) &&
           (record.low <= 0 || record.price >= record.low * (1 - farthest));
}

/// What stands before the separator; `rest` goes on behind it.
std::string_view take(std::string_view& rest, char separator)
{
    std::string_view piece = rest.substr(0, rest.find(separator));
    rest.remove_prefix(std::min(rest.size(), piece.size() + 1));
    return piece;
}

}

FeedReader::FeedReader(std::string_view feed) : m_rest(feed)
{
    m_valid = take(m_rest, '~') == "OK";
    if (!m_valid)
        m_rest = {};
}

bool FeedReader::next(FeedRecord& record)
{
    while (!m_rest.empty()) {
        std::string_view fields = take(m_rest, '~');
        if (std::count(fields.begin(), fields.end(), '\'') < 5 || text::trim(fields).size() < shortestRecord)
            continue;
        record.name = take(fields, '\'');
        record.open = text::leadingNumber(take(fields, '\''));
        record.high = text::leadingNumber(take(fields, '\''));
        record.low = text::leadingNumber(take(fields, '\''));
        record.price = text::leadingNumber(take(fields, '\''));
        record.volumeText = take(fields, '\'');
        record.volume = text::leadingNumber(record.volumeText);
        if (std::abs(record.volume) <= mostShares && isPossible(record))
            return true;
    }
    return false;
}

std::string feedText(const FeedRecord& record)
{
    std::string text(record.name);
    for (double figure : {record.open, record.high, record.low, record.price, record.volume})
        text.append("'").append(text::fromNumber(figure));
    return text + "~";
}

bool hasPrices(std::string_view feed)
{
    FeedReader reader(feed);
    for (FeedRecord record; reader.next(record);)
        if (record.price > 0)
            return true;
    return false;
}
