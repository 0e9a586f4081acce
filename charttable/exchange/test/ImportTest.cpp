#include "charttable/exchange/test/EndOfDayFixture.h"
#include "platform/text/Numbers.h"

namespace {

using events::runToEnd;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

const std::string cashHeading =
    "SYMBOL, SERIES, DATE1, PREV_CLOSE, OPEN_PRICE, HIGH_PRICE, LOW_PRICE, LAST_PRICE, "
    "CLOSE_PRICE, AVG_PRICE, TTL_TRD_QNTY, TURNOVER_LACS, NO_OF_TRADES, DELIV_QTY, DELIV_PER\n";
const std::string fnoHeading = "INSTRUMENT,SYMBOL,EXPIRY_DT,STRIKE_PR,OPTION_TYP,OPEN,HIGH,LOW,CLOSE,SETTLE_PR,"
                               "CONTRACTS,VAL_INLAKH,OPEN_INT,CHG_IN_OI,TIMESTAMP,\n";
const std::string contracts = fnoHeading +
                              "FUTIDX,NIFTY,26-Jun-2025,0,XX,10,12.5,9,11,11,7,1,1500,500,11-JUN-2025,\n"
                              "FUTIDX,NIFTY,31-Jul-2025,0,XX,0,0,0,11.5,11,0,0,1500,1500,11-JUN-2025,\n"
                              "FUTIDX,NIFTY,28-Aug-2025,0,XX,1,1,1,1,1,1,1,3000000000,-1000000000,11-JUN-2025,\n"
                              "FUTIDX,FINNIFTY,24-Jun-2025,0,XX,2,2,2,2,2,2,2,0,0,11-JUN-2025,\n"
                              "FUTSTK,m&m,26-JUN-2025,0,XX,3,3,3,3,3,3,3,10,0,11-JUN-2025,\n"
                              "OPTIDX,BANKNIFTY,12-Jun-2025,55000,CE,4,4,4,4,4,4,4,4,4,11-JUN-2025,\n"
                              "OPTIDX,BANKNIFTY,31-Jul-2025,55000,PE,5,6,4,5.5,5,8,5,90,5,11-JUN-2025,\n";

std::string cashLine(const std::string& name, const std::string& series = "EQ", const std::string& delivery = "6789",
                     const std::string& date = "11-Jun-2025")
{
    return name + ", " + series + ", " + date +
           ", 100.50, 101, 105.256, 99.9, 104, 104.25, 102.3, 12345, 128.7, 456, " + delivery + ", 55.01\n";
}

struct Import : EndOfDayFixture {
    Rows names() { return query("SELECT iname, idate - 20250 FROM EQ ORDER BY idate, iname"); }
    const std::string cash = fire + "sec_bhavdata_full_11062025.csv", fno = fire + "fo11JUN2025bhav.csv";
    const charttable::GetBhavCopies::Status quiet = [](std::string_view) {};
};

TEST_F(Import, TheCashFileReplacesTheDaysStocks)
{
    addRow("GONE", day);
    addRow("^FINNIFTY", day);
    addRow("GONE", day - 1);
    files::replace(cash, cashHeading + cashLine("ABC") + cashLine("D'X", "BE", "-") +
                             cashLine("BIG", "SM", "3000000000") + cashLine("BOND", "GS") + cashLine("SMALL", "eq") +
                             "\n" + cashLine("BELOW"));
    for (int times = 0; times < 2; ++times) {
        copies.ImportCashCopy(day, fire);
        EXPECT_THAT(query("SELECT iname, idv FROM EQ WHERE idate = 20250 ORDER BY iname"),
                    ElementsAre("^FINNIFTY|", "ABC|6789", "BIG|2147483647", "D'X|0"));
    }
    EXPECT_THAT(
        query("SELECT * FROM EQ WHERE iname = 'abc'"),
        ElementsAre("ABC|EQ|101|105.26|99.9|104.25|104|100.5|12345|128.7|2025-06-11|456||6789|20250|2893|665|25||"
                    "12345|6789|0"));
    EXPECT_EQ(names().front(), "GONE|-1");
}

TEST_F(Import, AHolidaysFileReplacesTheDayThatItHolds)
{
    addRow("ABC", day - 1);
    files::replace(cash, cashHeading + cashLine("ABC", "EQ", "1", "10-Jun-2025"));
    copies.ImportCashCopy(day, fire);
    EXPECT_THAT(query("SELECT iname, idate, iclose FROM EQ"), ElementsAre("ABC|20249|104.25"));
}

TEST_F(Import, ABrokenFileLeavesTheDayEvenAfterYesDelete)
{
    addRow("KEPT", day);
    const std::string whole = cashHeading + cashLine("ABC") + cashLine("DEF");
    EXPECT_THROW(copies.importDay(day, fire, {true, true, false}, quiet), Error);
    EXPECT_THROW(copies.importDay(day, fire, {true, false, true}, quiet), Error);
    for (const std::string& broken :
         {std::string(), cashHeading, std::string("<html>Busy</html>\n"), whole.substr(0, whole.size() - 3),
          whole.substr(0, whole.size() - 40) + "\n", whole + cashLine("X", "EQ", "many"),
          whole + cashLine("X", "EQ", "1", "31-Jun-2025"), cashHeading + "ABC, EQ, 11-Jun-2025\n" + cashLine("DEF")}) {
        files::replace(cash, broken);
        EXPECT_THROW(copies.importDay(day, fire, {true, true, false}, quiet), Error) << broken;
        EXPECT_THAT(names(), ElementsAre("KEPT|0")) << broken;
    }
    files::replace(cash, whole);
    EXPECT_THROW(copies.importDay(day, fire, {true, true, true}, quiet), Error); // no F&O file: the stocks stay
    EXPECT_THAT(names(), ElementsAre("ABC|0", "DEF|0"));
}

TEST_F(Import, TheFuturesOfOneDay)
{
    query("INSERT INTO FNO (iname) VALUES ('OLD')");
    files::replace(fno, contracts.substr(0, contracts.size() - 9));
    EXPECT_THROW(copies.ImportFnOBhavcopy(day, fire, "FNO"), Error);
    EXPECT_THAT(query("SELECT iname FROM FNO"), ElementsAre("OLD"));

    files::replace(fno, contracts);
    EXPECT_THROW(copies.ImportFnOBhavcopy(day, fire, "FNO\" WHERE 1 --"), Error);
    addRow("SHARE", day);
    copies.importDay(day, fire, {.deleteFirst = true}, quiet);
    copies.importDay(day, fire, {.deleteFirst = true, .fno = true}, quiet);
    EXPECT_THAT(names(), ElementsAre("SHARE|0"));
    EXPECT_THAT(query("SELECT * FROM FNO"),
                ElementsAre("^NIFTY|20265|10|12.5|9|11|1500|50|20250", "^NIFTY|20300|0|0|0|11.5|1500|0|20250",
                            "^NIFTY|20328|1|1|1|1|2147483647|-25|20250", "FINNIFTY|20263|2|2|2|2|0|0|20250",
                            "M&M|20265|3|3|3|3|10|0|20250"));
}

TEST_F(Import, TheBseFileGoesIntoADatabaseOfItsOwn)
{
    suite.common.WriteIniValue("nsedb", "fire/eq.mdb", "Settings");
    copies.ImportBSECashCopy(day, fire); // There is none yet.
    files::replaceLines(fire + "EQ110625.CSV",
                        {"SC_CODE,SC_NAME,SC_GROUP,SC_TYPE,OPEN,HIGH,LOW,CLOSE,LAST,PREVCLOSE,NO_TRADES,NO_OF_SHRS,"
                         "NET_TURNOV,TDCLOINDI",
                         "500124,DR.RAO'S    ,A ,Q,1.00,4.00,0.50,2.00,3.00,1.50,7,80,900.00,",
                         "500125,NEW         ,A ,Q,1,1,1,1,1,,1,1,1,", "972885,BOND        ,F ,B,1,1,1,1,1,1,1,1,1,"});
    copies.ImportBSECashCopy(day, fire);
    EXPECT_THAT(query("SELECT * FROM Q"), IsEmpty());
    suite.common.WriteIniValue("ConnectionString", "DBQ=" + fire + "bse.mdb;", "Settings");
    EXPECT_THAT(query("SELECT * FROM Q"),
                ElementsAre("DR.RAO'S|A|1|4|0.5|2|3|1.5|80|900|2025-06-11|7||0|20250|2893|665|25|500124"));
    EXPECT_FALSE(files::exists(fire + "EQ110625.CSV"));
}

TEST_F(Import, TheYearGoesByDates)
{
    query(
        "INSERT INTO EQ (iname, idate, iyear, iopen, ihigh, ilow, iclose, iv) VALUES "
        "('A', 20250, 25, 5, 6, 4, 5.5, 100000), ('A', 20251, 25, 7, 9, 7, 8, 0), ('A', 20100, 25, 2, 3, 1, 3, 50000),"
        "('A', 20000, 24, 1, 99, 0.5, 1, 1), ('B', 20240, 25, 4, 4, 4, 4, 0), ('B', 20230, 25, 3, 3, 3, 3, 0)");
    copies.UpdateEQ3();
    copies.UpdateEQ3();
    EXPECT_THAT(query("SELECT * FROM EQ3 ORDER BY iName"), ElementsAre("A|2|9|1|5.5|1.5|25", "B|3|4|3|4|0|25"));
}

TEST_F(Import, IndexFilesFillTheGapAndTouchNoOtherRow)
{
    EXPECT_THROW(runToEnd(copies.ImportNSEIndexesEQ(quiet, false)), Error);
    addRow("^NIFTY", day - 5);
    addRow("^SENSEX", day);
    addRow("ABC", day);
    files::replace(fire + "ind_close_all_07062025.csv", // a Saturday
                   "Index Name,Index Date\n,,\n\nCNX Bank,07-06-2025,1,2,.5,1.5,-.25,-.3,-,-\n"
                   "Nifty Bank,07-06-2025,9,9,9,9,9,9,9,9\nNifty Next 50,07-06-2025,9,9,9,9,9,9,9,9\n");
    files::replace(fire + "ind_close_all_10062025.csv", "<html>what an earlier download left");
    server.fail("/public/nse/content/indices/ind_close_all_09062025.csv", server::Fault::errorPage());
    for (int times = 0; times < 2; ++times) {
        runToEnd(copies.ImportNSEIndexesEQ(quiet, false));
        EXPECT_THAT(names(), ElementsAre("^NIFTY|-5", "^BANKNIFTY|-4", "^BANKNIFTY|-1", "^NIFTY|-1", "^BANKNIFTY|0",
                                         "^NIFTY|0", "^SENSEX|0", "ABC|0"));
    }
    EXPECT_THAT(query("SELECT ilow, ilast, ixclose, ivolume FROM EQ WHERE idate = 20246"),
                ElementsAre("0.5|1.5|1.75|0"));
    EXPECT_THAT(query("SELECT ixclose FROM EQ WHERE idate = 20250 AND iname = '^NIFTY'"),
                ElementsAre(text::fromNumber(bar("^NIFTY", day - 1).close)));
    EXPECT_EQ(server.count("/public/nse/content/indices/ind_close_all_08062025.csv"), 0);
    EXPECT_FALSE(files::exists(fire + "ind_close_all_09062025.csv"));
}

TEST_F(Import, AnIndexHistoryRunsOnAcrossFiles)
{
    runToEnd(copies.ImportIndexData("^IT", quiet));
    files::makeFolder(fire + "import");
    runToEnd(copies.ImportIndexData("^IT", quiet));
    EXPECT_THAT(screen.boxes.at(0).text, HasSubstr("Add Index files"));
    EXPECT_THAT(screen.boxes.at(1).text, HasSubstr("historical_index_data.htm"));

    addRow("^IT", day);
    files::replace(fire + "import/a.csv", "Date\n\"10-Jun-2025\",\"  10\",\" 12\",\" 9\",\" 11\",\" -\",\" -\"\n");
    files::replace(fire + "import/b.csv", "Date\n11-Jun-2025,11,14,10,13,500,2.5\n");
    runToEnd(copies.ImportIndexData("^IT", quiet));
    EXPECT_THAT(query("SELECT iclose, ixclose, ivolume, ivalue FROM EQ ORDER BY idate"),
                ElementsAre("11|11|0|0", "13|11|500|2.5"));
}

struct Sensex : Import {
    Rows rows() { return query("SELECT idate2, iclose, ilast, ixclose FROM EQ WHERE idate2 > 0 ORDER BY idate"); }
    std::string close(std::int64_t on) const { return text::fromNumber(bar("^SENSEX", on).close); }
};

TEST_F(Sensex, APreparedFileComesFirst)
{
    const std::string path = fire + "^SENSEX2.txt", lines = "Date\n09-Jun-2025,1,1,1,5,0\n \n10-Jun-2025,1,1,1,6,0\n";
    files::replace(path, lines);
    EXPECT_FALSE(runToEnd(copies.GetBSESN())); // no row to go on from
    addRow("^SENSEX", day - 2);
    files::replace(path, lines + "11-Jun-2025,1,x,1,7,0\n");
    EXPECT_FALSE(runToEnd(copies.GetBSESN()));
    EXPECT_THAT(rows(), IsEmpty());
    files::replace(path, lines);
    EXPECT_TRUE(runToEnd(copies.GetBSESN()));
    EXPECT_THAT(rows(), ElementsAre("20250610|6||5"));
    EXPECT_FALSE(files::exists(path));
}

TEST_F(Sensex, ThePageGivesTheDaysCloseOnce)
{
    addRow("^SENSEX", day - 1);
    for (const std::int64_t newest : {day - 1, day}) {
        suite.config.DOxa123Date1 = newest;
        EXPECT_TRUE(runToEnd(copies.GetBSESN()));
        EXPECT_THAT(rows(), ElementsAre("20250611|" + close(day) + "|" + close(day) + "|" + close(day - 1)));
    }
    EXPECT_FALSE(files::exists(fire + "^SENSEX.txt"));
}

TEST_F(Sensex, TheChartServiceFillsALongerGap)
{
    addRow("^SENSEX", day - 2);
    server.fail("*", server::Fault::status(500));
    EXPECT_FALSE(runToEnd(copies.GetBSESN()));
    server.heal();
    suite.config.ServerTime = day * 1440 + 15 * 60;
    EXPECT_TRUE(runToEnd(copies.GetBSESN()));
    EXPECT_EQ(rows().size(), 1u) << "not the running day";
    suite.config.ServerTime += 60;
    EXPECT_TRUE(runToEnd(copies.GetBSESN()));
    EXPECT_THAT(rows(), ElementsAre("20250610|" + close(day - 1) + "||" + close(day - 2),
                                    "20250611|" + close(day) + "||" + close(day - 1)));
}

TEST_F(Import, MetaStockFilesHoldThreeExpiries)
{
    const std::string odd = fire + "fno_meta/";
    files::makeFolder(odd);
    EXPECT_THROW(copies.ConvertFnOToMetaStock(day, odd), Error);
    EXPECT_THROW(copies.ConvertCashToMetaStock(day, odd), Error);
    EXPECT_THAT(files::list(odd), IsEmpty());

    files::replace(odd + "fo11JUN2025bhav.csv", contracts + "\nend\n");
    files::replace(odd + "cm11JUN2025bhav.csv", "SYMBOL,SERIES\nABC,N1,1,4.50,0.5,2,x,x,80,900,11-JUN-2025,\n\nend\n");
    copies.ConvertFnOToMetaStock(day, odd);
    copies.ConvertCashToMetaStock(day, odd);
    EXPECT_THAT(files::list(odd),
                ElementsAre("fno_meta_11Jun2025.csv", "nse_meta_11Jun2025.csv", "opt_meta_11Jun2025.csv"));
    const auto lines = [&](const char* name) { return files::lines(odd + name, files::EmptyLines::keep); };
    const std::string heading = "<ticker>,<name>,<date>,<open>,<high>,<low>,<close>,<volume>,<o/i>";
    EXPECT_THAT(lines("fno_meta_11Jun2025.csv"),
                ElementsAre(heading, "NIFTY-I,NIFTY-NEAR MONTH,06/11/2025,10,12.5,9,11,7,1500",
                            "NIFTY-II,NIFTY-NEXT MONTH,06/11/2025,0,0,0,11.5,0,1500",
                            "NIFTY-III,NIFTY-FAR MONTH,06/11/2025,1,1,1,1,1,3000000000",
                            "m&m-I,m&m-NEAR MONTH,06/11/2025,3,3,3,3,3,10"));
    EXPECT_THAT(lines("opt_meta_11Jun2025.csv"),
                ElementsAre(heading, "BANKNFT-7-55000PE,BANKNFT-7-55000PE,06/11/2025,5,6,4,5.5,8,90"));
    EXPECT_THAT(lines("nse_meta_11Jun2025.csv"),
                ElementsAre("<ticker>,<date>,<open>,<high>,<low>,<close>,<volume>", "ABC,06/11/2025,1,4.50,0.5,2,900"));
}

}
