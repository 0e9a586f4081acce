#include "main/tradebook/TradeBookLine.h"

#include <algorithm>

#include "platform/text/Numbers.h"
#include "platform/text/Text.h"

using enum TradeBookLine::Field;

namespace {

constexpr TradeBookLine::Field prices[] = {TradePrice, Price, TargetPrice, StopPrice};
constexpr std::size_t mostFields = fieldCount + 1; // Older files end with a key for sorting.

}

std::optional<TradeBookLine> TradeBookLine::read(std::string_view plain)
{
    const std::vector<std::string_view> pieces = text::split(plain, "|");
    if (pieces.empty() || pieces.front().empty() || pieces.size() > mostFields)
        return std::nullopt;
    TradeBookLine line;
    std::copy_n(pieces.begin(), std::min<std::size_t>(pieces.size(), Date + 1), line.fields.begin());
    line.padPrices();
    return line;
}

std::string TradeBookLine::plain(Field last) const
{
    std::vector<std::string> pieces(fields.begin(), fields.begin() + last + 1);
    for (std::string& piece : pieces)
        piece = text::onOneLine(text::replace(piece, "|", "/"));
    return text::join(pieces, "|");
}

std::string TradeBookLine::shown(Field field) const
{
    const std::optional<double> figure = text::number(fields[field]);
    if (figure && std::ranges::count(prices, field))
        return text::format(*figure, text::Pattern::decimals2);
    return figure && (field == GainPerc || field == TodayPerc) ? fields[field] + "%" : fields[field];
}

void TradeBookLine::padPrices()
{
    for (const Field field : prices) {
        if (text::number(shown(field)) == text::number(fields[field]))
            fields[field] = shown(field);
    }
}

TradeBookLine TradeBookLine::closing() const
{
    TradeBookLine line = *this;
    line[Gain] = text::fixed(text::strictNumber(line[Price]) - text::strictNumber(line[TradePrice]), 2);
    line[GainPerc] = "1";
    line[TargetPrice] = line[StopPrice] = line[Price];
    line[Messages] = "CLOSE TRADE";
    return line;
}
