#pragma once
// The suite's one exception type: a number that callers may test, and a description that users may read.

#include <stdexcept>
#include <string>

/// Numbers that more than one place raises or tests. Others stay with the code that raises them.
namespace errors {
inline constexpr int invalidArgument = 5;
inline constexpr int overflow = 6;
inline constexpr int outOfRange = 9;
inline constexpr int divisionByZero = 11;
inline constexpr int typeMismatch = 13;
inline constexpr int fileNotFound = 53;
inline constexpr int duplicateKey = 457;
inline constexpr int undefinedName = 500;
inline constexpr int syntax = 1002;
inline constexpr int network = 10001;
inline constexpr int server = 10002;
}

class Error : public std::runtime_error
{
public:
    Error(int number, const std::string& description) : std::runtime_error(description), m_number(number) {}
    int number() const { return m_number; }
    std::string description() const { return what(); }

private:
    int m_number;
};
