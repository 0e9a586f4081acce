#include "server/market/Market.h"

#include <gmock/gmock.h>

#include "server/SampleServer.h"
#include "server/market/Calendar.h"

using namespace server;
using namespace testing;

namespace {

const Market& market()
{
    static const Market one(sampleDay);
    return one;
}

Moment at(int hour, int minute, int second = 0)
{
    return text::fromDays(sampleDay) + std::chrono::hours(hour) + std::chrono::minutes(minute) +
           std::chrono::seconds(second);
}

auto fields(const Bar& bar)
{
    return std::tuple(bar.open, bar.high, bar.low, bar.close, bar.volume);
}

}

namespace server {

bool operator==(const Bar& a, const Bar& b)
{
    return a.date == b.date && fields(a) == fields(b);
}

void PrintTo(const Bar& bar, std::ostream* out)
{
    *out << bar.date << ": " << bar.open << " " << bar.high << " " << bar.low << " " << bar.close << " " << bar.volume;
}

}

TEST(SampleMarket, DaysComeFromMinutesAndWeeksFromDays)
{
    for (const Stock& stock : market().stocks()) {
        for (const Bar& day : market().days(stock, sampleDay, 10)) {
            Bar fromMinutes;
            for (const Bar& minute : market().minutes(stock, day.date))
                if (stock.index || minute.volume > 0)
                    fromMinutes = joined(fromMinutes, minute);
            ASSERT_EQ(fields(fromMinutes), fields(day)) << stock.name << " on " << day.date;
        }
        for (const Bar& whole : market().weeks(stock, week(sampleDay) - 1, 5)) {
            Bar fromDays;
            const std::vector<Bar> days = market().days(stock, whole.date * 7 + 2, 7);
            for (auto day = days.rbegin(); day != days.rend(); ++day)
                if (week(day->date) == whole.date)
                    fromDays = joined(fromDays, *day);
            ASSERT_EQ(fields(fromDays), fields(whole)) << stock.name << " in week " << whole.date;
        }
    }
}

TEST(SampleMarket, TheLivePriceIsTheStateOfTheMinuteBars)
{
    int moved = 0;
    for (const Stock& stock : market().stocks()) {
        EXPECT_EQ(market().quote(stock, at(9, 14, 59)).price, 0);
        for (const Moment when : {at(9, 15), at(9, 15, 25), at(10, 30), at(10, 30, 41), at(15, 30), at(19, 0)}) {
            Bar sum;
            for (const Bar& minute : market().minutesUntil(stock, when))
                sum = joined(sum, minute);
            const Quote quote = market().quote(stock, when);
            ASSERT_EQ(fields(sum), std::tuple(quote.open, quote.high, quote.low, quote.price, quote.volume))
                << stock.name;
        }
        moved += market().quote(stock, at(10, 30)).price != market().quote(stock, at(10, 30, 20)).price;
    }
    EXPECT_GT(moved, 150) << "prices move within a minute";
}

TEST(SampleMarket, SaysTheSameWhateverElseIsAsked)
{
    const Market small(sampleDay, 12);
    ASSERT_EQ(small.stocks().size(), 12u);
    const Market later(sampleDay + 7);
    for (const Stock& stock : small.stocks()) {
        EXPECT_THAT(small.days(stock, sampleDay, 900), ContainerEq(market().days(stock, sampleDay, 900)));
        EXPECT_THAT(small.minutes(stock, sampleDay), ContainerEq(market().minutes(stock, sampleDay)));
        if (stock.name != names::quietToday) {
            const std::vector<Bar> days = later.days(*later.find(stock.name), sampleDay, 900);
            EXPECT_THAT(days, ContainerEq(market().days(stock, sampleDay, int(days.size()))));
        }
    }
}

TEST(SampleMarket, HoldsTheNamesThatTestsNeed)
{
    for (const std::int64_t day : {sampleDay, sampleDay + 200, sampleDay + 4000}) {
        const Market one(tradingDayFrom(day), 12);
        const std::int64_t first = tradingDayFrom(day);
        const auto days = [&](std::string_view name, std::int64_t last) {
            return one.days(*one.find(name), last, 5000);
        };
        EXPECT_EQ(days(names::young, first - 1).size(), 10u);
        EXPECT_TRUE(days(names::neverTraded, first).empty());
        EXPECT_EQ(days(names::quietToday, first).front().date, tradingDayUpTo(first - 1));
        EXPECT_THAT(days(names::dear, first), Each(Field(&Bar::close, Gt(100000))));
        EXPECT_GT(days(names::ampersand, first).size(), 1000u);
        EXPECT_TRUE(one.find(names::nifty)->index);
    }
}

TEST(SampleMarket, RestsOnWeekendsAndHolidays)
{
    const auto day = [](int year, int month, int day) { return text::days(text::moment(year, month, day)); };
    EXPECT_EQ(holiday(day(2025, 4, 18)), "Good Friday");
    EXPECT_EQ(holiday(day(2026, 4, 3)), "Good Friday");
    EXPECT_EQ(tradingDayFrom(day(2025, 8, 15)), day(2025, 8, 18)) << "Independence Day is a Friday";
    EXPECT_EQ(tradingDayUpTo(day(2026, 1, 26)), day(2026, 1, 23)) << "Republic Day is a Monday";
    EXPECT_EQ(nextHoliday(day(2026, 8, 1)), day(2026, 10, 2)) << "15 August is a Saturday";
    EXPECT_EQ(week(day(1970, 1, 3)), 0);
    EXPECT_EQ(week(day(1970, 1, 4)), 1) << "a Sunday";
}
