#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "standins/charting/Quotations.h"
#include "testing/TestFolder.h"

namespace {

using testing::ElementsAre;
using testing::FieldsAre;

constexpr std::int64_t midnight = 20090 * 1440; // 2 January 2025
constexpr const char* minutes = "# by hand\r\n$FORMAT Ticker, Date_YMD, Time, Open, High, Low, Close, Volume\r\n";

struct Import : testing::Test {
    void import(const std::string& format, const std::string& rows)
    {
        files::replace(folder / "format", format);
        files::replace(folder / "rows", rows);
        quotations.import(folder / "rows", folder / "format");
    }

    TestFolder folder;
    charting::Quotations quotations{folder / "test.db"};
};

TEST_F(Import, SkipsTheFirstLineAddsTickersAndReplacesTheSameTime)
{
    import(minutes, "X,2025/01/02,09:15,1,1,1,1,1\r\nM&M,2025/01/02,09:17,5,6,4,5,7\r\nM&M,2025/01/02,09:16,1,2,1,2,3");
    import(minutes, "\r\nm&m,2025/01/02,09:17,5,8,4,7.5,9\r\n");
    EXPECT_THAT(quotations.tickers(), ElementsAre("M&M"));
    EXPECT_THAT(quotations.newest("M&M", 10),
                ElementsAre(FieldsAre(midnight + 556, 1, 2, 1, 2, 3), FieldsAre(midnight + 557, 5, 8, 4, 7.5, 9)));
}

TEST_F(Import, ObeysTheFormatFile)
{
    import("$FORMAT Date_YMD,Close,Ticker", "\n2025/01/02,7,ACC - D");
    EXPECT_THAT(quotations.tickers(), ElementsAre("ACC - D"));
    EXPECT_THAT(quotations.newest("ACC - D", 10), ElementsAre(FieldsAre(midnight, 7, 7, 7, 7, 0)));
    EXPECT_THROW(import("$FORMAT Ticker,Date_YMD,Close,Mood", ""), Error);
}

TEST_F(Import, ARowThatCantBeReadChangesNothing)
{
    for (const std::string bad : {"A,2025/02/30,09:16,1,1,1,1,1", "A,2025/01/02,09:16,1,1,1,x,1", "A,2025/01/02,09:1"})
        EXPECT_THROW(import(minutes, "\nA,2025/01/02,09:15,1,1,1,1,1\n" + bad), Error) << bad;
    EXPECT_THAT(quotations.tickers(), ElementsAre());
}

}
