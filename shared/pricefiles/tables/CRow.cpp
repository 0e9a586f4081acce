#include "shared/pricefiles/tables/CRow.h"

#include <cmath>

#include "platform/text/Numbers.h"

namespace {

/// How the cache file holds a value.
enum class Form { general, decimals2, decimals4, notCached };

template <Form form, class T>
void append(std::string& line, const T& value)
{
    if constexpr (form == Form::notCached)
        return;
    if constexpr (std::is_same_v<T, std::string>) {
        line += value;
    } else if constexpr (form == Form::general) {
        line += text::fromNumber(value);
    } else {
        char digits[340];
        constexpr auto pattern = form == Form::decimals2 ? text::Pattern::decimals2 : text::Pattern::decimals4;
        line.append(digits, text::format(value, pattern, digits));
    }
    line += ',';
}

/// A value with its comma, just as `append` writes it. A cache has some 20,000 of them, and the general reader takes
/// twice the time.
template <int decimals>
bool takeAsWritten(std::string_view& line, double& value)
{
    const char* at = line.data();
    const char* const end = at + std::min<std::size_t>(line.size(), 16); // so few digits are exact in a double
    const bool negative = at != end && *at == '-';
    at += negative;
    const auto isDigit = [](char letter) { return letter >= '0' && letter <= '9'; };
    std::int64_t digits = 0;
    for (; at != end && isDigit(*at); ++at)
        digits = digits * 10 + (*at - '0');
    if (end - at < decimals + 2 || *at != '.' || at[decimals + 1] != ',')
        return false;
    for (int place = 1; place <= decimals; ++place) {
        if (!isDigit(at[place]))
            return false;
        digits = digits * 10 + (at[place] - '0');
    }
    value = static_cast<double>(negative ? -digits : digits) / (decimals == 2 ? 100 : 10000);
    line.remove_prefix(static_cast<std::size_t>(at + decimals + 2 - line.data()));
    return true;
}

/// Takes the value and the comma behind it from the line.
template <Form form, class T>
bool take(std::string_view& line, T& value)
{
    if constexpr (form == Form::notCached)
        return true;
    if constexpr (form == Form::decimals2 || form == Form::decimals4) {
        constexpr int decimals = form == Form::decimals2 ? 2 : 4;
        if (takeAsWritten<decimals>(line, value))
            return true;
    }
    if constexpr (std::is_same_v<T, std::string>) {
        const std::size_t end = std::min(line.find(','), line.size());
        value = line.substr(0, end);
        line.remove_prefix(end);
    } else {
        const std::size_t before = line.size();
        const double number = text::takeNumber(line);
        if (line.size() == before || (std::is_integral_v<T> && std::abs(number) >= 0x7fffffff))
            return false;
        value = static_cast<T>(number);
    }
    if (line.empty())
        return true;
    const bool ended = line.front() == ',';
    line.remove_prefix(1);
    return ended;
}

template <auto value, CRow::Part part>
constexpr expression::Member column(std::string_view name)
{
    if constexpr (part == CRow::bar)
        return expression::field<value>(name);
    else
        return expression::function<&CRow::checked<value, part>>(name);
}

}

void CRow::setBar(const dRow& bar)
{
    idate = bar.idate;
    iopen = bar.iopen;
    ihigh = bar.ihigh;
    ilow = bar.ilow;
    iclose = bar.iclose;
    ivolume = bar.ivolume;
}

double CRow::Perc(double value, double level)
{
    if (!(value > 0 && level > 0))
        return 0;
    return text::leadingNumber(text::fromNumber((value / level - 1) * 100)); // 15 digits: 10, not 9.999999999999998
}

std::string CRow::RowLine() const
{
    std::string line;
    appendLine(line);
    return line;
}

void CRow::appendLine(std::string& line) const
{
#define COLUMN(name, type, form, part) append<Form::form>(line, name);
#include "shared/pricefiles/tables/columns.def"
#undef COLUMN
    line.pop_back();
}

bool CRow::readLine(std::string_view line)
{
#define COLUMN(name, type, form, part) take<Form::form>(line, name)&&
    return
#include "shared/pricefiles/tables/columns.def"
        true;
#undef COLUMN
}

const expression::Class& CRow::formulaClass()
{
    using expression::function;
    static constexpr expression::Member members[] = {
#define COLUMN(name, type, form, part) column<&CRow::name, CRow::part>(#name),
#include "shared/pricefiles/tables/columns.def"
#undef COLUMN
        column<&CRow::i520EMAPerc, CRow::call>("i520EMA"), // as scans call it
        function<&CRow::iOPPerc>("iOPPerc"),
        function<&CRow::iLPPerc>("iLPPerc"),
        function<&CRow::iHPPerc>("iHPPerc"),
        function<&CRow::iOLPerc>("iOLPerc"),
        function<&CRow::iOHPerc>("iOHPerc"),
        function<&CRow::iHLPerc>("iHLPerc"),
    };
    static constexpr expression::Class row = {"CRow", members};
    return row;
}
