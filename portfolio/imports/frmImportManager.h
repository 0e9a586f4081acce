#pragma once
// Loads a broker's trade books into a list of purchases, and stores those that the database doesn't have yet. A trade
// is known by its day and the broker's id together.

#include "platform/spreadsheet/Office.h"
#include "portfolio/common/ListWindow.h"
#include "portfolio/imports/TradeBookFile.h"

namespace portfolio {

class frmImportManager : public ListWindow
{
public:
    explicit frmImportManager(Session& session);

    // To be set before the window is shown.
    std::int64_t BoxID = 0;
    std::string BoxName;
    std::function<void()> onStored = [] {};

protected:
    void onLoad() override;

private:
    /// What one "Open" has read.
    struct Loading {
        int lines = 0;
        int files = 0;
        bool cancelled = false;
        std::optional<spreadsheet::Office> office; // from the first workbook on
    };

    void LoadImportColumns();
    void LoadMergeColumns();
    Task<std::string> chooseFile();

    Task<void> openFiles();
    Task<void> LoadTradeBookCsv(std::string folder, std::string fileName, Loading& loading);
    Task<void> LoadExcel(std::string folder, std::string fileName, Loading& loading);
    Task<void> addRows(TradeBookFile file, std::string fileName, Loading& loading);

    std::vector<trade> listedTrades() const;
    std::vector<bool> storedRows() const;
    /// Returns how many are `marked`.
    int paintRows(const std::vector<bool>& marked, desktop::Color color);
    std::string ofAll(int count) const;
    void importNewTrades();
    void highlightDuplicates();
    Task<void> removeHighlighted();
    Task<void> removeDuplicates();
    void removeRows(const std::vector<desktop::ListRow*>& rows);
    void updateAccounts();

    Task<void> loadMergeFile();
    Task<void> saveMerged();
};

}
