#include "platform/text/Numbers.h"

#include <cmath>
#include <limits>

#include <gtest/gtest.h>

#include "platform/text/Error.h"

namespace {

constexpr double notANumber = std::numeric_limits<double>::quiet_NaN();

TEST(Numbers, RoundsHalvesOfTheDecimalTextAwayFromZero)
{
    struct Case {
        double value;
        int decimals;
        double rounded;
    };
    const Case cases[] = {
        {1.005, 2, 1.01},
        {0.125, 2, 0.13},
        {-0.125, 2, -0.13},
        {1.0049999, 2, 1},
        {1.00499999999999, 2, 1},
        {1.004999999999999, 2, 1.01}, // 1.00500000000000 in 15 digits
        {2.675, 2, 2.68},
        {1.15, 1, 1.2},
        {0.285, 2, 0.29},
        {99.995, 2, 100},
        {0.005, 2, 0.01},
        {0.00499, 2, 0},
        {1234567.885, 2, 1234567.89},
        {98765432109.125, 2, 98765432109.13},
        {1234567890123.45, 1, 1234567890123.5},
        {123456789012345.6, 2, 123456789012346},
        {0.5, 0, 1},
        {2.5, 0, 3},
        {0.00005, 4, 0.0001},
        {1e300, 2, 1e300},
        {1e-300, 2, 0},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(text::round(c.value, c.decimals), c.rounded) << c.value;
        EXPECT_EQ(text::round(-c.value, c.decimals), -c.rounded) << c.value;
    }
    EXPECT_FALSE(std::signbit(text::round2(-0.004)));
}

TEST(Numbers, RoundingAgreesWithTheDecimalTextEverywhereNextToAHalf)
{
    for (int units = 0; units < 300'000; ++units) {
        const double half = (units * 10 + 5) / 1000.0;
        ASSERT_EQ(text::round2(half), (units + 1) / 100.0) << half;
        ASSERT_EQ(text::round2(half - 0.0001), units / 100.0) << half;
        ASSERT_EQ(text::format(half, text::Pattern::decimals2), text::fixed((units + 1) / 100.0, 2));
    }
}

TEST(Numbers, WritesThePatternsOfTheSuite)
{
    using enum text::Pattern;
    struct Case {
        double value;
        text::Pattern pattern;
        std::string_view text;
    };
    const Case cases[] = {
        {1.5, whole, "2"},
        {-0.4, whole, "0"},
        {5, twoDigits, "05"},
        {-3, twoDigits, "-03"},
        {123, twoDigits, "123"},
        {1.005, decimals2, "1.01"},
        {-0.125, decimals2, "-0.13"},
        {-0.004, decimals2, "0.00"},
        {0, decimals2, "0.00"},
        {1234.5, decimals2, "1234.50"},
        {999.995, decimals2, "1000.00"},
        {1.5, twoDigits2, "01.50"},
        {212.5, twoDigits2, "212.50"},
        {0.00005, decimals4, "0.0001"},
        {0.00004, decimals4, "0.0000"},
        {0.025, percent2, "2.50%"},
        {0.01005, percent2, "1.01%"},
        {12345678901234.5, decimals2, "12345678901234.50"},
        {1e20, decimals2, "100000000000000000000.00"},
        {notANumber, decimals2, "nan"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(text::format(c.value, c.pattern), c.text) << c.value;

    char buffer[340];
    EXPECT_EQ(text::format(-std::numeric_limits<double>::max(), percent2, buffer), 1 + 311 + 4);
    EXPECT_EQ(text::fixed(2.0 / 3, 4), "0.6667");
    EXPECT_EQ(text::fixed(2.0 / 3, 0), "1");
}

TEST(Numbers, WritesTheColumnPatternsOfUsers)
{
    struct Case {
        double value;
        std::string_view pattern, text;
    };
    const Case cases[] = {
        {1.005, "0.00", "1.01"},
        {7, "000", "007"},
        {1234567.891, "#,##0.00", "1,234,567.89"},
        {-1234, "#,##0", "-1,234"},
        {123, "#,##0", "123"},
        {1.5, "0.0##", "1.5"},
        {1.23456, "0.0##", "1.235"},
        {1200, "#,##0.##", "1,200"},
        {0.025, "0.0%", "2.5%"},
        {-12.5, "Rs 0.00 Cr", "-Rs 12.50 Cr"},
        {12, "text", "text"},
        {12, "", ""},
    };
    for (const Case& c : cases)
        EXPECT_EQ(text::format(c.value, c.pattern), c.text) << c.pattern;
}

TEST(Numbers, WritesUpToFifteenDigits)
{
    const std::pair<double, std::string_view> cases[] = {
        {0.1 + 0.2, "0.3"},
        {1234.5, "1234.5"},
        {104, "104"},
        {-0.0, "0"},
        {-0.05, "-0.05"},
        {1.0 / 3, "0.333333333333333"},
        {123456789.123456789, "123456789.123457"},
        {999999999999999, "999999999999999"},
        {0.9999999999999999, "1"},
        {1e15, "1E+15"},
        {-1.5e-9, "-1.5E-09"},
        {1e300, "1E+300"},
    };
    for (const auto& [value, text] : cases)
        EXPECT_EQ(text::fromNumber(value), text);
    EXPECT_EQ(text::fromNumber(std::numeric_limits<std::int64_t>::min()), "-9223372036854775808");
}

TEST(Numbers, ReadsTheLeadingNumberOrNothing)
{
    struct Case {
        std::string_view text;
        double value;
        std::string_view rest;
    };
    const Case cases[] = {
        {"12.5 Cr", 12.5, " Cr"},
        {"  -7|x", -7, "|x"},
        {"+3", 3, ""},
        {".5", 0.5, ""},
        {"5. TCS", 5, " TCS"},
        {"1e3x", 1000, "x"},
        {"2ENTRY", 2, "ENTRY"},
        {"1,234", 1, ",234"},
        {"0.1234567890123456789", 0.1234567890123456789, ""},
        {"9007199254740993", 9007199254740992, ""},
        {"infosys", 0, "infosys"},
        {"nan", 0, "nan"},
        {"-", 0, "-"},
        {".", 0, "."},
        {"", 0, ""},
        {" TCS", 0, " TCS"},
        {"0x10", 0, "x10"},
        {"1e-999 ", 0, " "},
        {"1e-31", 0, ""},
        {"1e30", 1e30, ""},
        {"-2e30", 0, "-2e30"},
    };
    for (const Case& c : cases) {
        std::string_view rest = c.text;
        EXPECT_EQ(text::takeNumber(rest), c.value) << c.text;
        EXPECT_EQ(rest, c.rest) << c.text;
    }
}

TEST(Numbers, ReadsAWholeTextStrictly)
{
    EXPECT_EQ(text::number(" 12.50 "), 12.5);
    EXPECT_EQ(text::number("-1E+15"), -1e15);
    for (const std::string_view refused : {"", " ", "12 Cr", "inf", "nan", "1e999", "--1", "1 2"})
        EXPECT_EQ(text::number(refused), std::nullopt) << refused;
    try {
        text::strictNumber("abc");
        FAIL();
    } catch (const Error& error) {
        EXPECT_EQ(error.number(), errors::typeMismatch);
    }
}

TEST(Numbers, WholeNumbersTakeHalvesToEvenAndRefuseWhatDoesNotFit)
{
    EXPECT_EQ(text::whole(0.5), 0);
    EXPECT_EQ(text::whole(1.5), 2);
    EXPECT_EQ(text::whole(-2.5), -2);
    EXPECT_EQ(text::whole(-0x1p63), std::numeric_limits<std::int64_t>::min());
    EXPECT_EQ(text::wholeInt(2147483647.4), 2147483647);
    for (const double refused : {0x1p63, notANumber, -1e300})
        EXPECT_THROW(text::whole(refused), Error);
    EXPECT_THROW(text::wholeInt(2147483647.5), Error);
}

TEST(Numbers, ReadsFlags)
{
    for (const std::string_view yes : {"-1", "1", "True", " true ", "0.5"})
        EXPECT_TRUE(text::flag(yes)) << yes;
    for (const std::string_view no : {"", "0", "False", "yes"})
        EXPECT_FALSE(text::flag(no)) << no;
}

}
