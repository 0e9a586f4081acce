// Formula words that don't look back: lists of values, choices, texts and digits.

#include <algorithm>

#include "platform/text/Error.h"
#include "platform/text/Text.h"
#include "shared/stock/Primes.h"
#include "shared/stock/history/ScriptHistory.h"
#include "shared/stock/history/asWritten.h"

namespace {

/// A value as its text reads: 0 where that begins with no number.
double number(const expression::Value& value)
{
    if (value.isNumber())
        return asWritten(value.toNumber());
    if (const std::string* text = value.text())
        return text::leadingNumber(*text);
    return text::leadingNumber(value.toText());
}

/// Whether each value stands in this order to the next one.
template <class Order>
bool ordered(expression::Arguments values, Order order)
{
    return std::adjacent_find(values.begin(), values.end(), [order](const auto& value, const auto& next) {
               return !order(number(value), number(next));
           }) == values.end();
}

}

double ScriptHistory::Max(const expression::Value& arr) const
{
    double best = 0;
    for (const expression::Value& item : arr.toArray())
        best = std::max(best, number(item));
    return best;
}

double ScriptHistory::Min(const expression::Value& arr) const
{
    const expression::Array& items = arr.toArray();
    if (items.empty())
        throw Error(errors::outOfRange, "An empty list has no smallest value");
    double best = items[0].toNumber();
    for (const expression::Value& item : items)
        best = std::min(best, number(item));
    return best;
}

double ScriptHistory::Avg(const expression::Value& arr) const
{
    std::vector<double> values;
    for (const expression::Value& item : arr.toArray())
        values.push_back(number(item));
    return averageAboveZero(values);
}

double ScriptHistory::sum(const expression::Value& arr) const
{
    double sum = 0;
    for (const expression::Value& item : arr.toArray())
        sum += number(item);
    return sum;
}

double ScriptHistory::IIF2(bool Expression, double TrueValue, double FalseValue) const
{
    return asWritten(Expression ? TrueValue : FalseValue);
}

std::string ScriptHistory::IF2(bool Expression1, std::string_view TrueValue1, bool Expression2,
                               std::string_view TrueValue2) const
{
    return std::string(Expression1 ? TrueValue1 : Expression2 ? TrueValue2 : "");
}

bool ScriptHistory::inStr3(std::string_view inText, const expression::Value& arr) const
{
    const auto price = text::number(inText);
    const std::string wanted = price ? text::format(*price, text::Pattern::decimals2) : std::string(inText);
    const expression::Array& items = arr.toArray();
    return std::any_of(items.begin(), items.end(),
                       [&](const expression::Value& item) { return text::containsNoCase(item.toText(), wanted); });
}

std::string ScriptHistory::Join(const expression::Value& arr) const
{
    std::string joined;
    for (const expression::Value& item : arr.toArray())
        joined += item.toText();
    return joined;
}

std::string ScriptHistory::OHLP(double a, double b) const
{
    const auto [lower, upper] = std::minmax(a, b);
    std::string letters;
    for (const auto& [letter, price] : {std::pair('O', dOpen), {'H', dHigh}, {'L', dLow}, {'P', Price}}) {
        if (lower <= price && price <= upper)
            letters += letter;
    }
    return letters;
}

bool ScriptHistory::Higher(expression::Arguments values) const
{
    return ordered(values, std::greater());
}

bool ScriptHistory::Lower(expression::Arguments values) const
{
    return ordered(values, std::less());
}

bool ScriptHistory::iNameIn(std::string_view StrNames) const
{
    std::string name;
    for (;;) {
        const std::size_t comma = StrNames.find(',');
        name = StrNames.substr(0, comma);
        std::erase(name, ' ');
        if (text::equalNoCase(name, iName))
            return true;
        if (comma == StrNames.npos)
            return false;
        StrNames.remove_prefix(comma + 1);
    }
}

int ScriptHistory::NumSum(std::string_view str2) const
{
    int sum = SumDig(str2);
    while (sum > 9)
        sum = SumDig(std::to_string(sum));
    return sum;
}

int ScriptHistory::SumDig(std::string_view str2) const
{
    int sum = 0;
    for (const char c : str2) {
        if (c >= '0' && c <= '9')
            sum += c - '0';
    }
    return sum;
}

bool ScriptHistory::Prime(double Value) const
{
    return m_primes->contains(Value);
}
