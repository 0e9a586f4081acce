#include "server/market/DataFiles.h"
#include "server/market/Market.h"
#include "shared/stock/DataFiles.h"
#include "testing/Exchange.h"

namespace {

struct Loading : testing::Test, Exchange {
    void write(const std::string& file, const std::string& text) { files::replace(folder / file, text); }

    std::string written(std::string (Script::*row)() const) const
    {
        std::string text;
        for (const Script& record : scripts)
            text += (record.*row)() + "\r\n";
        return text;
    }
};

}

TEST_F(Loading, TheSampleMarketComesBackByteForByte)
{
    const server::Market market(20250);
    for (const server::Edition edition : {server::Edition::morning, server::Edition::evening}) {
        const std::string daily = server::dailyFile(market, 20250, edition);
        const std::string weekly = server::weeklyFile(market, 20250, edition);
        write("fire/dtessap", daily);
        write("fire/wtessap", weekly);
        ASSERT_TRUE(scripts.LoadFiles());
        EXPECT_TRUE(written(&Script::dailyFilesRow) == daily);
        EXPECT_TRUE(written(&Script::weeklyFilesRow) == weekly);

        // Young, never traded, above 100,000: every figure is a number, and stands against a level that is there.
        expectFiniteFigures(scripts);
        for (const std::string_view name : {server::names::young, server::names::neverTraded, server::names::dear}) {
            const Script& record = scripts.Item(name);
            EXPECT_EQ(record.dClose == 0, record.dChangePerc == 0 && record.dLDHPerc == 0) << name;
            EXPECT_EQ(record.w20DMA == 0, record.w20DMAPerc == 0) << name;
        }
    }
}

TEST_F(Loading, FieldsAreReadAsTheirColumnSays)
{
    write("fire/dtessap", "ABC,101.5,100x,102,99,12.5%,x,2.5,3.5,-1,1e99,Buy,y,4,,True,no,9,,,,7'8,,1.5\r\n"
                          "\r\n"
                          "abc,1\r\n" // the same stock again
                          "XYZ,5" +
                              std::string(42, ',') + "1\r\nBAN,5" + std::string(42, ',') + "-1");
    write("fire/wtessap", "ABC,1,90,110,80,3,,,,,,,,,,-1,0,20,,,,95'94,\r\nNONE,1,90\r\n");
    write("fire/yearFile.txt", "abc,HIGH,510'498'470,x\r\nABC,AGE,12.4\r\nABC,CLOSE,3\r\n\r\nABC,LOW,1\r\n");
    write("fire/monthFile.txt", "ABC,LOW,7'6\r\n");
    ASSERT_TRUE(scripts.LoadFiles());

    EXPECT_EQ(scripts.ScriptNames(), "'ABC'XYZ'BAN'");
    check(scripts.Item("ABC"), {{"Price", "101.5"},
                                {"xPrice", "101.5"},
                                {"dOpen", "100"},
                                {"dVolume", "12.5"},
                                {"ActualVolume", "1250000"},
                                {"d4DMAdays", "0"},
                                {"d5DMADays", "2"},
                                {"d5DHMADays", "4"},
                                {"d20DMADays", "0"},
                                {"dCP", "0"},
                                {"dYCinC", "True"},
                                {"dYCC", "False"},
                                {"dClose", "7"},
                                {"xHighTime", "2"},
                                {"wxVOL", "20"},
                                {"wVolume", "23"},
                                {"wClose", "95"},
                                {"wOPPerc", "12.78"},
                                {"YearHigh(3)", "498"},
                                {"YearLows", ""},
                                {"MonthLow(2)", "7"},
                                {"Age", "12"},
                                {"OpenCrossTime", "915"}});
    EXPECT_FALSE(scripts.Item("XYZ").inBan);
    EXPECT_TRUE(scripts.Item("BAN").inBan);

    suite.config.Files123Date = 19000;
    Script& abc = scripts.Item("ABC");
    abc.dOpen = 100, abc.dHigh = 105.5, abc.dLow = 99.25, abc.Price = 104, abc.dVolume = 3.456;
    EXPECT_EQ(abc.dRow(), "19000,100.00,105.50,99.25,104.00,3.46");
    EXPECT_EQ(abc.wRow(), "19000,90.00,110.00,80.00,104.00,23.00");
}

TEST_F(Loading, ListsHoldWholeNames)
{
    write("fire/dtessap", "SBI,1\r\nSBIN,1\r\nACC,1\r\n^NIFTY,1\r\n");
    ASSERT_TRUE(scripts.LoadFiles()); // without any list file
    EXPECT_TRUE(scripts.Item("ACC").inFuture);
    EXPECT_TRUE(scripts.Item("SBIN").inBank);
    EXPECT_FALSE(scripts.Item("SBI").inBank);
    EXPECT_EQ(scripts.Item("^NIFTY").mControlID, 9);

    write("fire/futures.txt", "old\r\n|SBIN|^NIFTY|\r\n|SBI\r\n");
    write("fox/favorites.txt", "|ACC|SBI|\r\n");
    ASSERT_TRUE(scripts.LoadFiles());
    std::string flags;
    for (const Script& record : scripts) {
        for (bool flag : {record.inFuture, record.inNifty, record.inBank, record.inFavorite})
            flags += flag ? '1' : '0';
        flags += ' ';
    }
    EXPECT_EQ(flags, "0101 1000 0001 1000 ");
    scripts.MakeAllUnFavorite();
    EXPECT_FALSE(scripts.Item("ACC").inFavorite);
}

TEST_F(Loading, AReloadKeepsTheRecordsThatAreInUse)
{
    write("fire/dtessap", "OLD,1\r\nABC,2\r\n");
    ASSERT_TRUE(scripts.LoadFiles());
    Script& abc = scripts.Item("ABC");
    Script& old = scripts.Item("OLD");
    abc.HiBC = 3;
    abc.BackFill("1'1'1'1'1");

    write("fire/dtessap", "NEW,5\r\nABC,6\r\n");
    ASSERT_TRUE(scripts.LoadFiles());
    EXPECT_EQ(&scripts.Item("ABC"), &abc);
    EXPECT_EQ(&scripts.Item(2), &abc);
    check(abc, {{"Price", "6"}, {"xPrice", "6"}, {"HiBC", "0"}, {"LastMin", "0"}, {"Prices(1)", "0"}});
    EXPECT_EQ(old.Price, 1);
    EXPECT_FALSE(scripts.Exists("OLD"));

    write("fire/dtessap", "");
    EXPECT_FALSE(scripts.LoadFiles());
    EXPECT_FALSE(scripts.LoadFiles(folder / "missing"));
    EXPECT_EQ(scripts.ScriptNames(), "'NEW'ABC'"); // The list that works stays.

    write("fire/dtessap", "OLD,7\r\nABC,8\r\n");
    ASSERT_TRUE(scripts.LoadFiles("", "", "OLD"));
    EXPECT_EQ(scripts.ScriptNames(), "'OLD'");
    EXPECT_EQ(old.Price, 7); // It came back, into the same record.

    ASSERT_TRUE(scripts.LoadFiles("", "", "", true, true));
    EXPECT_EQ(scripts.Item("ABC").Price, 0);
    EXPECT_EQ(scripts.Item("ABC").YahooName, "ABC.NS");
}

TEST_F(Loading, TheCollectionFindsItsRecords)
{
    Script& abc = scripts.Add("ABC", "ABC");
    scripts.Add("XYZ", "");
    EXPECT_EQ(&scripts.Item("abc"), &abc);
    EXPECT_TRUE(scripts.Exists("ABC"));
    EXPECT_FALSE(scripts.Exists("abc"));
    EXPECT_FALSE(scripts.Exists(""));
    EXPECT_EQ(scripts.Item(2).iName, "XYZ");
    EXPECT_THROW(scripts.Item("XYZ"), Error);
    EXPECT_THROW(scripts.Item(3), Error);
    EXPECT_THROW(scripts.Add("abc", "abc"), Error);
    EXPECT_EQ(scripts.Count(), 2);
    scripts.Remove(1);
    EXPECT_THROW(scripts.Remove("ABC"), Error);
    EXPECT_EQ(scripts.Count(), 1);
    EXPECT_EQ(abc.iName, "ABC");
}

TEST_F(Loading, NamesAtOutsideServices)
{
    write("fire/Join.ini", "[Settings]\r\nM&M=NSE:M&M:x\r\nEMPTY=\r\nBARE=BSE\r\n[YAHOO]\r\nBARE=B.BO\r\n");
    const struct {
        const char *name, *exchange, *google, *yahoo;
    } cases[] = {{"M&M", "NSE", "M%26M", "M%26M.NS"},
                 {"EMPTY", "NSE", "EMPTY", "EMPTY.NS"},
                 {"OTHER", "NSE", "OTHER", "OTHER.NS"},
                 {"BARE", "BSE", "", "B.BO"}};
    for (const auto& row : cases) {
        Script& record = add(row.name);
        scripts.SetGoogleNameExchange(record);
        EXPECT_EQ(record.GoogleExchange, row.exchange);
        EXPECT_EQ(record.GoogleName, row.google);
        EXPECT_EQ(record.YahooName, row.yahoo);
    }
}

TEST_F(Loading, PrimesAreReadUpToTheFirstEmptyLine)
{
    const Script& record = add("ABC");
    check(record, {{"Prime(2)", "False"}});
    write("fire/primes.txt", "2\r\n2\r\nx\r\n17\r\n\r\n19\r\n");
    scripts.LoadPrimes();
    EXPECT_EQ(scripts.PrimeSeries().size(), 2u);
    check(record, {{"Prime(2)", "True"}, {"Prime(17.9)", "True"}, {"Prime(-17)", "False"}, {"Prime(19)", "False"}});
}

TEST_F(Loading, FormulasFindEveryNameOnce)
{
    std::map<std::string, int> names;
    for (const expression::Member& member : Script::formulaClass().members)
        ++names[text::lower(member.name)];
    for (const auto& [name, count] : names)
        EXPECT_EQ(count, 1) << name;
}

TEST_F(Loading, DamagedFilesAreToldFromUnusualOnes)
{
    const server::Market market(20250);
    const std::string daily = server::dailyFile(market, 20250, server::Edition::morning);
    const std::string weekly = server::weeklyFile(market, 20250, server::Edition::morning);
    /// Without the lines whose index `drops` takes.
    const auto without = [](const std::string& text, auto drops) {
        std::string rest;
        int index = 0;
        for (std::string_view line : files::linesIn(text, files::EmptyLines::skip))
            if (!drops(index++))
                rest.append(line).append("\r\n");
        return rest;
    };
    const auto first = [&](const std::string& text, int count) {
        return without(text, [count](int index) { return index >= count; });
    };
    const auto cut = [](const std::string& text, std::size_t bytes) { return text.substr(0, text.size() - bytes); };

    write("fire/dtessap", daily);
    write("fire/wtessap", first(weekly, 505));
    ASSERT_TRUE(scripts.LoadFiles());
    scripts.Item("SBIN").Refresh(1.0 / 3);

    struct Case {
        const char* name;
        std::string daily, weekly;
        bool whole;
    };
    const Case cases[] = {
        {"the server's, with a young stock and one that never traded", daily, weekly, true},
        {"saved during the day", written(&Script::dailyFilesRow), written(&Script::weeklyFilesRow), true},
        {"a list that has shrunk", first(daily, 1), first(weekly, 1), true},
        {"new listings without a week", daily, first(weekly, 505), true},
        {"weeks of stocks that have left", without(daily, [](int index) { return index % 4 == 0; }), weekly, true},
        {"no end to the last line", cut(daily, 2), cut(weekly, 2), true},
        {"half the days", first(daily, 255), weekly, false},
        {"most of the weeks", daily, first(weekly, 450), false},
        {"the second half of the weeks", daily, without(weekly, [](int index) { return index < 255; }), false},
        {"cut in the last stock", cut(daily, 300), weekly, false},
        {"cut in a last field", daily, cut(first(weekly, 508), 10), false},
        {"a block of zeros", std::string(daily).replace(20000, 100, 100, '\0'), weekly, false},
        {"no weeks", daily, "", false},
        {"an error page", "<html>Busy</html>\r\n", weekly, false},
    };
    for (const Case& each : cases)
        EXPECT_EQ(datafiles::areWhole(each.daily, each.weekly), each.whole) << each.name;
}
