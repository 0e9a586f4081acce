#include "main/marketwatch/HolidayNotice.h"

#include <gmock/gmock.h>

#include "testing/Installation.h"

TEST(HolidayNotice, ComesUpToFourDaysAhead)
{
    Installation installation;
    Suite suite(installation.root(), installation.clock);
    Configuration& config = suite.config;
    config.HolidayDesc = "Diwali";
    config.NextHoliday = "16-NOV-2026";
    auto notice = [&](int day) {
        config.ServerDate = text::days(text::moment(2026, 11, day));
        std::string text = holidayNotice(config);
        return text.substr(0, text.find("\n\n"));
    };
    EXPECT_EQ(notice(16), "Today is Market Holiday on account of Diwali");
    EXPECT_EQ(notice(15), "Tomorrow is Market Holiday on account of Diwali");
    EXPECT_EQ(notice(12), "Monday 16-NOV-2026\nIs Market Holiday on account of Diwali");
    EXPECT_EQ(notice(11), "");
    EXPECT_EQ(notice(17), "");
    config.NextHoliday = "soon";
    EXPECT_EQ(notice(16), "");
}
