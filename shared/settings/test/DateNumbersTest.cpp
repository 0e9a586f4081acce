#include <gtest/gtest.h>

#include "testing/Installation.h"

namespace {

using text::moment;

TEST(DateNumbers, TheSizeTellsTheUnit)
{
    const std::pair<std::int64_t, Moment> cases[] = {
        {1700000000, moment(2023, 11, 14, 22, 13, 20)},
        {1230768000, moment(2009, 1, 1)},
        {1230767999, moment(4310, 2, 2, 23, 59)},
        {20512800, moment(2009, 1, 1)},
        {19500, moment(2023, 5, 23)},
        {10000, moment(1997, 5, 19)},
        {9999, moment(2161, 8, 20)},
        {1565, moment(1999, 12, 30)},
        {1564, moment(2100, 5, 1)},
        {0, moment(1970, 1, 1)},
        {-1, moment(1969, 12, 1)},
    };
    for (auto& [number, date] : cases)
        EXPECT_EQ(Configuration::GetDate(number), date) << number;
}

TEST(DateNumbers, UnitsAreCountedAsACalendarDoes)
{
    EXPECT_EQ(Configuration::GetWeeks(moment(1970, 1, 3)), 0);
    EXPECT_EQ(Configuration::GetWeeks(moment(1970, 1, 4)), 1); // a Sunday
    EXPECT_EQ(Configuration::GetWeeks(moment(1970, 1, 10, 23, 59)), 1);
    EXPECT_EQ(Configuration::GetWeeks(moment(1970, 1, 11)), 2);
    EXPECT_EQ(Configuration::GetMinutes(moment(1970, 1, 1, 0, 1, 59)), 1);
    EXPECT_EQ(Configuration::GetDays(moment(1970, 1, 2, 23, 59)), 1);
    EXPECT_EQ(Configuration::GetMonths(moment(1970, 1, 31)), 0);
    EXPECT_EQ(Configuration::GetMonths(moment(1970, 2, 1)), 1);
    EXPECT_EQ(Configuration::GetYear(moment(1999, 7, 1)), -1);
}

TEST(DateNumbers, OfNow)
{
    Installation installation;
    Suite suite(installation.root(), installation.clock);

    installation.clock.set(moment(2026, 12, 24, 0, 0, 10));
    EXPECT_EQ(suite.config.GetTime(), 10);
    EXPECT_EQ(suite.config.GetRandom(), "249523210");
    suite.config.UID = "4000000000"; // more seconds than 32 bits hold
    EXPECT_EQ(suite.config.GetRandom(), "345600000000010");
    suite.config.UID.clear();
    EXPECT_EQ(suite.config.GetRandom(), "10");

    const std::pair<Moment, Moment> fridays[] = {
        {moment(2026, 12, 24, 10), moment(2026, 12, 18)}, // a Thursday
        {moment(2026, 12, 25, 10), moment(2026, 12, 18)}, // a Friday looks back a week
        {moment(2026, 12, 26), moment(2026, 12, 25)},
    };
    for (auto& [today, friday] : fridays) {
        installation.clock.set(today);
        EXPECT_EQ(suite.config.GetLastFriday(), friday);
    }

    installation.clock.set(moment(2026, 12, 24, 10, 30));
    EXPECT_DOUBLE_EQ(suite.common.ElapsedMinutes(moment(2026, 12, 24, 10, 26, 53)), 3.07);
    EXPECT_DOUBLE_EQ(suite.common.ElapsedMinutes(moment(2026, 12, 24, 10, 29, 1)), 0.59);
}

}
