#include "platform/text/Dates.h"

#include <gtest/gtest.h>

namespace {

using text::moment;

TEST(Dates, CountsWholeUnitsFrom1970)
{
    const Moment when = moment(2026, 11, 16, 15, 29, 59) + std::chrono::milliseconds(999);
    EXPECT_EQ(text::days(when), 20773);
    EXPECT_EQ(text::weeks(when), 2967);
    EXPECT_EQ(text::months(when), 56 * 12 + 10);
    EXPECT_EQ(text::minutes(when), 20773 * 1440 + 929);
    EXPECT_EQ(text::seconds(when), (20773 * 1440 + 929) * 60 + 59);
    EXPECT_EQ(text::fromDays(19723), moment(2024, 1, 1));
    EXPECT_EQ(text::fromMinutes(text::minutes(when)), moment(2026, 11, 16, 15, 29));
    EXPECT_EQ(text::weekday(when), 2);

    const Moment before = moment(1969, 12, 31, 23, 59, 59);
    EXPECT_EQ(text::days(before), -1);
    EXPECT_EQ(text::minutes(before), -1);
    EXPECT_EQ(text::months(before), -1);
    EXPECT_EQ(text::hour(before), 23);
    EXPECT_EQ(moment(2026, 14, 0), moment(2027, 1, 31));
}

TEST(Dates, WritesPatterns)
{
    const Moment morning = moment(2026, 11, 6, 9, 5, 7), noon = moment(2026, 11, 16, 12, 0),
                 night = moment(2024, 2, 29);
    struct Case {
        Moment when;
        std::string_view pattern, text;
    };
    const Case cases[] = {
        {morning, "dd.mm.yyyy", "06.11.2026"},
        {morning, "DD-MMM-YYYY", "06-Nov-2026"},
        {noon, "dddd dd-MMM-YYYY", "Monday 16-Nov-2026"},
        {morning, "dddd, mmmm dd yyyy hh:mm:ss AMPM", "Friday, November 06 2026 09:05:07 AM"},
        {noon, "hh:mm AMPM", "12:00 PM"},
        {night, "hh:mmampm", "12:00AM"},
        {morning, "dd-MMM h:mmAMPM", "06-Nov 9:05AM"},
        {morning, "dd-mm-yyyy, hh:mm", "06-11-2026, 09:05"},
        {morning, "YYYYMMDDHHMMSS", "20261106090507"},
        {morning, "DDMMYYHHNN", "0611260905"},
        {morning, "hhmm", "0905"},
        {morning, "HH:MM", "09:05"},
        {morning, "mm:ss", "05:07"},
        {morning, "hh:mm dd.mm", "09:05 06.11"},
        {morning, "mmm-yy", "Nov-26"},
        {morning, "dd-MON-YYYY hh:mm:ss", "06-Nov-2026 09:05:07"},
        {morning, "ddd d/m/yy", "Fri 6/11/26"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(text::format(c.when, c.pattern), c.text);
}

TEST(Dates, ReadsWhatItWrote)
{
    const Moment when = moment(2026, 11, 16, 15, 29, 58);
    for (const std::string_view pattern :
         {"yyyymmddhhmmss", "dddd, mmmm dd yyyy hh:mm:ss AMPM", "ss:nn:hh d-mmm-yy", "YYYY/MM/DD h:mm:ssAMPM"})
        EXPECT_EQ(text::date(text::format(when, pattern), pattern), when) << pattern;
    EXPECT_EQ(text::date("12:05 AM", "hh:mm AMPM"), moment(1970, 1, 1, 0, 5));

    const std::pair<std::string_view, std::string_view> refused[] = {
        {"29.02.2026", "dd.mm.yyyy"},
        {"01.13.2026", "dd.mm.yyyy"},
        {"1.12.2026", "dd.mm.yyyy"},
        {"01.12.2026 ", "dd.mm.yyyy"},
        {"01.12.", "dd.mm.yyyy"},
        {"01-Foo-2026", "dd-mmm-yyyy"},
        {"24:00", "hh:mm"},
        {"13:00 PM", "hh:mm AMPM"},
        {"", "yyyy"},
    };
    for (const auto& [text, pattern] : refused)
        EXPECT_EQ(text::date(text, pattern), std::nullopt) << text;
}

TEST(Dates, ReadsTheFormsOfFilesAndPages)
{
    const Moment day = moment(2026, 12, 4);
    for (const std::string_view text : {"2026-12-04", "04-Dec-2026", "4-DEC-26", "04.12.2026", "4/12/2026",
                                        " 2026/12/04 ", "04 December 2026", "4 Dec 2026 00:00"})
        EXPECT_EQ(text::date(text), day) << text;
    EXPECT_EQ(text::date("2026-12-04T15:29:58"), moment(2026, 12, 4, 15, 29, 58));
    EXPECT_EQ(text::date("04-Dec-2026 3:29 PM"), moment(2026, 12, 4, 15, 29));
    for (const std::string_view text : {"", "2026", "2026-12", "12/24/2026", "2026-02-30", "04-Dec-2026x",
                                        "04-Dec-2026 25:00", "04-Dec-2026 10", "04-12.2026", "Monday", "04-12-026"})
        EXPECT_EQ(text::date(text), std::nullopt) << text;
}

}
