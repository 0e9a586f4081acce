// The sample workbooks of the spreadsheet feed, and its help. portfolio/sheetfeed/test feeds both workbooks, and so
// tries every formula.

#include <filesystem>
#include <span>

#include <unistd.h>
#include <xlsxwriter.h>

#include "platform/files/Files.h"
#include "platform/files/Zip.h"
#include "platform/text/Error.h"
#include "server/pages/Pages.h"

namespace server {

namespace {

constexpr const char* price = "#,##0.00";
constexpr const char* gain = "[Blue]+0.00;[Red]-0.00;0.00";
constexpr const char* plain = "General";

struct Column {
    const char* caption;
    const char* formula;
    const char* format;
};

constexpr Column today[] = {
    {"Price", "Price", price},      {"Change", "Change", gain},
    {"Change %", "Change%", gain},  {"Open", "Open", price},
    {"High", "High", price},        {"Low", "Low", price},
    {"Last close", "LDC", price},   {"Volume (lakh)", "Volume", price},
    {"Of last day %", "LDV%", "0"}, {"Breakout", "IF2(Price > LDH, \"Up\", Price > 0 & Price < LDL, \"Down\")", plain},
};

constexpr Column levels[] = {
    {"Price", "Price", price},   {"S2", "S2", price},        {"S1", "S1", price},
    {"Pivot", "Pi", price},      {"R1", "R1", price},        {"R2", "R2", price},
    {"Last high", "LDH", price}, {"Last low", "LDL", price}, {"Above pivot", "Price > Pi", plain},
};

constexpr Column trend[] = {
    {"Price", "Price", price},      {"20 DMA", "20DMA", price},
    {"20 DMA %", "20DMA%", gain},   {"50 DMA %", "50DMA%", gain},
    {"200 DMA %", "200DMA%", gain}, {"RSI", "RSI14", "0"},
    {"52W high %", "52WH%", gain},  {"52W low %", "52WL%", gain},
    {"Call", "Call", plain},        {"10 days", "10DL ~ \" to \" ~ 10DH", plain},
};

struct View {
    const char* name;
    std::span<const Column> columns;
};

constexpr View views[] = {{"Today", today}, {"Levels", levels}, {"Trend", trend}};

constexpr const char* stocks[] = {"^NIFTY",     "^BANKNIFTY", "^SENSEX",   "M&M",      "ACC",
                                  "SBIN",       "RELIANCE",   "ICICIBANK", "AXISBANK", "PNB",
                                  "ASIANPAINT", "BAJAJ-AUTO", "AMBUJACEM", "ADANIENT"};

/// A workbook in the zipped format, which spreadsheets know by its content, whatever the file's ending.
std::string workbookWith(std::span<const View> sheets)
{
    std::string path = std::filesystem::temp_directory_path() / "workbook-XXXXXX";
    const int file = mkstemp(path.data());
    if (file < 0)
        throw Error(errors::fileNotFound, "No temporary file");
    close(file);

    lxw_workbook* book = workbook_new(path.c_str());
    auto style = [book](const char* numbers, std::uint8_t alignment, bool heading) {
        lxw_format* format = workbook_add_format(book);
        format_set_num_format(format, numbers);
        format_set_align(format, alignment);
        if (heading) {
            format_set_bold(format);
            format_set_bg_color(format, 0xDDE6F0);
        }
        return format;
    };
    for (const View& view : sheets) {
        lxw_worksheet* sheet = workbook_add_worksheet(book, view.name);
        worksheet_freeze_panes(sheet, 1, 1);
        worksheet_set_column(sheet, 0, 0, 15, nullptr);
        worksheet_write_string(sheet, 0, 0, "NAME", style(plain, LXW_ALIGN_LEFT, true));
        for (lxw_row_t row = 1; const char* stock : stocks)
            worksheet_write_string(sheet, row++, 0, stock, nullptr);
        for (lxw_col_t place = 1; const Column& column : view.columns) {
            const double width = column.format == plain ? 20 : 13;
            worksheet_set_column(sheet, place, place, width, style(column.format, LXW_ALIGN_RIGHT, false));
            worksheet_write_string(sheet, 0, place++, column.caption, style(plain, LXW_ALIGN_RIGHT, true));
        }
    }

    lxw_worksheet* config = workbook_add_worksheet(book, "Config");
    worksheet_set_column(config, 0, 98, 16, style("@", LXW_ALIGN_LEFT, false));
    lxw_format* heading = style("@", LXW_ALIGN_LEFT, true);
    for (lxw_row_t row = 0; const View& view : sheets) {
        worksheet_write_string(config, row, 0, ("#" + std::string(view.name)).c_str(), heading);
        for (lxw_col_t place = 1; const Column& column : view.columns) {
            worksheet_write_string(config, row, place, column.caption, heading);
            worksheet_write_string(config, row + 1, place++, column.formula, nullptr);
        }
        row += 3;
    }

    const lxw_error result = workbook_close(book);
    const std::string bytes = files::readBytes(path);
    files::remove(path);
    if (result != LXW_NO_ERROR)
        throw Error(errors::server, lxw_strerror(result));
    return bytes;
}

constexpr std::string_view help = R"page(<title>Brackmoor - Excel Feed Help</title>
<h1>Live figures in your workbook</h1>
<p>The feed writes figures beside the stock names in a workbook of yours, while the market is open. It needs
LibreOffice Calc.
<h2>The first time</h2>
<ol>
<li>Choose <b>Menu, Download - Template</b> and save the workbook. The advanced one has a third view, on trends.
<li>Press <b>Start Feed</b>. Calc opens, and the figures follow every 10, 20 or 30 seconds (see the menu).
<li>The sheet that you look at is the one that is fed. <b>Feed All Excel Sheet Once</b> fills them all.
</ol>
<p>Choose your workbook with the <b>...</b> button, and the window remembers it.
<h2>Your stocks</h2>
<p>A view sheet has <i>NAME</i> in A1, and symbols in A2 to A300, in capitals as the market watch shows them. The feed
writes from column B on, as many columns as there are formulas. Your own calculations go to the right of them.
<h2>Your columns</h2>
<p>In column A of the sheet <b>Config</b>, within its first 100 rows, stands <i>#</i> and the view sheet's name. The
row below holds the <a href=sql.mht#words>formulas</a>, without "=", from column B up to the first empty cell: the one
in column C fills column C of the view. Stop and start the feed after a change.
<table>
<tr><td>Change%<td>a number
<tr><td>Price &gt; 20DMA<td>True or False
<tr><td>IF2(Price &gt; LDH, "Up", Price &lt; LDL, "Down")<td>a text
<tr><td>Low ~ " to " ~ High<td>~ joins texts
</table>
<h2>The two ways</h2>
<p><b>SnapShot</b> writes the sheet in one step, and empties the cells beside a name that is no stock. <b>Row By Row</b>
is slower, and leaves such rows alone: use it for sheets with headings or sums between the stocks.
<h2>When it stops</h2>
<p>Some minutes after the market's close; and after four failed passes in a row, with the reason: Calc was closed, or a
formula has no value for any stock. (Where it has none for some, as for a new stock, their cells show #N/A.)
<b>Kill - All Excel Instances</b> closes all your
spreadsheets without saving them; your other documents stay.
)page";

constexpr const char* binary = "application/octet-stream";

}

Reply simpleTemplatePage(const Call&)
{
    return {workbookWith(std::span(views).first(2)), 200, binary};
}

Reply advancedTemplatePage(const Call&)
{
    return {files::zip({{"JexExcel.xls", workbookWith(views)}}), 200, binary};
}

Reply sheetHelpPage(const Call&)
{
    return browserPage(help);
}

}
