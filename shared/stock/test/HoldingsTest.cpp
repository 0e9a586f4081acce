#include "shared/stock/Holdings.h"

#include <gtest/gtest.h>

TEST(Holdings, AreFoundInEveryLayoutOfTheExport)
{
    const std::vector<Holding> expected{{"ABC-BE", 1093.25, -2.2}};
    for (const char* csv : {
             R"("Instrument","Qty.","Avg. cost","LTP","Cur. val","P&L","Net chg.","Day chg."
"ABC-BE","5","800","1,093.25","5466.25","1466.25","36.6","-2.2")",
             R"("Instrument","Qty.","Avg. cost","LTP","Invested","Cur. val","P&L","Net chg.","Day chg.",""
"ABC-BE",5,800,1093.25,4000,5466.25,1466.25,36.6,-2.2,"")",
             "a,b,c,d,e,f,g,h\r\nCUT,5\r\nABC-BE,5,800,1093.25,0,0,0,-2.2\r\nNONE,5,800,-,0,0,0,0\r\n\r\nLATE,1,1,1,1,"
             "1,1,1",
         })
        EXPECT_EQ(holdingsIn(csv), expected) << csv;
    EXPECT_TRUE(holdingsIn("").empty());
}
