#include "platform/text/Text.h"

#include <unordered_map>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;

TEST(Text, SplitsAndFindsPieces)
{
    EXPECT_THAT(text::split("a|b|", "|"), ElementsAre("a", "b", ""));
    EXPECT_THAT(text::split("a~~~b~~c", "~~~"), ElementsAre("a", "b~~c"));
    EXPECT_THAT(text::split("", "|"), ElementsAre());
    EXPECT_THAT(text::split("a", ""), ElementsAre("a"));
    EXPECT_EQ(text::piece("a|b|", '|', 0), "a");
    EXPECT_EQ(text::piece("a|b|", '|', 1), "b");
    EXPECT_EQ(text::piece("a|b|", '|', 2), "");
    EXPECT_EQ(text::piece("a|b|", '|', 3), "");
    EXPECT_EQ(text::piece("a|b|", '|', -1), "");
}

TEST(Text, ReplacesEveryOccurrenceOnce)
{
    EXPECT_EQ(text::replace("aaa", "a", "aa"), "aaaaaa");
    EXPECT_EQ(text::replace("a", "", "x"), "a");
    EXPECT_EQ(text::replaceNoCase("Close > CLOSE1 And close", "close", "p"), "p > p1 And p");
    EXPECT_TRUE(text::containsNoCase("Buy MACD", "macd"));
    EXPECT_FALSE(text::containsNoCase("Buy", "buys"));
}

TEST(Text, MapsIgnoreTheCaseOfAsciiLettersOnly)
{
    std::unordered_map<std::string, int, text::NoCaseHash, text::NoCaseEqual> map{{"Previous_52WH%", 1}, {"@", 2}};
    EXPECT_TRUE(map.contains(std::string_view("previous_52wh%")));
    EXPECT_FALSE(map.contains(std::string_view("previous_52wh_")));
    EXPECT_FALSE(map.contains(std::string_view("`")));
}

TEST(Text, BytesAreUtf8OrWindows1252)
{
    EXPECT_EQ(text::decode("\xEF\xBB\xBF₹ 5"), "₹ 5");
    EXPECT_EQ(text::decode("Brackmoor\x99 \x80 caf\xE9"), "Brackmoor™ € café");
    for (const std::string_view valid : {"", "ascii only, longer than a word", "é€😀", "0123456é"})
        EXPECT_TRUE(text::isUtf8(valid)) << valid;
    for (const std::string_view invalid :
         {"\x80", "\xC0\x80", "\xE2\x82", "\xED\xA0\x80", "\xF4\x90\x80\x80", "\xE0\x80\x80", "0123456\xE2 ", "\xFF"})
        EXPECT_FALSE(text::isUtf8(invalid));
}

}
