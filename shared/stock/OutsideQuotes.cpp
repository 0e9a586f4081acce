#include "shared/stock/OutsideQuotes.h"

#include "platform/files/IniFile.h"
#include "platform/text/Error.h"
#include "platform/text/Lakh.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/stock/ChartReply.h"

namespace quotes {

namespace {

constexpr int secondsShared = 6;

/// The price with two decimals, or with all it has if those are more.
std::string priceText(double price)
{
    return price == text::round2(price) ? text::fixed(price, 2) : text::fromNumber(price);
}

}

Day readDay(std::string_view reply)
{
    const ChartReply chart(reply);
    const auto first = [&chart](std::string_view name) {
        const std::optional<std::vector<double>> column = chart.column(name);
        return column && !column->empty() ? column->front() : 0;
    };
    return {std::string(chart.value("symbol")),
            text::round2(first("open")),
            text::round2(first("high")),
            text::round2(first("low")),
            text::round2(chart.number("regularMarketPrice")),
            text::round2(chart.number("chartPreviousClose")),
            first("volume")};
}

std::optional<Day> readShared(const std::string& joinFile, std::string_view name, Moment now, Moment known)
{
    try {
        const double written = text::leadingNumber(files::readIni(joinFile, name, "time", ""));
        const double age = static_cast<double>(text::seconds(now)) - written;
        // A clock that was put back must not freeze the price.
        if (age < 0 || age > secondsShared || written <= static_cast<double>(text::seconds(known)))
            return {};
        const std::string data = files::readIni(joinFile, name, "data", "");
        const std::vector<std::string_view> parts = text::split(data, "'");
        auto part = [&parts](std::size_t index) { return text::leadingNumber(parts[index]); };
        if (parts.size() < 5 || part(3) <= 0)
            return {};
        return Day{.open = part(0), .high = part(1), .low = part(2), .price = part(3), .shares = part(4) * text::lakh};
    } catch (const Error&) {
        return {};
    }
}

void writeShared(const std::string& joinFile, std::string_view name, Moment now, const Day& quote)
{
    const std::string data = text::join({priceText(quote.open), priceText(quote.high), priceText(quote.low),
                                         text::fromNumber(quote.price), text::fromNumber(quote.shares / text::lakh)},
                                        "'");
    try {
        files::writeIni(joinFile, name, {{"data", data}, {"time", text::fromNumber(text::seconds(now))}});
    } catch (const Error&) {
    }
}

}
