#include "platform/text/Dates.h"

#include <algorithm>
#include <array>

#include "platform/text/Text.h"

namespace text {

namespace {

using namespace std::chrono;

constexpr std::string_view monthNames[] = {"January", "February", "March",     "April",   "May",      "June",
                                           "July",    "August",   "September", "October", "November", "December"};
constexpr std::string_view dayNames[] = {"Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"};

enum class Field : std::uint8_t { literal, year, month, monthName, day, dayName, hour, minute, second, half };

struct Part {
    Field field = Field::literal;
    int length = 0; // letters in the pattern: "d" or "dd", "MMM" or "MMMM"
    std::string_view letters;
};

bool startsNoCase(std::string_view text, std::string_view start)
{
    return equalNoCase(text.substr(0, start.size()), start);
}

/// Cuts a pattern into its parts.
class PatternReader
{
public:
    explicit PatternReader(std::string_view pattern) : m_rest(pattern) {}

    bool next(Part& part)
    {
        if (m_rest.empty())
            return false;
        part = read();
        m_rest.remove_prefix(part.letters.size());
        if (part.field != Field::literal)
            m_afterHours = part.field == Field::hour;
        return true;
    }

private:
    Part read() const
    {
        if (startsNoCase(m_rest, "AMPM"))
            return {Field::half, 2, m_rest.substr(0, 4)};
        if (startsNoCase(m_rest, "MON"))
            return {Field::monthName, 3, m_rest.substr(0, 3)};
        switch (m_rest[0] | 0x20) {
        case 'y':
            return run(Field::year, 4);
        case 'd': {
            const Part part = run(Field::day, 4);
            return part.length < 3 ? part : Part{Field::dayName, part.length, part.letters};
        }
        case 'm': {
            const Part part = run(Field::month, 4);
            if (part.length > 2)
                return {Field::monthName, part.length, part.letters};
            return {m_afterHours || beforeSeconds(part.letters.size()) ? Field::minute : Field::month, part.length,
                    part.letters};
        }
        case 'h':
            return run(Field::hour, 2);
        case 'n':
            return run(Field::minute, 2);
        case 's':
            return run(Field::second, 2);
        default:
            return {Field::literal, 1, m_rest.substr(0, 1)};
        }
    }

    Part run(Field field, std::size_t longest) const
    {
        std::size_t length = 1;
        while (length < longest && length < m_rest.size() && (m_rest[length] | 0x20) == (m_rest[0] | 0x20))
            ++length;
        return {field, static_cast<int>(length), m_rest.substr(0, length)};
    }

    bool beforeSeconds(std::size_t at) const
    {
        if (at < m_rest.size() && m_rest[at] == ':')
            ++at;
        return at < m_rest.size() && (m_rest[at] | 0x20) == 's';
    }

    std::string_view m_rest;
    bool m_afterHours = false;
};

void appendNumber(std::string& text, int number, int digits)
{
    const std::string written = std::to_string(number);
    text.append(std::max(digits - static_cast<int>(written.size()), 0), '0').append(written);
}

/// Takes a number of at least `fewest` and at most `most` digits; -1 when there is none.
int takeDigits(std::string_view& text, std::size_t fewest, std::size_t most)
{
    int number = 0;
    std::size_t count = 0;
    for (; count < most && count < text.size() && text[count] >= '0' && text[count] <= '9'; ++count)
        number = number * 10 + (text[count] - '0');
    if (count < fewest)
        return -1;
    text.remove_prefix(count);
    return number;
}

/// Takes a name or its first three letters; returns its number from 1, or -1.
template <std::size_t count>
int takeName(std::string_view& text, const std::string_view (&names)[count], int letters)
{
    for (std::size_t i = 0; i < count; ++i) {
        const std::string_view name = letters == 3 ? names[i].substr(0, 3) : names[i];
        if (startsNoCase(text, name)) {
            text.remove_prefix(name.size());
            return static_cast<int>(i) + 1;
        }
    }
    return -1;
}

/// The year from 1930 to 2029 that two digits stand for; -1, for no digits, stays -1.
int fullYear(int twoDigits)
{
    return twoDigits < 0 ? twoDigits : twoDigits + (twoDigits < 30 ? 2000 : 1900);
}

/// The parts of a date as they were read; what a pattern leaves out keeps the value here.
struct Fields {
    int year = 1970, month = 1, day = 1, hour = 0, minute = 0, second = 0;
    int half = 0; // 1 is AM, 2 is PM

    std::optional<Moment> moment() const
    {
        const year_month_day date = std::chrono::year(year) / month / day;
        if (year < 1000 || !date.ok() || minute < 0 || minute > 59 || second < 0 || second > 59 || half < 0)
            return std::nullopt;
        if (half == 0 ? hour < 0 || hour > 23 : hour < 1 || hour > 12)
            return std::nullopt;
        const int hours = half == 0 ? hour : hour % 12 + (half == 2 ? 12 : 0);
        return text::moment(year, month, day, hours, minute, second);
    }
};

constexpr std::string_view halfNames[] = {"AM", "PM"};

/// "10:30", "10:30:15" or "10:30 AM" up to the end of the text.
bool readTime(std::string_view text, Fields& fields)
{
    fields.hour = takeDigits(text, 1, 2);
    if (!text.starts_with(':'))
        return false;
    text.remove_prefix(1);
    fields.minute = takeDigits(text, 2, 2);
    if (text.starts_with(':')) {
        text.remove_prefix(1);
        fields.second = takeDigits(text, 2, 2);
    }
    text = trim(text);
    if (!text.empty())
        fields.half = takeName(text, halfNames, 2);
    return text.empty();
}

year_month_day dateOf(Moment when)
{
    return year_month_day(floor<std::chrono::days>(when));
}

/// Counts come from files and replies. One outside the years 1 to 9999 becomes the nearest one inside.
template <class Unit>
Moment fromCount(std::int64_t count)
{
    constexpr Unit first = floor<Unit>(local_days(std::chrono::year(1) / 1 / 1).time_since_epoch());
    constexpr Unit end = floor<Unit>(local_days(std::chrono::year(10000) / 1 / 1).time_since_epoch());
    return Moment(Unit(std::clamp<std::int64_t>(count, first.count(), end.count() - 1)));
}

std::int64_t inDay(Moment when)
{
    return floor<std::chrono::seconds>(when - floor<std::chrono::days>(when)).count();
}

}

Moment moment(int year, int month, int day, int hour, int minute, int second)
{
    // Months and days beyond their range run on into the next, as in the day before the first of a month.
    const auto first = std::chrono::year(year) / January / 1 + std::chrono::months(month - 1);
    return local_days(first) + std::chrono::days(day - 1) + hours(hour) + std::chrono::minutes(minute) +
           std::chrono::seconds(second);
}

std::int64_t seconds(Moment when)
{
    return floor<std::chrono::seconds>(when).time_since_epoch().count();
}

std::int64_t minutes(Moment when)
{
    return floor<std::chrono::minutes>(when).time_since_epoch().count();
}

std::int64_t days(Moment when)
{
    return floor<std::chrono::days>(when).time_since_epoch().count();
}

std::int64_t weeks(Moment when)
{
    return floor<std::chrono::weeks>(when).time_since_epoch().count();
}

std::int64_t months(Moment when)
{
    return (year(when) - 1970) * 12 + month(when) - 1;
}

Moment fromSeconds(std::int64_t seconds)
{
    return fromCount<std::chrono::seconds>(seconds);
}

Moment fromMinutes(std::int64_t minutes)
{
    return fromCount<std::chrono::minutes>(minutes);
}

Moment fromDays(std::int64_t days)
{
    return fromCount<std::chrono::days>(days);
}

int year(Moment when)
{
    return static_cast<int>(dateOf(when).year());
}

int month(Moment when)
{
    return static_cast<int>(static_cast<unsigned>(dateOf(when).month()));
}

int day(Moment when)
{
    return static_cast<int>(static_cast<unsigned>(dateOf(when).day()));
}

int hour(Moment when)
{
    return static_cast<int>(inDay(when) / 3600);
}

int minute(Moment when)
{
    return static_cast<int>(inDay(when) / 60 % 60);
}

int second(Moment when)
{
    return static_cast<int>(inDay(when) % 60);
}

int weekday(Moment when)
{
    return static_cast<int>(std::chrono::weekday(floor<std::chrono::days>(when)).c_encoding()) + 1;
}

bool isWeekend(std::int64_t day)
{
    const int number = weekday(fromDays(day));
    return number == 1 || number == 7;
}

std::string format(Moment when, std::string_view pattern)
{
    const year_month_day date = dateOf(when);
    const int month = static_cast<int>(static_cast<unsigned>(date.month()));
    const bool halves = containsNoCase(pattern, "AMPM");
    std::string text;
    Part part;
    for (PatternReader parts(pattern); parts.next(part);) {
        switch (part.field) {
        case Field::literal:
            text += part.letters;
            break;
        case Field::year: {
            const int year = static_cast<int>(date.year());
            appendNumber(text, part.length > 2 ? year : year % 100, part.length > 2 ? 4 : 2);
            break;
        }
        case Field::month:
            appendNumber(text, month, part.length);
            break;
        case Field::monthName:
            text += monthNames[month - 1].substr(0, part.length == 3 ? 3 : std::string_view::npos);
            break;
        case Field::day:
            appendNumber(text, static_cast<int>(static_cast<unsigned>(date.day())), part.length);
            break;
        case Field::dayName:
            text += dayNames[weekday(when) - 1].substr(0, part.length == 3 ? 3 : std::string_view::npos);
            break;
        case Field::hour:
            appendNumber(text, halves ? (hour(when) + 11) % 12 + 1 : hour(when), part.length);
            break;
        case Field::minute:
            appendNumber(text, minute(when), part.length);
            break;
        case Field::second:
            appendNumber(text, second(when), part.length);
            break;
        case Field::half:
            text += halfNames[hour(when) / 12];
            break;
        }
    }
    return text;
}

std::optional<Moment> date(std::string_view text, std::string_view pattern)
{
    Fields fields;
    Part part;
    for (PatternReader parts(pattern); parts.next(part);) {
        const std::size_t digits = part.length;
        switch (part.field) {
        case Field::literal:
            if (!text.starts_with(part.letters))
                return std::nullopt;
            text.remove_prefix(1);
            break;
        case Field::year:
            fields.year = digits > 2 ? takeDigits(text, 4, 4) : fullYear(takeDigits(text, 2, 2));
            break;
        case Field::month:
            fields.month = takeDigits(text, digits, 2);
            break;
        case Field::monthName:
            fields.month = takeName(text, monthNames, part.length);
            break;
        case Field::day:
            fields.day = takeDigits(text, digits, 2);
            break;
        case Field::dayName:
            if (takeName(text, dayNames, part.length) < 0)
                return std::nullopt;
            break;
        case Field::hour:
            fields.hour = takeDigits(text, digits, 2);
            break;
        case Field::minute:
            fields.minute = takeDigits(text, digits, 2);
            break;
        case Field::second:
            fields.second = takeDigits(text, digits, 2);
            break;
        case Field::half:
            fields.half = takeName(text, halfNames, 2);
            break;
        }
    }
    return text.empty() ? fields.moment() : std::nullopt;
}

std::optional<Moment> date(std::string_view text)
{
    text = trim(text);
    Fields fields;
    const auto takeMonth = [&] {
        const int named = takeName(text, monthNames, 4);
        if (named > 0)
            return named;
        const int shortened = takeName(text, monthNames, 3);
        return shortened > 0 ? shortened : takeDigits(text, 1, 2);
    };
    char separator = 0;
    const auto takeSeparator = [&] {
        if (text.empty() || (separator ? text[0] != separator : text.find_first_of("-./ ") != 0))
            return false;
        separator = text[0];
        text.remove_prefix(1);
        return true;
    };

    const std::size_t before = text.size();
    const int first = takeDigits(text, 1, 4);
    const std::size_t digits = before - text.size();
    if (first < 0 || !takeSeparator())
        return std::nullopt;
    fields.month = takeMonth();
    if (!takeSeparator())
        return std::nullopt;
    if (digits == 4) {
        fields.year = first;
        fields.day = takeDigits(text, 1, 2);
    } else {
        fields.day = first;
        const std::size_t left = text.size();
        fields.year = takeDigits(text, 2, 4);
        if (left - text.size() == 2)
            fields.year = fullYear(fields.year);
    }
    if (!text.empty()) {
        if (text[0] != ' ' && text[0] != 'T')
            return std::nullopt;
        if (!readTime(trim(text.substr(1)), fields))
            return std::nullopt;
    }
    return fields.moment();
}

}
