#include <cmath>

#include "shared/pricefiles/tables/test/Tables.h"

namespace {

struct Computing : testing::Test, Tables {
    static void expectEqual(double value, std::string_view expected, const std::string& where)
    {
        EXPECT_NEAR(value, text::leadingNumber(expected), 1e-6) << where;
    }
    static void expectEqual(const std::string& value, std::string_view expected, const std::string& where)
    {
        EXPECT_EQ(value, expected) << where;
    }
    /// Every column: those of the sheet with its values, all others but the bar itself empty.
    static void expectSheet(const CRows& table, const Sheet& sheet)
    {
        ASSERT_EQ(table.Count(), static_cast<int>(sheet.rows.size()));
        for (int position = 1; position <= table.Count(); ++position) {
            const CRow& row = table.Item(position);
            const auto& values = sheet.rows[static_cast<std::size_t>(position - 1)];
            const auto expect = [&](std::string_view name, CRow::Part part, const auto& value) {
                const auto at = std::find(sheet.names.begin(), sheet.names.end(), name) - sheet.names.begin();
                const bool listed = at < std::ssize(sheet.names);
                if (listed || part != CRow::bar)
                    expectEqual(value, listed ? values[static_cast<std::size_t>(at)] : "",
                                std::string(name) + " of row " + std::to_string(position) +
                                    (listed ? "" : ", which this sheet in Sheet.h doesn't have"));
            };
#define COLUMN(name, type, form, part) expect(#name, CRow::part, row.name);
#include "shared/pricefiles/tables/columns.def"
#undef COLUMN
        }
    }
};

}

TEST_F(Computing, EveryColumnOfEveryProfileAgreesWithTheSheets)
{
    write(bars());
    CRows full = table();
    full.LoadFile(priceFile, 500, true);
    expectSheet(full, Sheet(sheets::full));

    CRows averages = table();
    averages.LoadFile2(priceFile, 500);
    expectSheet(averages, Sheet(sheets::averages));

    CRows calls = table();
    calls.LoadFile3(priceFile, 500);
    expectSheet(calls, Sheet(sheets::calls));
}

TEST_F(Computing, UnusualStocksAndParametersGiveSoundValues)
{
    CRows rows = table();
    rows.tp.i5EMA = rows.tp.iK = 0; // their defaults
    rows.tp.i9EMA = -1;
    rows.tp.iD = 100; // more than there are rows
    for (int day = 1; day <= 40; ++day) {
        const int price = 200000 + day % 2 * 1000;
        rows.LoadRow(std::to_string(20000 + day) + "," + std::to_string(price) + ",202000,200000," +
                     std::to_string(price) + ",9000000000");
    }
    const CRow& row = rows.Item(1);
    EXPECT_EQ(row.iFK, 0);
    EXPECT_EQ(rows.Item(2).iFK, 50);
    EXPECT_EQ(row.iSK, 25); // of the 26 rows that have one
    EXPECT_EQ(row.iMFI, 50);
    EXPECT_NEAR(row.i5EMA, 200400, 1);
    EXPECT_NEAR(row.iSignal, 0, 100);
    CRow whole = rows.withLongAverages(1);
    whole.parts = ~0; // also those for which the table is too short
    for (const expression::Member& column : CRow::formulaClass().members)
        EXPECT_TRUE(!column.number || std::isfinite(column.number(&whole))) << column.name;
}

TEST_F(Computing, StatesAreCountedBackFromTheNewestRow)
{
    CRows rows = table();
    for (int i = 0; i < 120; ++i) {
        CRow& row = rows.Add(0);
        row.iCall = i < 5 ? "Sell" : "Buy";
        row.iMACD = i == 0 ? 0 : -0.5;
        row.iSK = i < 7 ? 50 : 49.9;
    }
    rows.CalcP();
    EXPECT_EQ(std::vector({rows.call_, rows.macd, rows.sk, rows.RSI}), std::vector({5, 1, 7, 99}));
    while (rows.Count() > 3)
        rows.Remove(4);
    rows.CalcP();
    EXPECT_EQ(rows.call_, 3);
}

TEST_F(Computing, TheCallPriceVarianceIsKeptForEachStockAndInterval)
{
    files::replace(suite.config.foxDir() + "CPVar", "[Settings]\r\nM&M.100.Buy=12.5\r\nM&M.100.Sell=7 Rs\r\n");
    CRows rows = table();
    rows.tp.iMinutes = 100;
    rows.SetCPVar("M&M");
    EXPECT_EQ(std::pair(rows.buyCPVariance(), rows.sellCPVariance()), std::pair(12.5, 7.0));
    rows.tp.iMinutes = 5;
    rows.SetCPVar("M&M");
    EXPECT_EQ(rows.buyCPVariance(), 0);
}
