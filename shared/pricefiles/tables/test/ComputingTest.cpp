#include <set>

#include "shared/pricefiles/tables/test/Tables.h"

namespace {

struct Computing : testing::Test, Tables {
    /// Every column: those of the sheet with its values, all others empty.
    static void expectSheet(const CRows& table, const Sheet& sheet)
    {
        ASSERT_EQ(table.Count(), static_cast<int>(sheet.rows.size()));
        const std::set<std::string_view> bar = {"idate", "iopen", "ihigh", "ilow", "iclose", "ivolume"};
        for (int position = 1; position <= table.Count(); ++position) {
            const CRow& row = table.Item(position);
            const auto& expected = sheet.rows[static_cast<std::size_t>(position - 1)];
            for (const expression::Member& column : CRow::formulaClass().members) {
                const auto at = std::find(sheet.names.begin(), sheet.names.end(), column.name) - sheet.names.begin();
                const bool listed = at < std::ssize(sheet.names);
                if (column.isFunction || column.name == "i520EMA" || (!listed && bar.contains(column.name)))
                    continue;
                const std::string_view text = listed ? expected[static_cast<std::size_t>(at)] : "";
                const std::string where = std::string(column.name) + " of row " + std::to_string(position);
                if (column.number)
                    EXPECT_NEAR(column.number(&row), text::leadingNumber(text), 1e-6) << where;
                else
                    EXPECT_EQ(column.call(&row, {}).toText(), text) << where;
            }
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
