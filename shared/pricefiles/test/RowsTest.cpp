#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "shared/pricefiles/drows.h"
#include "testing/Installation.h"

namespace {

constexpr std::int64_t day = 20250; // 11 June 2025
constexpr std::int64_t close = day * 1440 + 930;

struct Rows : testing::Test, Installation {
    Rows()
    {
        suite.config.Files123Date = day;
        suite.config.MarketCloseTime = close;
    }
    static std::string dates(const drows& rows)
    {
        std::string text;
        for (const dRow& row : rows)
            text += std::to_string(row.idate) + " ";
        return text;
    }

    Suite suite{root(), clock};
    drows rows{suite};
    const std::string file = folder / "ACC.doxa";
};

TEST_F(Rows, ALineIsSixNumbers)
{
    EXPECT_EQ(dRow::strict("19723,100.50,1e2,+3, 4 ,3000000000,more").Record(), "19723,100.5,100,3,4,3000000000");
    for (const char* line : {"", " ", "19723,1,2,3,4", "19723,1,2,3,4,", "19723,1,2,3,4,x", "<html>", "1e30,1,2,3,4,5"})
        EXPECT_FALSE(dRow::read(line)) << line;
    EXPECT_EQ(dRow::strict("19723,1.5,2,1,2,7").fennickRow(), "2024/01/01,00:00,1.5,2,1,2,7");
    EXPECT_EQ(dRow::strict("28401676,1.5,2,1,2,7").fennickRow(), "2024/01/01,09:16,1.5,2,1,2,7");
}

TEST_F(Rows, EachReaderHasItsOrder)
{
    // Two days of minutes, the newest first.
    const std::string newest = std::to_string(close), before = std::to_string(close - 1);
    const std::string yesterday = std::to_string(close - 1440);
    files::replace(file,
                   "\r\n" + newest + ",1,5,1,2,3\r\n" + before + ",1,5,0.5,2,3\r\n\r\n" + yesterday + ",1,4,0.5,2,7");
    const std::string oldestFirst = yesterday + " " + before + " " + newest + " ";

    EXPECT_TRUE(rows.LoadFile(file));
    EXPECT_EQ(dates(rows), oldestFirst);
    EXPECT_TRUE(rows.IsClosed());
    // Of equal extremes the first one read stands: the newest.
    EXPECT_EQ(rows.MaxPrice, 5);
    EXPECT_EQ(rows.maxDate, close);
    EXPECT_EQ(rows.MinPrice, 0.5);
    EXPECT_EQ(rows.MinDate, close - 1);
    EXPECT_EQ(rows.MaxVolume, 7);
    EXPECT_EQ(rows.AllVolume, 13);
    EXPECT_EQ(rows.MaxTime, close - 1440);

    const std::pair<int, std::string> chart[] = {{0, oldestFirst}, {1, before + " " + newest + " "}, {2, oldestFirst}};
    for (const auto& [days, expected] : chart) {
        drows some(suite);
        some.LoadFileForChart(file, days);
        EXPECT_EQ(dates(some), expected) << days;
    }
    drows kept(suite);
    kept.LoadFileDWOxa(file);
    EXPECT_EQ(dates(kept), newest + " " + before + " " + yesterday + " ");
}

TEST_F(Rows, WhatCannotBeReadIsAnError)
{
    files::replace(file, "19724,1,5,1,2,3\r\n \r\n19723,1,5,1,2,3\r\n");
    EXPECT_FALSE(rows.LoadFile(file));
    EXPECT_EQ(dates(rows), "19724 ");
    for (const std::string& path : {file, folder / "missing"}) {
        EXPECT_THROW(rows.LoadFileForChart(path, 0), Error);
        EXPECT_THROW(rows.LoadFileDWOxa(path), Error);
    }
    EXPECT_FALSE(rows.LoadFile(folder / "missing"));
}

TEST_F(Rows, AFileKeepsTheLastRowsNewestFirst)
{
    EXPECT_EQ(rows.fileText(500), "");
    for (int i = 1; i <= 600; ++i)
        rows.Add({20000 + i, 1.10, 2, 0.5, 1, 3e9});
    const std::string text = rows.fileText(500);
    const std::vector<std::string_view> lines = files::linesIn(text, files::EmptyLines::keep);
    EXPECT_EQ(lines.size(), 501U);
    EXPECT_EQ(lines.front(), "20600,1.1,2,0.5,1,3000000000");
    EXPECT_EQ(lines.back(), "20100,1.1,2,0.5,1,3000000000");
}

TEST_F(Rows, KeysFollowTheirRows)
{
    rows.Add({2}, "two", 1);
    rows.Add({4}, "four");
    rows.Add({1}, {}, 1);
    rows.Add({3}, "three", 3);
    EXPECT_EQ(dates(rows), "1 2 3 4 ");
    EXPECT_EQ(rows.Item("Three").idate, 3);
    rows.Remove(1);
    rows.Remove("two");
    EXPECT_EQ(rows.Item("four").idate, 4);
    EXPECT_THROW(rows.Item("two"), Error);
    EXPECT_THROW(rows.Add({5}, "four"), Error);
    EXPECT_THROW(rows.Add({5}, {}, 3), Error);
    EXPECT_THROW(rows.Item(0), Error);
    EXPECT_THROW(rows.Remove(3), Error);
    EXPECT_THROW(drows(suite).LastRow(), Error);
    EXPECT_EQ(dates(rows), "3 4 ");
}

TEST_F(Rows, TicksOpenAndMoveMinutes)
{
    struct Tick {
        double price;
        double volume; // of the day
        std::int64_t minute;
        const char* last;
    };
    const Tick ticks[] = {
        {100, 500, close - 3, "-3,100,100,100,100,500"}, {102, 600, close - 3, "-3,100,102,100,102,600"},
        {99, 650, close - 4, "-3,100,102,99,99,650"},    {98, 900, close - 1, "-1,98,98,98,98,250"},
        {97, 1000, close, "-1,98,98,97,97,350"},         {99, 1000, close + 9, "-1,98,99,97,99,350"},
    };
    for (const Tick& tick : ticks) {
        rows.Update(tick.price, tick.volume, tick.minute);
        dRow last = rows.LastRow();
        last.idate -= close;
        EXPECT_EQ(last.Record(), tick.last);
    }
    EXPECT_EQ(rows.Count(), 2);
    EXPECT_FALSE(rows.IsClosed());
    rows.RefreshOTime(); // The day opened at 100.
    EXPECT_EQ(rows.OpenCrossDate, close - 3);
}

}
