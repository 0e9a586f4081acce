#include "main/hooks/CommandFields.h"

#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"

CommandFields::CommandFields(std::string_view command)
{
    for (std::string_view field : text::split(command, "|"))
        m_fields.emplace_back(field);
    if (m_fields.empty())
        m_fields.emplace_back();
}

std::string CommandFields::text(std::size_t index) const
{
    if (index >= m_fields.size())
        throw Error(errors::outOfRange, "The command " + word() + " needs more fields");
    return std::string(text::trim(m_fields[index]));
}

double CommandFields::value(std::size_t index) const
{
    return text::leadingNumber(text(index));
}

double CommandFields::number(std::size_t index) const
{
    if (auto number = text::number(text(index)))
        return *number;
    throw Error(errors::typeMismatch,
                "Type mismatch: \"" + text(index) + "\" in the command " + word() + " is no number");
}

std::int64_t CommandFields::day(std::size_t index) const
{
    // A larger number is a date in another unit: an alert that never ends would be the result.
    constexpr std::int64_t lastDay = 32767;
    std::int64_t day = text::whole(value(index));
    if (day < -lastDay - 1 || day > lastDay)
        throw Error(errors::overflow, "Overflow: " + text(index) + " is no day");
    return day;
}
