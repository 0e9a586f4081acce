#include "server/market/DataFiles.h"

#include <gmock/gmock.h>
#include <map>

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "server/SampleServer.h"
#include "server/market/Calendar.h"
#include "server/market/Figures.h"

using namespace server;
using namespace testing;

namespace {

const Market& market()
{
    static const Market one(sampleDay);
    return one;
}

using Fields = std::vector<std::string>;

std::map<std::string, Fields> read(const std::string& file)
{
    std::map<std::string, Fields> lines;
    for (const std::string_view line : files::linesIn(file, files::EmptyLines::keep)) {
        const std::vector<std::string_view> fields = text::split(line, ",");
        if (!fields.empty())
            lines[std::string(fields[0])] = Fields(fields.begin(), fields.end());
    }
    return lines;
}

Bar bar(double close)
{
    return {0, close, close + 1, close - 1, close, 100};
}

}

TEST(Figures, ACloseStandsAboveOrBelowTheBarsBeforeIt)
{
    // Newest first; the averages of the two bars before each are 11, 11, 11.5 and 12.
    const std::vector<Bar> bars = {bar(12), bar(12), bar(10), bar(12), bar(11), bar(13)};
    EXPECT_EQ(average(bars, &Bar::close, 2, 1), 11);
    EXPECT_EQ(average(bars, &Bar::close, 2, 5), 0) << "there aren't so many";
    EXPECT_EQ(held(bars, &Bar::close, 2), 2);
    EXPECT_EQ(held({bars.begin() + 2, bars.end()}, &Bar::close, 2), -1);
    EXPECT_EQ(held({bars.begin(), bars.begin() + 2}, &Bar::close, 2), 0);
}

TEST(Figures, TheChangePriceTellsTheNextCall)
{
    int turned = 0, confirmed = 0;
    for (const Stock& stock : market().stocks()) {
        const std::vector<Bar> days = market().days(stock, sampleDay, 120);
        for (std::size_t i = 0; i < 15 && i + 60 < days.size(); ++i) {
            const CallState before = callState({days.begin() + static_cast<int>(i) + 1, days.end()});
            const CallState now = callState({days.begin() + static_cast<int>(i), days.end()});
            turned += now.cameIn;
            confirmed += now.confirmed;
            if (std::abs(days[i].close / before.turnsAt - 1) < 0.001)
                continue; // the averages are rounded on their way
            ASSERT_EQ(now.call, days[i].close >= before.turnsAt ? "Buy" : "Sell") << stock.name << " " << days[i].date;
            ASSERT_EQ(now.bars, now.call == before.call ? before.bars + 1 : 1);
            if (now.cameIn) {
                ASSERT_EQ(now.price, now.call == "Buy" ? days[i].high : days[i].low);
            }
        }
    }
    EXPECT_GT(turned, 200) << "calls change";
    EXPECT_GT(confirmed, 100);
}

TEST(DataFiles, TheEveningIsTheMorningWithTheDayInIt)
{
    const auto morning = read(dailyFile(market(), sampleDay, Edition::morning));
    const auto evening = read(dailyFile(market(), sampleDay, Edition::evening));
    const auto weekMorning = read(weeklyFile(market(), sampleDay, Edition::morning));
    const auto weekEvening = read(weeklyFile(market(), sampleDay, Edition::evening));
    ASSERT_EQ(morning.size(), market().stocks().size());
    for (const auto& [name, line] : morning) {
        ASSERT_EQ(line.size(), 44u) << name;
        ASSERT_EQ(evening.at(name).size(), 44u) << name;
        ASSERT_EQ(weekMorning.at(name).size(), 23u) << name;
        ASSERT_EQ(weekEvening.at(name).size(), 23u) << name;
        for (const std::size_t same : {6, 10, 11, 12, 14, 17, 18, 21, 27, 34, 39, 40, 42})
            EXPECT_EQ(line[same], evening.at(name)[same]) << name << " field " << same;
    }

    const Stock& acc = *market().find("ACC");
    const Bar today = market().days(acc, sampleDay, 1).front();
    const std::vector<Bar> days = market().days(acc, sampleDay - 1, 250);
    const Fields& line = evening.at("ACC");
    EXPECT_THAT((Fields{line.begin() + 1, line.begin() + 6}),
                ElementsAre(text::fromNumber(today.close), text::fromNumber(today.open), text::fromNumber(today.high),
                            text::fromNumber(today.low), text::fromNumber(static_cast<double>(today.volume) / 100000)));
    EXPECT_THAT(text::split(line[21], "'"), SizeIs(250));
    EXPECT_EQ(text::piece(line[21], '\'', 249), text::fromNumber(days.back().close));
    EXPECT_THAT((Fields{morning.at("ACC").begin() + 2, morning.at("ACC").begin() + 6}), Each("0"));

    // Wednesday: two days of this week are over.
    const Fields& thisWeek = weekMorning.at("ACC");
    EXPECT_EQ(thisWeek[2], text::fromNumber(days[1].open));
    EXPECT_EQ(thisWeek[17], text::fromNumber(static_cast<double>(days[0].volume + days[1].volume) / 100000));
    EXPECT_EQ(text::piece(thisWeek[21], '\'', 0), text::fromNumber(days[2].close)) << "last Friday's close";
}

TEST(DataFiles, LevelsThatAreNotThereAreZero)
{
    const auto lines = read(dailyFile(market(), sampleDay, Edition::morning));
    const Fields& young = lines.at(std::string(names::young));
    EXPECT_THAT(text::split(young[21], "'"), SizeIs(10));
    EXPECT_THAT((Fields{young.begin() + 35, young.begin() + 39}), Each("0")) << "no average of 100 days";
    EXPECT_NE(young[39], "0") << "but a highest price";
    const Fields& never = lines.at(std::string(names::neverTraded));
    EXPECT_THAT((Fields{never.begin() + 1, never.end()}), Each(AnyOf("0", "")));
}

TEST(DataFiles, YearsAndMonthsAreCompletedOnesNewestFirst)
{
    const auto pieces = [](const std::string& file, std::string_view start) {
        for (const std::string_view line : files::linesIn(file, files::EmptyLines::stop))
            if (line.starts_with(start))
                return std::string(line.substr(start.size()));
        return std::string();
    };
    const Stock& acc = *market().find("ACC");
    double high2024 = 0, lowMay = 1e9;
    for (const Bar& day : market().days(acc, sampleDay, 400)) {
        const Moment when = text::fromDays(day.date);
        if (text::year(when) == 2024)
            high2024 = std::max(high2024, day.high);
        if (text::year(when) == 2025 && text::month(when) == 5)
            lowMay = std::min(lowMay, day.low);
    }
    EXPECT_THAT(pieces(yearFile(market(), sampleDay), "ACC,HIGH,"), StartsWith(text::fromNumber(high2024) + "'"));
    EXPECT_THAT(pieces(monthFile(market(), sampleDay), "ACC,LOW,"), StartsWith(text::fromNumber(lowMay) + "'"));
    EXPECT_EQ(pieces(yearFile(market(), sampleDay), "ACC,AGE,"), "6");
}

TEST(DataFiles, ContractsBeginWithTheTwoExpiries)
{
    const std::string file = contractsFile(market(), sampleDay - 1);
    const auto lines = files::linesIn(file, files::EmptyLines::skip);
    const std::int64_t june = text::days(text::moment(2025, 6, 26)), july = text::days(text::moment(2025, 7, 31));
    EXPECT_EQ(text::piece(lines[0], '\'', 1), text::fromNumber(june));
    EXPECT_EQ(text::piece(lines[1], '\'', 1), text::fromNumber(july));
    for (const std::string_view line : lines)
        EXPECT_THAT(text::split(line, "'"), SizeIs(22));
    EXPECT_THAT(contractsFile(market(), june + 1), HasSubstr("'" + text::fromNumber(july) + "'"));
}
