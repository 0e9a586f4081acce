#pragma once
// A stock record on which the tests evaluate formulas as users write them.

#include <gtest/gtest.h>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/expression/Expression.h"
#include "shared/stock/Primes.h"
#include "shared/stock/history/ScriptHistory.h"
#include "shared/stock/history/members.h"

inline const expression::Class& recordClass()
{
    static const std::vector<expression::Member> members = [] {
        std::vector<expression::Member> all = {
#define FIELD(name, type, start) expression::field<&ScriptFields::name>(#name),
#include "shared/stock/fields.def"
#undef FIELD
        };
        for (const auto family : historyMembers())
            all.insert(all.end(), family.begin(), family.end());
        return all;
    }();
    static const expression::Class record = {"Script", members};
    return record;
}

inline const Primes& primes()
{
    static const Primes primes = [] {
        Primes list;
        for (const char* line : {"2", "3", "5", "7", "11", "13", "17"})
            list.add(line);
        return list;
    }();
    return primes;
}

struct Record : ScriptHistory {
    Record() : ScriptHistory(primes()) {}
};

inline expression::Value evaluate(const ScriptHistory& record, std::string_view formula)
{
    const expression::Named scope[] = {{"S", &recordClass()}};
    return expression::Expression(formula, scope).value(record);
}

constexpr std::optional<double> anError;
constexpr double yes = -1; // True as a number
constexpr double no = 0;

struct Case {
    std::string_view formula;
    std::optional<double> expected;
};

inline void check(const ScriptHistory& record, const std::vector<Case>& cases)
{
    for (const Case& row : cases) {
        SCOPED_TRACE(row.formula);
        try {
            const double value = evaluate(record, row.formula).toNumber();
            ASSERT_TRUE(row.expected) << "no error, but " << value;
            EXPECT_DOUBLE_EQ(value, *row.expected);
        } catch (const Error& error) {
            EXPECT_FALSE(row.expected) << error.what();
        }
    }
}

/// "value'value'…", so many times.
inline std::string repeated(std::string_view value, int count)
{
    std::string list;
    for (int i = 0; i < count; ++i)
        list.append(i ? "'" : "").append(value);
    return list;
}
