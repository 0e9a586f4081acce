#include "portfolio/quotes/Quotes.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <algorithm>

#include "platform/files/Files.h"
#include "platform/text/Magnitude.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"

namespace portfolio {

namespace {

struct Index {
    std::string_view name, symbol;
};
constexpr Index indices[] = {{"^NIFTY", "^NSEI"}, {"^BANKNIFTY", "^NSEBANK"}};

/// The day of the last trade by the exchange's clock; the record has the time in UTC.
std::int64_t dayOfTrade(const QJsonObject& record)
{
    constexpr double secondsOfDay = 86'400, furthestDay = 1'000'000;
    const double seconds = record[QLatin1String("regularMarketTime")].toDouble() +
                           record[QLatin1String("gmtOffSetMilliseconds")].toDouble() / 1000;
    const double day = seconds / secondsOfDay;
    return day > 0 && day < furthestDay ? static_cast<std::int64_t>(day) : 0;
}

}

std::string symbolOf(std::string_view name)
{
    const auto index = std::ranges::find(indices, text::upper(name), &Index::name);
    return index == std::end(indices) ? std::string(name) + ".NS" : std::string(index->symbol);
}

std::string nameOf(std::string symbol)
{
    if (symbol.ends_with(".NS") || symbol.ends_with(".BO"))
        symbol.resize(symbol.size() - 3);
    const auto index = std::ranges::find(indices, symbol, &Index::symbol);
    return index == std::end(indices) ? symbol : std::string(index->name);
}

Quotes readQuotes(std::string_view reply)
{
    const QJsonDocument document = QJsonDocument::fromJson(QByteArray::fromRawData(reply.data(), std::ssize(reply)));
    const QJsonValue response = document[QLatin1String("quoteResponse")];
    if (!response[QLatin1String("error")].isNull())
        return {};

    Quotes quotes;
    for (const QJsonValue entry : response[QLatin1String("result")].toArray()) {
        const QJsonObject record = entry.toObject();
        const auto figure = [&](const char* field, double times = 1) {
            return text::round2(text::withinBounds(record[QLatin1String(field)].toDouble()) * times);
        };
        // The changes against the averages are fractions, though their names say per cent.
        const auto average = [&](const char* field) {
            return record[QLatin1String(field)].isDouble() ? std::optional(figure(field, 100)) : std::nullopt;
        };
        const Quote quote{.price = figure("regularMarketPrice"),
                          .changePerc = figure("regularMarketChangePercent"),
                          .day = dayOfTrade(record),
                          .change = figure("regularMarketChange"),
                          .i50Perc = average("fiftyDayAverageChangePercent"),
                          .i200Perc = average("twoHundredDayAverageChangePercent"),
                          .i52Perc = average("fiftyTwoWeekHighChangePercent")};
        if (quote.price > 0)
            quotes.emplace(nameOf(record[QLatin1String("symbol")].toString().toStdString()), quote);
    }
    return quotes;
}

Quotes readFundValues(std::string_view list)
{
    Quotes values;
    int column = 4; // of the value, unless a line of headings says otherwise
    for (std::string_view line : files::linesIn(list, files::EmptyLines::skip)) {
        const std::string_view code = text::trim(text::piece(line, ';', 0));
        if (text::isNumeric(code)) {
            const double value = text::number(text::piece(line, ';', column)).value_or(0);
            const std::optional<Moment> date = text::date(line.substr(line.rfind(';') + 1));
            if (value > 0)
                values.emplace(code, Quote{.price = value, .day = dayOf(date)});
            continue;
        }
        const std::vector<std::string_view> headings = text::split(line, ";");
        const auto heading = std::ranges::find_if(
            headings, [](std::string_view field) { return text::equalNoCase(text::trim(field), "Net Asset Value"); });
        if (heading != headings.end())
            column = static_cast<int>(heading - headings.begin());
    }
    return values;
}

}
