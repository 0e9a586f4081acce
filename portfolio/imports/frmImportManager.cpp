#include "portfolio/imports/frmImportManager.h"

#include <algorithm>
#include <filesystem>

#include "platform/desktop/Dialogs.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "platform/files/Files.h"
#include "platform/text/Csv.h"
#include "shared/settings/Suite.h"
#include "shared/windows/list/ColumnWidths.h"

namespace portfolio {

using desktop::ListRow;

namespace {

constexpr std::string_view title = "Zerodha Import Manager";
constexpr auto atLeft = desktop::Align::left, atRight = desktop::Align::right;

enum MergeColumn { mergeName, mergeDate, mergeQuantity, mergePrice, mergeAge, mergeProfit, mergeAccount, mergeColumns };

bool isCsv(std::string_view fileName)
{
    return text::lower(fileName).ends_with(".csv");
}

bool IsImportFile(std::string_view fileName)
{
    const std::string name = text::lower(fileName);
    return isCsv(name) || name.ends_with(".xls") || name.ends_with(".xlsx");
}

trade purchase(const ListRow& row, int date, int quantity, int price, int account)
{
    const double tradePrice = text::strictNumber(row.text(price));
    return {.iname = row.text(),
            .quantity = text::strictNumber(row.text(quantity)),
            .tradePrice = tradePrice,
            .tradeDate = text::days(dateIn(row.text(date))),
            .status = trade::open,
            .closePrice = truncatedTarget(tradePrice),
            .closeDays = usualCloseDays,
            .account = row.text(account)};
}

}

frmImportManager::frmImportManager(Session& session) : ListWindow(session, "frmImportManager")
{
    setCaption(title);
}

void frmImportManager::onLoad()
{
    using Self = frmImportManager;
    m_tools.fillWindow();
    statusBar().addPanel({.stretches = true});
    LoadImportColumns();
    const desktop::MenuState forTradeBooks{.enabled = [this] { return lv->columnCount() == TradeBookFile::columns; }};
    menus().add(
        m_tasks,
        {
            {0, "mnuFile", "&File"},
            {1, "mnuOpen", "Open", does(&Self::openFiles)},
            {1, "", "-"},
            {1, "mnuImport", "Import - Only New Trades", does(&Self::importNewTrades), forTradeBooks},
            {1, "", "-"},
            {1, "mnuHighlightDuplicate", "Highlight - Duplicates", does(&Self::highlightDuplicates), forTradeBooks},
            {1, "mnuRemoveHighlighted", "Remove  - Highlighted", does(&Self::removeHighlighted)},
            {1, "mnuRemoveDuplicates", "Remove  - Duplicates", does(&Self::removeDuplicates), forTradeBooks},
            {1, "", "-"},
            {1, "mnnuUpdateAccount", "Update - Only Account", does(&Self::updateAccounts), forTradeBooks},
            {1, "", "-"},
            {1, "mnuFontAndColors", "Font && Colors", [this] { return m_tools.editColors(); }},
            {0, "mnuMerge", "Merge"},
            {1, "mnuMergeLoadColumns", "Load Columns", does(&Self::LoadMergeColumns)},
            {1, "mnuLoadFile", "Load File", does(&Self::loadMergeFile)},
            {1, "mnuMergeSave", "Save", does(&Self::saveMerged)},
        });
    placeAtFirst(18'000, 7000);
    m_tools.loadLayout(Columns::keep);
}

void frmImportManager::LoadImportColumns()
{
    lv->clearColumns();
    m_tools.addColumns({
        {"enName", 1400, atLeft, "Name"},
        {"enISIN", 1600, atLeft, "ISIN"},
        {"enDate", 1200, atLeft, "Date"},
        {"enExchange", 1100, atRight, "Exchange"},
        {"enSegment", 1100, atRight, "Segment"},
        {"enSeries", 1100, atRight, "Series"},
        {"enTrade", 1100, atRight, "Trade"},
        {"enAuction", 1100, atRight, "Auction"},
        {"enQuantity", 1100, atRight, "Quantity"},
        {"enPrice", 1100, atRight, "Price"},
        {"enTradeID", 1500, atRight, "TradeID"},
        {"enOrderId", 2000, atRight, "OrderID"},
        {"enTime", 1100, atRight, "Time"},
        {"enAccount", 1100, atRight, "Account"},
    });
}

void frmImportManager::LoadMergeColumns()
{
    lv->clearColumns();
    m_tools.addColumns({
        {"enName", 1300, atLeft, "Name"},
        {"enDate", 1200, atLeft, "Date"},
        {"enQuantity", 1100, atRight, "Quantity"},
        {"enPrice", 1300, atRight, "Price"},
        {"enAge", 1100, atRight, "Age"},
        {"enP&L", 1300, atRight, "P&L"},
        {"enAccount", 1300, atRight, "Account"},
    });
}

Task<std::string> frmImportManager::chooseFile()
{
    return desktop::ShowFileDialog(
        this, {.title = "Zerodha File", .description = "Excel File", .pattern = "*.csv;*.xls*", .extension = "csv"});
}

// --- Reading

Task<void> frmImportManager::openFiles()
{
    if (lv->columnCount() != TradeBookFile::columns)
        LoadImportColumns();
    lv->clear();
    const std::filesystem::path chosen = co_await chooseFile();
    if (chosen.empty())
        co_return;
    const std::string folder = chosen.parent_path().string() + "/";

    Names fileNames;
    for (const std::filesystem::path file : files::list(folder))
        if (IsImportFile(file.filename().string()))
            fileNames.push_back(file.filename().string());
    if (fileNames.size() < 2 ||
        !co_await m_suite.common.ShowMsgBox("Do you want to load all .csv files from same folder?", Common::twoButtons,
                                            "Yes All", "Only This"))
        std::erase_if(fileNames, [&](const std::string& name) { return name != chosen.filename().string(); });

    Loading loading;
    for (const std::string& name : fileNames) {
        if (isCsv(name))
            co_await run([&] { return LoadTradeBookCsv(folder, name, loading); });
        else
            co_await run([&] { return LoadExcel(folder, name, loading); });
        if (loading.cancelled) {
            lv->clear();
            break;
        }
    }
    if (loading.office && loading.office->started())
        co_await run([&] { return loading.office->closeSpreadsheets(); });
    lv->clearSelection(); // "Remove - Highlighted" must not find the first row selected.
    widenColumn(*lv, TradeBookFile::account);
    StatusText(loading.cancelled
                   ? "File Load Cancelled..."
                   : "Excel Rows: " + std::to_string(loading.lines) + " & ListCount: " + std::to_string(lv->count()) +
                         ". " + std::to_string(loading.files) + " file(s) loaded");
    setCaption(std::string(title) + " - " + chosen.filename().string());
}

Task<void> frmImportManager::LoadTradeBookCsv(std::string folder, std::string fileName, Loading& loading)
{
    return addRows(readTradeBookCsv(files::read(folder + fileName), accountInFileName(fileName, BoxName)), fileName,
                   loading);
}

Task<void> frmImportManager::LoadExcel(std::string folder, std::string fileName, Loading& loading)
{
    spreadsheet::Rows cells;
    if (files::size(folder + fileName) > 0) {
        StatusText("Opening " + fileName + "...");
        if (!loading.office)
            loading.office.emplace(m_suite.clock, m_suite.config.foxDir(), spreadsheet::Whose::own);
        const spreadsheet::Book book = co_await loading.office->open(folder + fileName);
        const Names sheets = co_await book.sheets();
        cells = co_await book.read(sheets.at(0), {}, spreadsheet::Book::toLastRow, sheetColumns);
    }
    co_await addRows(readTradeBookSheet(cells), fileName, loading);
}

Task<void> frmImportManager::addRows(TradeBookFile file, std::string fileName, Loading& loading)
{
    ++loading.files;
    loading.lines += file.lines;
    bool asked = false;
    for (const TradeBookFile::Row& read : file.rows) {
        if (read.isBuy) {
            ListRow& row = lv->add("", "");
            for (int column = 0; column < TradeBookFile::columns; ++column)
                row.setText(column, read.cells[static_cast<std::size_t>(column)]);
        } else if (!std::exchange(asked, true) &&
                   !co_await m_suite.common.ShowMsgBox("Found Sell trade in " + fileName +
                                                           "\nDo you still want to continue?",
                                                       Common::twoButtons, "Continue", "Stop")) {
            loading.cancelled = true;
            co_return;
        }
    }
    if (file.failure)
        throw Error(file.failure->number(), fileName + ", " + file.failure->description());
}

// --- Against the database. All rows are read before anything is written.

std::vector<trade> frmImportManager::listedTrades() const
{
    using enum TradeBookFile::Column;
    std::vector<trade> trades;
    for (const ListRow& row : lv->rows()) {
        trades.push_back(purchase(row, date, quantity, price, account));
        trades.back().Pid = BoxID;
        trades.back().tradeID = tradeIdIn(row.text(tradeID));
    }
    return trades;
}

std::vector<bool> frmImportManager::storedRows() const
{
    box db = database();
    std::vector<bool> stored;
    for (const trade& position : listedTrades())
        stored.push_back(db.TradeExists(position.tradeDate, position.tradeID));
    return stored;
}

int frmImportManager::paintRows(const std::vector<bool>& marked, desktop::Color color)
{
    for (ListRow& row : lv->rows())
        row.setRowColor(marked[static_cast<std::size_t>(row.index())] ? color : desktop::noColor);
    return static_cast<int>(std::ranges::count(marked, true));
}

std::string frmImportManager::ofAll(int count) const
{
    return std::to_string(count) + " of " + std::to_string(lv->count());
}

void frmImportManager::importNewTrades()
{
    const std::vector<bool> imported = database().importTrades(listedTrades(), box::Known::skip);
    StatusText("Processed " + ofAll(paintRows(imported, m_tools.colors().GreenColor)));
    onStored();
}

void frmImportManager::highlightDuplicates()
{
    const std::vector<bool> stored = storedRows();
    QItemSelection runs;
    const auto indexOf = [&](auto place) { return lv->model()->index(static_cast<int>(place - stored.begin()), 0); };
    for (auto end = stored.begin(); end != stored.end();) {
        const auto first = std::find(end, stored.end(), true);
        end = std::find(first, stored.end(), false);
        if (first != end)
            runs.select(indexOf(first), indexOf(end - 1));
    }
    lv->selectionModel()->select(runs, QItemSelectionModel::Select | QItemSelectionModel::Rows);
    StatusText(ofAll(paintRows(stored, m_tools.colors().BlueColor)) + " duplicates found...");
}

Task<void> frmImportManager::removeHighlighted()
{
    if (co_await m_suite.confirm("Are you sure you want to remove Highlighted records?"))
        removeRows(lv->selectedRows());
}

Task<void> frmImportManager::removeDuplicates()
{
    if (!co_await m_suite.confirm("Are you sure you want to remove Duplicate records?"))
        co_return;
    const std::vector<bool> stored = storedRows();
    std::vector<ListRow*> rows;
    for (ListRow& row : lv->rows())
        if (stored[static_cast<std::size_t>(row.index())])
            rows.push_back(&row);
    removeRows(rows);
}

void frmImportManager::removeRows(const std::vector<ListRow*>& rows)
{
    lv->clearSelection();
    for (auto row = rows.rbegin(); row != rows.rend(); ++row)
        lv->remove(**row);
    lv->clearSelection();
    StatusText(std::to_string(rows.size()) + " records removed...");
}

void frmImportManager::updateAccounts()
{
    const std::vector<bool> updated = database().updateAccounts(listedTrades());
    StatusText("Account Updated " + ofAll(paintRows(updated, m_tools.colors().BlueColor)));
    onStored();
}

// --- Merge: a plain file of positions, which belong to no box

Task<void> frmImportManager::loadMergeFile()
{
    const std::string path = co_await chooseFile();
    if (path.empty())
        co_return;
    if (!files::exists(path))
        co_return co_await m_suite.tell("File not exists");

    std::vector<text::CsvRow> lines = text::csvRows(files::read(path));
    for (std::size_t line = 1; line < lines.size(); ++line) {
        text::CsvRow& fields = lines[line];
        if (fields.empty())
            continue;
        if (fields.size() < mergeColumns)
            throw Error(errors::outOfRange, "Line " + std::to_string(line + 1) + " is incomplete.");
        fields[mergeDate] = text::format(dateIn(fields[mergeDate]), "YYYY-MM-DD");
    }
    if (lv->columnCount() != mergeColumns)
        LoadMergeColumns();
    desktop::ListView::Filling filling(*lv);
    for (std::size_t line = 1; line < lines.size(); ++line) {
        if (lines[line].empty())
            continue;
        ListRow& row = lv->add("", "");
        for (int column = 0; column < mergeColumns; ++column)
            row.setText(column, lines[line][static_cast<std::size_t>(column)]);
    }
    widenColumn(*lv, mergeAccount);
}

Task<void> frmImportManager::saveMerged()
{
    if (!co_await Confirm("Are you sure you want to Add trades? Make sure you first deleted manually"))
        co_return;
    std::vector<trade> trades;
    for (const ListRow& row : lv->rows())
        trades.push_back(purchase(row, mergeDate, mergeQuantity, mergePrice, mergeAccount));
    paintRows(database().importTrades(trades, box::Known::store), m_tools.colors().GreenColor);
    onStored();
}

}
