#include <gtest/gtest.h>

#include "platform/database/Database.h"
#include "platform/files/Files.h"
#include "platform/text/Text.h"
#include "standins/charting/Automation.h"
#include "standins/charting/Quotations.h"
#include "standins/charting/frmQuotations.h"
#include "testing/Spoilt.h"
#include "testing/TestFolder.h"

TEST(SpoiltQuotations, FilesAndQuestions)
{
    const TestFolder folder;
    const std::string rows = folder / "rows.txt", format = folder / "rows.format";
    files::replaceLines(rows, {"", "ACC,2025/06/11,10:30,100,105,99,104,500"});
    files::replaceLines(format, {"$FORMAT Ticker, Date_YMD, Time, Open, High, Low, Close, Volume", "$SKIPLINES 1",
                                 "$SEPARATOR ,", "$AUTOADD 1"});
    charting::Quotations quotations(folder / "broker.db");
    charting::frmQuotations window(quotations);
    window.show();
    const auto ask = [&](const std::string& question) {
        const std::vector<std::string_view> fields = text::split(question, "|");
        spoilt::expectFinite(charting::answer(quotations, window, {fields.begin(), fields.end()}));
        window.open("ACC");
        spoilt::lookAtWindows();
    };
    for (const std::string& path : {rows, format})
        spoilt::file(path, 30, [&] { ask("import|" + rows + "|" + format); });
    for (const char* question : {"quotations|ACC|5|0", "change|ACC|29160630,1,2,1,2,9", "removeQuotation|ACC|1"})
        spoilt::text(question, 20, ask);
}

TEST(SpoiltQuotations, TheDatabase)
{
    const TestFolder folder;
    const std::string path = folder / "broker.db";
    const auto use = [&] {
        charting::Quotations quotations(path);
        charting::frmQuotations window(quotations);
        window.show();
        window.open("ACC");
        spoilt::expectFinite(charting::answer(quotations, window, {"quotations", "ACC", "5", "0"}));
        spoilt::lookAtWindows();
    };
    // SQLite keeps any value in any column.
    const auto store = [&](const std::string& row) {
        database::Values values;
        for (int field = 1; field <= 6; ++field)
            values.emplace_back(text::piece(row, ',', field));
        database::Connection file(path);
        file.execute("INSERT OR IGNORE INTO stocks VALUES (1, 'ACC')");
        file.execute("DELETE FROM quotations");
        file.execute("INSERT INTO quotations VALUES (1, ?, ?, ?, ?, ?, ?)", values);
    };
    const std::string good = "row,29160630,100,105,99,104,500";
    use();
    spoilt::text(good, 20, [&](const std::string& row) { store(row), use(); });
    store(good);
    spoilt::file(path, 4, use);
}
