// Which bar a price belongs to, and what the chart service's answers leave of it.

#include "shared/pricefiles/LiveBars.h"
#include "platform/text/Text.h"
#include "shared/stock/BarFrame.h"
#include "testing/Exchange.h"

namespace {

constexpr std::int64_t midnight = 20250 * 1440;

/// Bars as "10:35 open,high,low,close,volume", joined by blanks; "y10:35" is yesterday's.
std::vector<dRow> barsOf(std::string_view text)
{
    std::vector<dRow> bars;
    const std::vector<std::string_view> pieces = text::split(text, " ");
    for (std::size_t i = 0; i + 1 < pieces.size(); i += 2) {
        const bool isYesterday = pieces[i].starts_with('y');
        const std::string_view time = pieces[i].substr(isYesterday ? 1 : 0);
        bars.push_back(dRow::strict("0," + std::string(pieces[i + 1])));
        bars.back().idate = midnight - (isYesterday ? 1440 : 0) +
                            text::whole(text::leadingNumber(time.substr(0, 2))) * 60 +
                            text::whole(text::leadingNumber(time.substr(3)));
    }
    return bars;
}

std::string textOf(const LiveBars& bars)
{
    std::string text;
    for (const dRow& bar : bars.rows()) {
        const std::string record = bar.Record();
        text += (text.empty() ? "" : " ") + std::string(bar.idate < midnight ? "y" : "") +
                text::format(text::fromMinutes(bar.idate), "hh:mm") + " " + record.substr(record.find(',') + 1);
    }
    return text;
}

struct Bars : testing::Test, Exchange {
    Bars() { trade(0, 0); }

    /// The day's figures so far, as a quote brings them.
    void trade(double price, double volume)
    {
        stock.Price = price;
        stock.dOpen = stock.dOpen > 0 ? stock.dOpen : price;
        stock.dHigh = std::max(stock.dHigh, price);
        stock.dLow = stock.dLow > 0 ? std::min(stock.dLow, price) : price;
        stock.dVolume = volume;
    }

    Script& stock = add("ACC");
};

TEST_F(Bars, EachHoldsThePricesOfItsOwnMinutesAndNeverMovesAgain)
{
    for (const BarFrame& frame : chartFrames) {
        const int interval = frame.interval;
        if (!isIntraday(interval))
            continue;
        SCOPED_TRACE(interval);
        setTime(9, 15);
        stock.dOpen = stock.dHigh = stock.dLow = 0;
        LiveBars bars(suite, interval, barsOf("y15:30 5,6,4,5,9"));
        int turns = 0;
        for (int seconds = 0; seconds < 375 * 60; seconds += 7) {
            trade(100 + seconds, 1 + seconds);
            bars.takePrice(stock);
            clock.advance(std::chrono::seconds(7));
            turns += bars.takeTurn();
        }
        const std::vector<dRow>& rows = bars.rows();
        ASSERT_EQ(rows.size(), std::size_t(1 + (375 + interval - 1) / interval));
        EXPECT_EQ(turns, int(rows.size()) - 1); // after each of the day's, the last one too
        EXPECT_EQ(rows.front(), barsOf("y15:30 5,6,4,5,9").front());
        for (std::size_t i = 1; i < rows.size(); ++i) {
            const int begin = int(i - 1) * interval * 60, end = std::min(begin + interval * 60, 375 * 60);
            const int first = (begin + 6) / 7 * 7, last = (end - 1) / 7 * 7;
            EXPECT_EQ(rows[i].idate, std::min(midnight + 555 + begin / 60 + barFrame(interval).toDate, midnight + 930));
            EXPECT_EQ(std::tuple(rows[i].iopen, rows[i].ihigh, rows[i].ilow, rows[i].iclose),
                      std::tuple(100 + first, 100 + last, 100 + first, 100 + last));
        }
    }
}

TEST_F(Bars, TheServiceHasTheLastWordOnWhatItKnows)
{
    struct Answer {
        const char* label;
        const char* known;
        const char* fetched;
        const char* expected;
        std::size_t changed;
        bool isLate = false;
    };
    const Answer answers[] = {
        {"its last bar again", "10:30 5,6,4,5,9 10:35 5,5,5,5,0", "10:30 5,6,4,5,9", "10:30 5,6,4,5,9 10:35 5,5,5,5,0",
         2},
        {"a bar that quotes had made", "10:30 5,6,4,5,9 10:35 5,5,5,5,0 10:40 7,7,7,7,0",
         "10:30 5,6,4,5,9 10:35 5,8,4,5,3", "10:30 5,6,4,5,9 10:35 5,8,4,5,3 10:40 7,7,7,7,0", 1},
        {"one that no quote had made", "10:30 5,6,4,5,9 10:40 7,7,7,7,0",
         "10:30 5,6,4,5,9 10:35 5,8,4,5,3 10:40 7,9,7,8,4", "10:30 5,6,4,5,9 10:35 5,8,4,5,3 10:40 7,9,7,8,4", 1},
        {"an old answer", "10:30 5,6,4,5,9 10:35 5,8,4,5,3 10:40 7,7,7,7,0", "10:30 5,6,4,5,9",
         "10:30 5,6,4,5,9 10:35 5,8,4,5,3 10:40 7,7,7,7,0", 3},
        {"the day so far, of a stock that began late", "y15:30 5,6,4,5,9 09:20 7,7,7,7,2", "10:05 7,8,7,8,3",
         "y15:30 5,6,4,5,9 10:05 7,8,7,8,3", 1},
        {"nothing", "10:30 5,6,4,5,9", "", "10:30 5,6,4,5,9", 1},
        {"the running bar, without the newest price", "10:30 5,6,4,5,9 10:35 5,8,5,8,0",
         "10:30 5,6,4,5,9 10:35 5,7,4,6,3", "10:30 5,6,4,5,9 10:35 5,8,4,8,3", 1, true},
    };
    for (const Answer& answer : answers) {
        LiveBars bars(suite, 5, barsOf(answer.known));
        EXPECT_EQ(bars.take(barsOf(answer.fetched), answer.isLate), answer.changed) << answer.label;
        EXPECT_EQ(textOf(bars), answer.expected) << answer.label;
    }
}

TEST_F(Bars, APriceIsNotAlwaysATrade)
{
    const struct {
        const char* label;
        int hour, minute;
        const char* known;
        double price;
        const char* expected;
    } cases[] = {
        {"the last close, before the bell", 9, 14, "y15:30 5,6,4,5,9", 5, "y15:30 5,6,4,5,9"},
        {"the day so far, when the day has no bar", 11, 2, "y15:30 5,6,4,5,9", 8,
         "y15:30 5,6,4,5,9 09:20 7,8,7,8,200000"},
        {"no trade since the last bar", 11, 2, "11:00 5,6,4,5,9", 5, "11:00 5,6,4,5,9"},
        {"the first since then", 11, 2, "11:00 5,6,4,5,9", 8, "11:00 5,6,4,5,9 11:05 8,8,8,8,0"},
        {"the official close", 15, 32, "15:30 5,6,4,5,9", 8, "15:30 5,6,4,8,9"},
    };
    trade(7, 1);
    for (const auto& row : cases) {
        setTime(row.hour, row.minute);
        trade(row.price, 2);
        stock.dLow = 7;
        LiveBars bars(suite, 5, barsOf(row.known));
        bars.takePrice(stock);
        EXPECT_EQ(textOf(bars), row.expected) << row.label;
    }
}

TEST_F(Bars, TheRunningWeekTakesThePlaceOfItsStoredRow)
{
    const std::int64_t week = Configuration::GetWeeks(text::fromDays(20250));
    LiveBars bars(suite, interval::weekly, {{week - 1, 5, 6, 4, 5, 9}, {week, 5, 6, 4, 5, 9}});
    EXPECT_EQ(bars.put({20250, 5, 7, 4, 7, 10}), 1u);
    EXPECT_EQ(bars.rows().back().iclose, 7);
    EXPECT_EQ(bars.put({20250, 5, 7, 4, 7, 10}), 2u) << "nothing new";
    EXPECT_EQ(bars.put({20257, 5, 7, 4, 7, 10}), 2u) << "the next week";
    EXPECT_EQ(bars.put({20250, 1, 1, 1, 1, 1}), 3u) << "an older one";
}

TEST_F(Bars, ANewLoadKeepsWhatHasComeSinceButNothingOfAPastDay)
{
    const LiveBars before(suite, 5, barsOf("10:30 5,6,4,5,9 10:35 7,7,7,7,0"));
    LiveBars bars(suite, 5, barsOf("10:30 5,8,4,5,9"));
    EXPECT_EQ(bars.takeLater(before), 1U);
    EXPECT_EQ(textOf(bars), "10:30 5,8,4,5,9 10:35 7,7,7,7,0");
    EXPECT_FALSE(bars.dayIsOver());
    clock.advance(std::chrono::hours(16)); // past midnight, and before the next day's files
    EXPECT_TRUE(bars.dayIsOver());
    EXPECT_EQ(bars.oldNotice(), "");

    ++suite.config.Files123Date;
    LiveBars next(suite, 5, barsOf("y15:30 5,6,4,5,9"));
    EXPECT_EQ(next.takeLater(before), 1U);
    EXPECT_EQ(textOf(next), "y15:30 5,6,4,5,9");
}

}
