// What an exported file holds, read from its XML.

#include <QRegularExpression>
#include <archive.h>
#include <archive_entry.h>
#include <filesystem>

#include "shared/windows/list/Workbook.h"
#include "shared/windows/list/test/ListWindow.h"
#include "testing/Opened.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

QString partOf(const std::string& path, std::string_view name)
{
    std::unique_ptr<archive, int (*)(archive*)> zip(archive_read_new(), archive_read_free);
    archive_read_support_format_zip(zip.get());
    archive_read_open_filename(zip.get(), path.c_str(), 4096);
    std::string xml(100'000, '\0');
    for (archive_entry* entry; archive_read_next_header(zip.get(), &entry) == ARCHIVE_OK;)
        if (archive_entry_pathname(entry) == name)
            return desktop::qt(xml.substr(0, std::size_t(archive_read_data(zip.get(), xml.data(), xml.size()))));
    throw std::runtime_error("no " + std::string(name));
}

QStringList all(const QString& xml, const char* pattern)
{
    QStringList found;
    for (const auto& match : QRegularExpression(desktop::qt(pattern)).globalMatch(xml))
        found << match.captured(1);
    return found;
}

/// A line a row. Texts stand in quotes, numbers with their format behind them, and both with their colour.
std::vector<std::string> rowsOf(const std::string& path)
{
    auto first = [](const QString& xml, const char* pattern) { return all(xml, pattern).value(0); };
    const QString styles = partOf(path, "xl/styles.xml");
    const QStringList texts = all(partOf(path, "xl/sharedStrings.xml"), "<t[^>]*>(.*?)</t>");
    const QStringList formats = all(first(styles, "<cellXfs(.*)</cellXfs>"), "<xf (.*?)>");
    const QStringList fonts = all(styles, "<font>(.*?)</font>");
    std::vector<std::string> rows;
    for (const QString& row : all(partOf(path, "xl/worksheets/sheet1.xml"), "<row (.*?)</row>")) {
        QStringList cells;
        for (const QString& cell : all(row, "<c ([^>]*[^/]>.*?)</c>")) {
            const QString format = formats.value(first(cell, " s=\"(\\d+)").toInt());
            const QString value = first(cell, "<v>(.*)</v>");
            const int number = first(format, "numFmtId=\"(\\d+)").toInt();
            const char* pattern = number == 10 ? ":0.00%" : number == 2 ? ":0.00" : "";
            const QString color = first(fonts.value(first(format, "fontId=\"(\\d+)").toInt()), "rgb=\"FF(\\w+)");
            cells << (cell.contains(desktop::qt("t=\"s\"")) ? u'"' + texts.value(value.toInt()) + u'"'
                                                            : value + desktop::qt(pattern)) +
                         (color.isEmpty() ? color : u'#' + color);
        }
        rows.push_back(desktop::utf8(cells.join(u' ')));
    }
    return rows;
}

struct ExportTest : ListWindow {
    void exportList() { events::runToEnd(window.tools.exportToExcel("Futures - LIVE")); }
    frmStocks window{suite, actions};
};

}

TEST_F(ExportTest, FiguresAreNumbersAndTextsNeverFormulas)
{
    window.add("500325", "1234567890123456789", 0, "=HYPERLINK(1)");
    window.add("X", "-", 3.1, "5% up");
    window.lv->row(0).setText(2, "."); // The first row says nothing about the others.
    window.tools.addColumns({{"Hidden", 0}, {"Last"}});
    window.lv->row(1).setText(5, "12");
    window.lv->row(1).setRowColor(desktop::white); // of a dark theme
    exportList();
    ASSERT_THAT(opened(), ElementsAre(folder / "fire/exports/Futures 2025-06-11 09.15.00.xlsx"));
    EXPECT_THAT(rowsOf(opened()[0]), ElementsAre(R"("Name" "Price" "Change%" "Call" "Last")",       //
                                                 R"("MRF" 135000.5:0.00 "."#FF0000 "Sell")",        //
                                                 R"("ACC" 2230.5:0.00 0.025:0.00%#008000 12:0.00)", //
                                                 R"("M&amp;M" 980:0.00 -0.0067:0.00%#FF0000 "Buy")",
                                                 R"x("500325" "1234567890123456789" 0:0.00%#008000 "=HYPERLINK(1)")x",
                                                 R"("X" "-" 0.031:0.00%#008000 "5% up")"));
    EXPECT_THAT(screen.boxes, testing::IsEmpty());

    exportList();
    EXPECT_THAT(opened().back(), testing::EndsWith("09.15.00 (2).xlsx"));
}

TEST_F(ExportTest, TheUserHearsWhatWentWrong)
{
    files::replace(folder / "fire/exports", "in the folder's place");
    exportList();
    ASSERT_EQ(screen.boxes.size(), 1u);
    EXPECT_THAT(screen.boxes[0].text, testing::StartsWith("Error: "));
    files::remove(folder / "fire/exports");

    const QByteArray path = qgetenv("PATH");
    qputenv("PATH", QByteArray::fromStdString(folder.path()));
    exportList(); // without an opener
    files::replace(folder / "xdg-open", "#!/bin/sh\nexit 3\n");
    std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms::owner_all);
    exportList(); // with one that knows no spreadsheet
    qputenv("PATH", path);
    ASSERT_EQ(screen.boxes.size(), 3u);
    EXPECT_THAT(screen.boxes[1].text, HasSubstr(folder / "fire/exports/Futures 2025-06-11 09.15.00.xlsx"));
    EXPECT_THAT(screen.boxes[2].text, HasSubstr("09.15.00 (2).xlsx"));

    window.lv->clear();
    exportList();
    EXPECT_EQ(screen.boxes.back().text, "Error: There is nothing in the list to export");
    EXPECT_THAT(opened(), testing::IsEmpty());
}

TEST(SheetName, AnyTitleMakesOne)
{
    const std::pair<const char*, const char*> cases[] = {
        {"Futures - EOD - 05-JUN-2025 - Brackmoor™", "Futures - EOD - 05-JUN-2025 - B"},
        {"'../ACC: [5MIN]' - LIVE", ".. ACC 5MIN"},
        {"History", "Sheet1"},
        {"", "Sheet1"},
    };
    for (auto [title, expected] : cases)
        EXPECT_EQ(sheetName(title), expected);
}
