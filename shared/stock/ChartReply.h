#pragma once
// The chart service's answer, from which quotes and bars are read alike.

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

class ChartReply
{
public:
    /// `reply` must outlive it.
    explicit ChartReply(std::string_view reply) : m_reply(reply) {}

    /// What the reply says of the stock itself, not of a bar, under `key`. Empty, or 0, when it doesn't say it.
    std::string_view value(std::string_view key) const;
    double number(std::string_view key) const;
    /// The market's minute of the newest price; 0 when the reply doesn't say.
    std::int64_t minute() const;

    bool hasNoBars() const;
    /// One figure of all bars, oldest first; an empty value (null) is 0. Nothing when the reply has no such column.
    std::optional<std::vector<double>> column(std::string_view name) const;

    static constexpr std::int64_t indiaSeconds = 19800; // by which India's clock is ahead of the service's

private:
    std::string_view m_reply;
};
