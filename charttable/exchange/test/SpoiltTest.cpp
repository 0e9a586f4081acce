#include "testing/Spoilt.h"
#include "charttable/exchange/DayFiles.h"
#include "charttable/exchange/test/EndOfDayFixture.h"

namespace {

using namespace charttable;
using events::runToEnd;

struct SpoiltExchangeFiles : EndOfDayFixture {
    SpoiltExchangeFiles() { EXPECT_TRUE(runToEnd(suite.config.Start())); }

    void expectFinite(const std::string& table)
    {
        spoilt::expectFinite(text::join(query("SELECT * FROM " + table + " LIMIT 50"), " "));
    }
    const GetBhavCopies::Status quiet = [](std::string_view) {};
};

TEST_F(SpoiltExchangeFiles, AsTheyComeFromTheExchanges)
{
    const std::string arrived = folder / "arrived/";
    const auto anew = [&] {
        files::makeFolder(arrived);
        files::removeMatching(arrived, "*");
    };
    spoilt::page(suite, server, "/public/nse/products/content/" + cashFile.name(day), 40, [&] {
        anew();
        runToEnd(copies.GetCashCopy(day, arrived, GetBhavCopies::Delivery::with));
        copies.ImportCashCopy(day, arrived);
        copies.UpdateEQ3();
        expectFinite("EQ");
        expectFinite("EQ3");
    });
    spoilt::page(suite, server, "/public/nse/archives/equities/mto/MTO_11062025.DAT", 4, [&] {
        anew();
        runToEnd(copies.GetCashCopy(day, arrived, GetBhavCopies::Delivery::with));
    });
    spoilt::page(suite, server, "/public/bse/download/BhavCopy/Equity/EQ_ISINCODE_110625.ZIP", 15, [&] {
        anew();
        runToEnd(copies.GetBSECashCopy(day, arrived));
        copies.ImportBSECashCopy(day, arrived);
    });
    Suite patient(root(), clock); // To the hasty clock, the list's three seconds are a pause.
    spoilt::page(suite, server, "/public/nse/archives/fo/sec_ban/fo_secban_11062025.csv", 15,
                 [&] { runToEnd(GetBhavCopies(patient).GetBanFile(day)); });
}

TEST_F(SpoiltExchangeFiles, AsTheyLieInTheFolder)
{
    runToEnd(copies.GetFnOCopy(day, fire));
    runToEnd(copies.GetBSECashCopy(day, fire));
    files::replaceLines(fire + oldCashFile.name(day), {"SYMBOL,SERIES", "ABC,EQ,1,4.50,0.5,2,2,2,80,900,11-JUN-2025,"});
    files::replaceLines(fire + indexFile.name(day),
                        {"Index Name,Index Date", "Nifty 50,11-06-2025,1,2,.5,1.5,-.25,-.3,7,8"});
    files::makeFolder(fire + "import");
    files::replaceLines(fire + "import/a.csv", {"Date", "10-Jun-2025,11,14,10,13,500,2.5", "11-Jun-2025,1,4,1,3,50,2"});
    files::replaceLines(fire + "^SENSEX2.txt", {"Date", "09-Jun-2025,1,1,1,5,0", "10-Jun-2025,1,1,1,6,0"});

    const std::pair<std::string, spoilt::Use> readers[] = {
        {fnoFile.name(day), [&] { copies.ImportFnOBhavcopy(day, fire, "FNO"); }},
        {fnoFile.name(day), [&] { copies.ConvertFnOToMetaStock(day, fire); }},
        {oldCashFile.name(day), [&] { copies.ConvertCashToMetaStock(day, fire); }},
        {bseFile.name(day), [&] { copies.ImportBSECashCopy(day, fire); }},
        {indexFile.name(day), [&] { runToEnd(copies.ImportNSEIndexesEQ(quiet, false)); }},
        {"import/a.csv", [&] { runToEnd(copies.ImportIndexData("^IT", quiet)); }},
        {"^SENSEX2.txt", [&] { runToEnd(copies.GetBSESN()); }}};
    for (const auto& reader : readers) {
        spoilt::file(fire + reader.first, 25, [&] {
            query("DELETE FROM EQ");
            addRow("^NIFTY", day);
            addRow("^SENSEX", day - 3);
            reader.second();
            for (const char* table : {"EQ", "FNO", "Q"})
                expectFinite(table);
        });
    }
}

TEST_F(SpoiltExchangeFiles, TheSensexPageAndTheDatabase)
{
    suite.config.DOxa123Date1 = day - 1;
    spoilt::page(suite, server, "/public/bse/SensexView/SensexViewbackPage.aspx", 30, [&] {
        query("DELETE FROM EQ");
        addRow("^SENSEX", day - 1);
        runToEnd(copies.GetBSESN());
        expectFinite("EQ");
    });
    spoilt::file(folder / "nse.mdb", 20, [&] { copies.UpdateEQ3(); });
}

}
