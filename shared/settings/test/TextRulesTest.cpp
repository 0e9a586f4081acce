#include <gtest/gtest.h>

#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "testing/Installation.h"

namespace {

constexpr std::string_view key = "QZMTRXKWVB";

TEST(TextRules, SmallOnes)
{
    struct Case {
        std::string found, expected;
    };
    const Case cases[] = {
        {Common::URLEncode("M&M = 5%"), "M%26M%20%3D%205%25"},
        {Common::URLEncode("a\r\nb\nc-d"), "a%0D%0Ab\nc-d"},
        {Common::URLEncode("?$;,:^@<>~\"#/\\|[]\t+"), "%3F%24%3B%2C%3A%5E%40%3C%3E%7E%22%23%2F%5C%7C%5B%5D%09%2B"},
        {Common::SQLQuote(" it's\r\nso "), "'it''s - so'"},
        {Common::SQLQuote("  "), "''"},
        {Common::TrimLeadingLF("\nOK"), "OK"},
        {Common::TrimLeadingLF("\n\nOK"), "\nOK"},
        {Common::TrimLeadingLF("\r\nOK"), "\r\nOK"},
        {Common::TrimLeadingLF(""), ""},
        {Configuration::GetTradingViewName("^NIFTY"), "NIFTY"},
        {Configuration::GetTradingViewName("M&M"), "M_M"},
        {Configuration::GetTradingViewName("BAJAJ-AUTO"), "BAJAJ_AUTO"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(c.found, c.expected);

    EXPECT_TRUE(Common::ContainsText("Are You Sure?", "are you sure"));
    EXPECT_TRUE(Common::ContainsText("x", ""));
    EXPECT_FALSE(Common::ContainsText("", ""));
    EXPECT_EQ(Common::GetAlignment("center"), 2);
    EXPECT_EQ(Common::GetAlignment("LEFT"), 0);
    EXPECT_EQ(Common::GetAlignment(""), 1);
}

TEST(TextRules, MinuteOfTheTradingDay)
{
    const std::pair<int, int> cases[] = {{916, 1},  {959, 44}, {960, 0}, {1000, 45}, {1200, 165}, {1530, 375},
                                         {1531, 0}, {915, 0},  {0, 0},   {-5, 0},    {1060, 0},   {99999, 0}};
    for (auto [clockTime, minute] : cases)
        EXPECT_EQ(Common::MinuteIndex(clockTime), minute) << clockTime;
}

TEST(Scramble, AnyTextSurvives)
{
    for (std::string text : {"", "A", "BROWSEWEB|&&|1", "₹ 1,00,000 – é", "\r\n\t\x01"}) {
        std::string scrambled = Common::ScrambleText(text, key);
        EXPECT_EQ(scrambled.size(), text.size() * 3);
        EXPECT_EQ(scrambled.find_first_not_of(key), std::string::npos);
        EXPECT_EQ(Common::UnscrambleText(scrambled, key), text);
        EXPECT_EQ(Common::UnscrambleText(text::lower(scrambled), key), text);
    }
    EXPECT_EQ(Common::ScrambleText("A", key), "QKX");   // its code is 065
    EXPECT_EQ(Common::UnscrambleText("MTT", key), "é"); // 233, as 8-bit files hold it
}

TEST(Scramble, RefusesWhatWasNotScrambled)
{
    for (std::string text : {"Q?Q", "BBB" /* 999 */, "hello"})
        EXPECT_THROW(Common::UnscrambleText(text, key), Error) << text;
    EXPECT_THROW(Common::ScrambleText("A", "SHORT"), Error);
}

/// As the scanner writes a line: each character's code raised, filler before it, the filler's length behind, backwards.
std::string encoded(std::string text, int shift)
{
    for (char& letter : text)
        letter = static_cast<char>(letter + shift);
    std::size_t filler = 397 - text.size();
    std::string digits = std::to_string(1000 + filler).substr(1);
    std::string line = std::string(filler, '7') + text + digits;
    return std::string(line.rbegin(), line.rend());
}

TEST(Scramble, SmartAlertLines)
{
    Installation installation;
    Suite suite(installation.root(), installation.clock);
    int shift = text::wholeInt(text::strictNumber(defaults::LineShift.value));
    for (std::string text : {std::string(), std::string("ACC~~~1,234.50~~~up"), std::string(397, 'x')})
        EXPECT_EQ(suite.common.DecodeText(encoded(text, shift)), text);
    for (std::string line : {"", "12", "abc", "999xx"})
        EXPECT_THROW(suite.common.DecodeText(line), Error) << line;
}

TEST(Scramble, LiveFeed)
{
    struct Case {
        std::string text, key, plain;
    };
    const Case cases[] = {
        {"ab''c'''d", "", "ab''c'''d"},
        {"~M''M'bcd.ab", "abcdefghij;", "~M&M'123.01"},
        {"x'''''y", "abcdefghij;", "x^&y"},
        {"a~c", "a~c", "0~2"}, // a separator in the key stands for itself
        {"b1", "1b", "10"},
        {"klm", "abcdefghijkl", ".lm"}, // only eleven letters count
    };
    for (const Case& c : cases)
        EXPECT_EQ(Common::UnscrambleQuotes(c.text, c.key), c.plain) << c.text;
}

}
