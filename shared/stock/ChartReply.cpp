#include "shared/stock/ChartReply.h"

#include <string>

#include "platform/text/Numbers.h"
#include "platform/text/Text.h"

std::string_view ChartReply::value(std::string_view key) const
{
    const std::string named = "\"" + std::string(key) + "\":";
    const std::size_t place = m_reply.find(named);
    if (place == std::string_view::npos)
        return {};
    const std::string_view rest = m_reply.substr(place + named.size());
    return rest.starts_with('"') ? rest.substr(1, rest.find('"', 1) - 1) : rest.substr(0, rest.find_first_of(",}"));
}

double ChartReply::number(std::string_view key) const
{
    return text::leadingNumber(value(key));
}

std::int64_t ChartReply::minute() const
{
    const double seconds = number("regularMarketTime");
    return seconds > 0 ? (text::whole(seconds) + indiaSeconds) / 60 : 0;
}

bool ChartReply::hasNoBars() const
{
    return text::contains(m_reply, R"("quote":[{}])");
}

std::optional<std::vector<double>> ChartReply::column(std::string_view name) const
{
    const std::string key = "\"" + std::string(name) + "\":[";
    const std::size_t begin = m_reply.find(key);
    const std::size_t end = begin == std::string_view::npos ? begin : m_reply.find(']', begin);
    if (end == std::string_view::npos)
        return std::nullopt;
    std::vector<double> result;
    for (std::string_view number : text::split(m_reply.substr(begin + key.size(), end - begin - key.size()), ","))
        result.push_back(text::leadingNumber(number));
    return result;
}
