#include <gtest/gtest.h>

#include "platform/text/Numbers.h"
#include "shared/pricefiles/dfile.h"
#include "shared/pricefiles/tables/CRows.h"
#include "shared/stock/Scripts.h"
#include "testing/HastyClock.h"
#include "testing/ServedInstallation.h"
#include "testing/Spoilt.h"

namespace {

using events::runToEnd;

struct SpoiltPrices : testing::Test, ServedInstallation {
    SpoiltPrices()
    {
        EXPECT_TRUE(runToEnd(suite.config.Start()));
        suite.config.Files123Date = suite.config.NewFilesDate;
        suite.config.NumberOfDays15 = 3;
        file.iname("ACC");
    }

    CRows table(const std::string& path, int cachedRows = 0)
    {
        CRows rows(scripts.market());
        rows.tp.SetBuildParameters();
        rows.Load(path, 60, cachedRows);
        rows.SetArrN(1, 30);
        rows.UpdateNotifications(5);
        rows.CalcP();
        for (const CRow& row : rows)
            spoilt::expectFinite(row.RowLine());
        return rows;
    }
    static void use(const drows& rows)
    {
        for (const dRow& row : rows)
            spoilt::expectFinite(row.fennickRow());
    }

    HastyClock hasty;
    Suite suite{root(), hasty};
    Scripts scripts{suite};
    dfile file{suite};
};

TEST_F(SpoiltPrices, FilesAndTheirCaches)
{
    const std::string path = file.FilePathDOxa();
    runToEnd(file.Update(interval::daily));
    std::vector<std::string> lines = files::lines(path, files::EmptyLines::skip);
    lines.resize(60);
    files::replaceLines(path, lines);
    spoilt::file(path, 150, [&] {
        dfile::LastUpdated(path);
        use(file.GetDOxaRows(""));
        use(file.GetDOxaRowsWithKey(20240));
        table(path);
    });

    const CRows built = table(path);
    built.tp.UpdateDBIni("Standard");
    built.WriteFileC(path + ".C", 0);
    spoilt::file(path + ".C", 100, [&] { table(path, 60); });
    spoilt::file(suite.config.DBIniFile(), 40, [&] { table(path, 60); });
}

TEST_F(SpoiltPrices, Replies)
{
    for (const auto& [page, minutes] :
         {std::pair("/190/getoxa123.php", interval::weekly), {"/public/chart/ACC.NS", 15}}) {
        const int length = minutes;
        spoilt::page(suite, server, page, 50, [&] {
            files::remove(file.FilePath(length));
            runToEnd(file.Update(length));
            table(file.FilePath(length));
        });
    }
    spoilt::page(suite, server, "/public/prices", 50, [&] {
        drows rows(suite);
        runToEnd(file.RefreshGRows_OLD(rows, 15, 1));
        use(rows);
    });
    spoilt::page(suite, server, "/public/money1/currentstatus.php", 15,
                 [&] { spoilt::expectFinite(text::fromNumber(runToEnd(file.GetGPrice()))); });
}

TEST_F(SpoiltPrices, Variances)
{
    const std::string path = suite.config.foxDir() + "CPVar";
    CRows rows(scripts.market());
    rows.tp.iMinutes = 5;
    files::writeIni(path, "Settings", {{"ACC.5.Buy", "12.5"}, {"ACC.5.Sell", "7"}});
    spoilt::file(path, 30, [&] {
        rows.SetCPVar("ACC");
        spoilt::expectFinite(text::fromNumber(rows.buyCPVariance() * rows.sellCPVariance()));
    });
}

}
