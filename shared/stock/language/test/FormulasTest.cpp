#include "shared/stock/language/Formulas.h"

#include "testing/Exchange.h"

namespace {

struct Day : Exchange {
    Script& stock = add("SBIN");
    Day()
    {
        stock.Price = 104;
        stock.dClose = 103;
        stock.DayCloses = "103'101'102'100";
        stock.DayOpens = "100'102'101'101";
        stock.loadHistory();
    }
};

TEST(Formulas, evaluateTheRecordThatTheyAreGiven)
{
    Day day;
    Script& other = day.add("^NIFTY");
    other.Price = 50;
    check(day.stock, {
                         {"Price", "104"},
                         {"s.price > dClose", "True"},
                         {"Price / 8", "13"},
                         {"rsi(14) And Nothing", "Error"},
                         {"Price / (dClose - 103)", "Error"},
                     });
    for (int i = 0; i < 2; ++i) { // also when it is compiled already
        EXPECT_TRUE(day.stock.ExecuteSQL("Price > 100"));
        EXPECT_FALSE(other.ExecuteSQL("Price > 100"));
        EXPECT_TRUE(other.ExecuteSQL("Price"));
        EXPECT_THROW(other.ExecuteSQL("iName"), Error);
        EXPECT_THROW(other.ExecuteSQL("Null"), Error);
    }
}

TEST(Formulas, anUnknownWordIsNamed)
{
    Day day;
    for (int i = 0; i < 2; ++i) {
        try {
            day.stock.ExecuteSQL(day.scripts.FormatScript("Price > 5Call"));
            ADD_FAILURE();
        } catch (const expression::FormulaError& error) {
            EXPECT_EQ(error.number(), errors::undefinedName);
            EXPECT_EQ(error.place(), 9u);
            EXPECT_TRUE(text::contains(error.description(), "5dCall")) << error.description();
        }
    }
}

TEST(Formulas, theAdministratorsWordsFollowTheFlag)
{
    Day day;
    EXPECT_EQ(day.scripts.FormatScript("5Call"), " 5dCall");
    day.suite.config.AdminUser = true;
    EXPECT_EQ(day.scripts.FormatScript("5Call"), " i5Call");
    day.suite.config.AdminUser = false;
    EXPECT_EQ(day.scripts.FormatScript("5Call"), " 5dCall");
}

TEST(Formulas, ScriptExistsGoesThroughThePeriods)
{
    // Closes 104 (today's price), 103, 101, 102, 100 against opens.
    Day day;
    day.stock.dOpen = 105;
    check(day.stock, {
                         {"ScriptExists(\"DayClose( ??? ) > DayOpen( ??? )\", 1, 3)", "True"}, // day 2
                         {"ScriptExists(\"DayClose( ??? ) > DayOpen( ??? )\", 3, 3)", "False"},
                         {"ScriptExists(\"DayClose( ??? ) > DayOpen( ??? )\", 1, 2, True)", "False"},
                         {"ScriptExists(\"DayClose( ??? ) > 100\", 1, 4, True)", "True"},
                         {"ScriptExists(\"DayClose( ??? ) > 100\", 5, 1, True)", "False"},
                         {"ScriptExists(\"??? = 3\", 3)", "True"},
                         {"ScriptExists(\"True\", 0)", "False"},
                         {"ScriptExists(\"True\", 0, 0, True)", "False"},
                         {"ScriptExists(\"Nothing = ???\", 1, 3)", "Error"},
                         {"ScriptExists(\"True\", 1, 40000)", "Error"},
                         {"ScriptExists(\"ScriptExists(\"\"True\"\", 1)\", 1)", "Error"},
                         {"ScriptExists(\"True\", 1)", "True"}, // and the error has left no trace
                     });
}

}
