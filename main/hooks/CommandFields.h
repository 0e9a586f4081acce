#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// A command of another program: its word is field 0. Asking for a field that it lacks is an error.
class CommandFields
{
public:
    explicit CommandFields(std::string_view command);

    const std::string& word() const { return m_fields.front(); }
    std::string text(std::size_t index) const; // trimmed
    /// The number that the field begins with, else 0.
    double value(std::size_t index) const;
    /// An error unless the whole field is a number.
    double number(std::size_t index) const;
    /// A day number.
    std::int64_t day(std::size_t index) const;

private:
    std::vector<std::string> m_fields;
};
