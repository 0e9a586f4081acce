#pragma once
// An installation with stocks of a test's own.

#include <cmath>
#include <gtest/gtest.h>
#include <initializer_list>
#include <string>
#include <string_view>

#include "shared/stock/Scripts.h"
#include "testing/Installation.h"

/// 11 June 2025, 09:15: the files of that day are in use.
struct Exchange : Installation {
    Exchange()
    {
        suite.config.Files123Date = 20250;
        setTime(9, 15);
    }

    void setTime(int hour, int minute)
    {
        clock.set(text::moment(2025, 6, 11, hour, minute));
        suite.config.ServerTime = text::minutes(clock.now());
    }
    Script& add(std::string_view name) { return scripts.Add(name, name); }

    Suite suite{root(), clock};
    Scripts scripts{suite};
};

struct Case {
    std::string_view formula;
    std::string_view expected; // the value as text, or "Error"
};

inline void check(const Script& record, std::initializer_list<Case> cases)
{
    for (const Case& row : cases) {
        std::string value = "Error";
        try {
            value = record.Eval(row.formula);
        } catch (const Error&) {
        }
        EXPECT_EQ(value, row.expected) << row.formula;
    }
}

inline void expectFiniteFigures(const Scripts& scripts)
{
    for (const Script& record : scripts) {
        for (const expression::Member& field : Script::formulaClass().members) {
            const bool figure = !field.isFunction && field.number;
            EXPECT_TRUE(!figure || std::isfinite(field.number(&record))) << record.iName << " " << field.name;
        }
    }
}
