#include "shared/pricefiles/tables/test/Tables.h"

namespace {

struct Loading : testing::Test, Tables {
    std::string cacheFile = priceFile + ".C";

    Loading() { table().tp.UpdateDBIni("Standard"); }

    static std::vector<std::string> lines(const CRows& table)
    {
        std::vector<std::string> result;
        for (const CRow& row : table)
            result.push_back(row.RowLine());
        return result;
    }

    /// A table of the whole price file.
    CRows computed() const
    {
        CRows result = table();
        result.LoadFile(priceFile, 500);
        return result;
    }

    /// The price file as it was `newer` bars ago, with its cache.
    void writeCache(int newer)
    {
        const std::vector<std::string> all = bars();
        write({all.begin() + newer, all.end()});
        computed().WriteFileC(cacheFile, 500);
    }
};

}

TEST_F(Loading, ATableFromItsCacheEqualsTheComputedOne)
{
    for (const int newer : {0, 3}) {
        writeCache(newer);
        const CRows cached = [&] {
            CRows result = table();
            result.LoadFileC(cacheFile, 500);
            return result;
        }();
        EXPECT_EQ(lines(cached).size(), bars().size() - 21 - static_cast<std::size_t>(newer));

        write(bars());
        CRows joined = table();
        joined.Load(priceFile, 500, 500);
        const std::vector<std::string> expected = lines(computed());
        EXPECT_EQ(lines(joined), std::vector(expected.begin(), expected.end() - 21)) << newer;
    }
}

TEST_F(Loading, ACacheThatDoesNotFitIsPassedOver)
{
    const std::vector<std::string> all = bars();
    const auto load = [&](int rows) {
        CRows result = table();
        result.Load(priceFile, rows, 500);
        return lines(result);
    };
    const auto expectComputed = [&](int rows, std::string_view why) {
        CRows expected = table();
        expected.LoadFile(priceFile, rows);
        EXPECT_EQ(load(rows), lines(expected)) << why;
    };

    writeCache(8);
    write(all);
    expectComputed(7, "more newer bars than the table takes: it would have a hole");

    writeCache(3);
    std::vector<std::string> split = all;
    for (std::string& line : split) {
        dRow bar = dRow::strict(line);
        for (double* price : {&bar.iopen, &bar.ihigh, &bar.ilow, &bar.iclose})
            *price = text::round2(*price / 2);
        line = bar.Record();
    }
    write(split);
    expectComputed(500, "a split changed the prices");

    for (const std::size_t newestSplit : {std::size_t(10), all.size() - 15}) {
        writeCache(0);
        std::vector<std::string> mixed = split;
        std::copy_n(all.begin(), newestSplit, mixed.begin());
        write(mixed);
        expectComputed(500, "a split changed only older prices");
    }

    for (double TechParams::*period : {&TechParams::i12EMA, &TechParams::i26EMA, &TechParams::i9EMA, &TechParams::i5EMA,
                                       &TechParams::i20EMA, &TechParams::iRSI, &TechParams::iK, &TechParams::iD}) {
        write(all);
        CRows other = table();
        other.tp.*period -= 2;
        other.LoadFile(priceFile, 500);
        other.WriteFileC(cacheFile, 500);
        expectComputed(500, "built with other periods than the database notes");
    }

    writeCache(0);
    CRows tracker = table();
    tracker.Load(priceFile, 500, 500, CRows::Profile::averages);
    EXPECT_GT(tracker.Item(1).i30DMA, 0) << "the cache has no such column";

    writeCache(35);
    write(all);
    expectComputed(500, "too few cached rows for averages over them");

    for (const std::string_view damage : {"", "20182\r\n", "20182,OTHER\r\n20182,1,2\r\n"}) {
        writeCache(0);
        files::replace(cacheFile, damage);
        expectComputed(500, damage);
        EXPECT_FALSE(files::exists(cacheFile)) << damage;
    }
    writeCache(0);
    const std::string cache = files::read(cacheFile);
    files::replace(cacheFile, cache.substr(0, cache.size() - 40));
    expectComputed(500, "half a row");
    EXPECT_FALSE(files::exists(cacheFile));
}

TEST_F(Loading, TheCacheHoldsTheNewestWholeRows)
{
    write(bars());
    CRows full = computed();
    full.WriteFileC(cacheFile, 3);
    const std::vector<std::string> expected = {"20182," + suite.config.DBVersion(), full.Item(1).RowLine(),
                                               full.Item(2).RowLine(), full.Item(3).RowLine()};
    EXPECT_EQ(files::lines(cacheFile, files::EmptyLines::keep), expected);

    // The price stays at its low: all stochastics are 0, but they are there.
    for (int day = 20183; day < 20200; ++day)
        full.LoadRow(std::to_string(day) + ",200,200,100,100,5");
    EXPECT_EQ(full.Item(1).iSD, 0);
    full.WriteFileC(cacheFile, 1);
    EXPECT_EQ(files::lines(cacheFile, files::EmptyLines::keep).back(), full.Item(1).RowLine());

    CRows some = table();
    some.LoadFileC(cacheFile, 500);
    EXPECT_EQ(some.Count(), 1);

    CRows slow = table();
    slow.tp.iRSI = 30; // The 22nd row has averages, but no RSI yet.
    slow.LoadFile(priceFile, 500);
    slow.WriteFileC(cacheFile, 0);
    EXPECT_EQ(files::lines(cacheFile, files::EmptyLines::keep).size(), 1 + bars().size() - 30);

    table().WriteFileC(cacheFile, 0);
    EXPECT_FALSE(files::exists(cacheFile));
}

TEST_F(Loading, OnlyNewerBarsAreAdded)
{
    const std::vector<std::string> all = bars();
    write({all.begin() + 10, all.end()});
    CRows full = table();
    full.LoadFile(priceFile, 20);
    EXPECT_EQ(full.Count(), 20);
    full.LoadFile(priceFile, 20);
    EXPECT_EQ(full.Count(), 20);
    write(all);
    full.LoadFile(priceFile, 4);
    ASSERT_EQ(full.Count(), 24);
    EXPECT_EQ(full.Item(1).idate, 20182);

    // A live row comes on top whatever its date; nothing of a broken line or file does.
    full.LoadRow(all.front());
    EXPECT_EQ(full.Count(), 25);
    EXPECT_THROW(full.LoadRow("20183,1,2,3"), Error);
    EXPECT_THROW(full.LoadFile(folder / "none", 5), Error);
    write({"20190,1,1,1,1,1", "20189,1,1,x,1,1", all.front()});
    EXPECT_THROW(full.LoadFile(priceFile, 5), Error);
    EXPECT_EQ(full.Count(), 25);
}

TEST_F(Loading, ALiveWeekHasADayNumberAmongWeeks)
{
    write({"2884,1,1,1,1,1", "2883,1,1,1,1,1"});
    CRows weeks = table();
    weeks.LoadFile(priceFile, 5);
    weeks.LoadRow("20200,1,1,1,1,1"); // week 2885
    weeks.LoadFile(priceFile, 5);
    EXPECT_EQ(weeks.Count(), 3);
    write({"2886,1,1,1,1,1", "2884,1,1,1,1,1"});
    weeks.LoadFile(priceFile, 5);
    EXPECT_EQ(weeks.Count(), 4);
}
