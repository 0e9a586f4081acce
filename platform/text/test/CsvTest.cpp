#include "platform/text/Csv.h"

#include <gtest/gtest.h>

TEST(Csv, ReadsQuotedAndBareFields)
{
    const std::pair<std::string_view, std::vector<text::CsvRow>> cases[] = {
        {"", {}},
        {"a, b ,\r\n\r\nc", {{"a", "b", ""}, {}, {"c"}}},
        {"\"1,234.5\", \"x\",\"\"\n", {{"1,234.5", "x", ""}}},
        {"\"two\nlines\",\"say \"\"no\"\"\"", {{"two\nlines", "say \"no\""}}},
        {"5\" disk,b", {{"5\" disk", "b"}}},
        {"a,\"cut off", {{"a", "cut off"}}},
    };
    for (const auto& [csv, rows] : cases)
        EXPECT_EQ(text::csvRows(csv), rows) << csv;
}
