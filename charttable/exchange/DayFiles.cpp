#include "charttable/exchange/DayFiles.h"

#include <algorithm>

#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"

namespace charttable {

std::string DayFile::name(std::int64_t day) const
{
    return std::string(prefix) + text::upper(text::format(text::fromDays(day), datePattern)) + std::string(suffix);
}

std::vector<std::string_view> DayFile::rows(std::string_view text, std::string_view name) const
{
    std::vector<std::string_view> lines = files::linesIn(text, files::EmptyLines::stop);
    if (lines.empty() || !text::equalNoCase(lines.front().substr(0, heading.size()), heading))
        throw Error(errors::typeMismatch, std::string(name) + " is not the exchange's file");
    const std::string_view last = lines.back();
    const bool ended = text.find('\n', static_cast<std::size_t>(last.data() - text.data())) != text.npos;
    if (lines.size() < 2 || (endsWithLineEnd && !ended) ||
        std::ranges::count(last, ',') < std::ranges::count(lines.front(), ','))
        throw Error(errors::typeMismatch, std::string(name) + " is not complete");
    lines.erase(lines.begin());
    return lines;
}

Fields::Fields(std::string_view line, std::string_view separator) : m_line(line), m_fields(text::split(line, separator))
{
}

void Fields::fail(int number, std::string_view what) const
{
    constexpr std::size_t shown = 60;
    throw Error(number, std::string(what) + " in the line " + text::decode(m_line.substr(0, shown)));
}

std::string_view Fields::operator[](std::size_t index) const
{
    if (index >= m_fields.size())
        fail(errors::outOfRange, "Too few fields");
    return m_fields[index];
}

double Fields::number(std::size_t index) const
{
    const std::optional<double> number = text::number((*this)[index]);
    if (!number)
        fail(errors::typeMismatch, "Field " + std::to_string(index + 1) + " is no number");
    return *number;
}

double Fields::rounded(std::size_t index) const
{
    return text::round2(number(index));
}

Moment Fields::date(std::size_t index) const
{
    const std::optional<Moment> date = text::date((*this)[index]);
    if (!date)
        fail(errors::typeMismatch, "Field " + std::to_string(index + 1) + " is no date");
    return *date;
}

Moment strictDate(std::string_view text)
{
    const std::optional<Moment> date = text::date(text);
    if (!date)
        throw Error(errors::typeMismatch, "\"" + std::string(text) + "\" is not a date");
    return *date;
}

}
