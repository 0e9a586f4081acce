#include "portfolio/boxes/Filters.h"

#include <cctype>

#include "platform/text/Error.h"
#include "platform/text/Text.h"
#include "portfolio/store/Names.h"
#include "shared/settings/Configuration.h"

namespace portfolio {

namespace {

bool isWordCharacter(char c)
{
    return std::isalnum(static_cast<unsigned char>(c)) || c == '_' || c == '$';
}

/// The quoted text, word or single character that `rest` begins with; empty when a quote doesn't end.
std::string_view firstToken(std::string_view rest)
{
    if (text::contains("'\"`[", rest.substr(0, 1))) {
        const std::size_t end = rest.find(rest[0] == '[' ? ']' : rest[0], 1);
        return end == rest.npos ? "" : rest.substr(0, end + 1);
    }
    std::size_t length = 0;
    while (length < rest.size() && isWordCharacter(rest[length]))
        ++length;
    return rest.substr(0, std::max<std::size_t>(length, 1));
}

}

Condition inPeriod(Period period, const ConfigurationFields& market, std::int64_t today, std::int64_t filterDays)
{
    const std::int64_t day = market.Files123Date > 0 ? market.Files123Date : today;
    const std::int64_t week = Configuration::GetWeeks(text::fromDays(day));
    const std::int64_t month = Configuration::GetMonths(text::fromDays(day));
    const int year = text::year(text::fromDays(today));
    const auto since = [](std::int64_t first) { return Condition{"tradedate >= ?", {first}}; };

    switch (period) {
    case Period::lastDays:
        return since(day + 1 - filterDays);
    case Period::today:
        return {"tradedate = ?", {day}};
    case Period::yesterday:
        return {"tradedate = ?", {day != market.DOxa123Date1 ? market.DOxa123Date1 : market.DOxa123Date2}};
    case Period::thisWeek:
        return {"iweek = ?", {week}};
    case Period::lastWeek:
        if (day <= market.WOxa123Date1)
            return {"iweek = ?", {Configuration::GetWeeks(Configuration::GetDate(market.WOxa123Date2))}};
        return {"iweek = ?", {week - 1}};
    case Period::thisMonth:
        return {"imonth = ?", {month}};
    case Period::lastMonth:
        return {"imonth = ?", {month - 1}};
    case Period::last3Months:
        return since(today - 90);
    case Period::last6Months:
        return since(today - 180);
    case Period::thisYear:
        return since(text::days(text::moment(year, 1, 1)));
    case Period::lastYear:
        return {"iyear = ?", {year - 1}};
    }
    return {};
}

std::string typedCondition(std::string_view typed, std::int64_t today)
{
    const Error refusal(errors::syntax, "The filter must be one condition, such as LTP > 100.");
    std::string sql;
    int depth = 0;
    while (!typed.empty()) {
        const std::string_view token = firstToken(typed);
        depth += (token == "(") - (token == ")");
        if (token.empty() || depth < 0 || token == ";" || typed.starts_with("--") || typed.starts_with("/*"))
            throw refusal;
        if (token == "/")
            sql += "* 1.0 /"; // The database takes 3 / 2 for 1.
        else if (text::equalNoCase(token, "$date"))
            sql += std::to_string(today);
        else if (text::equalNoCase(token, "len"))
            sql += "length";
        else
            sql += token;
        typed.remove_prefix(token.size());
    }
    if (depth != 0)
        throw refusal;
    return sql;
}

Condition Filters::condition(std::int64_t today) const
{
    Condition where = period;
    if (account)
        where.also("account = ?", {*account});
    if (only != Only::all)
        where.also(only == Only::stocks ? "length(t.iname) < ?" : "length(t.iname) > ?", {boxFundLength});
    if (!price.empty())
        where.also(typedCondition(price, today));
    return where;
}

}
