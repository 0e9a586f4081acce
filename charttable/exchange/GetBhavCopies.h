#pragma once
// The exchanges' end-of-day files: fetching them into a folder, converting them, and importing them into the end-of-day
// database. A `day` is a day number, a `folder` ends in "/".
//
// A download gets the day's name only when it is whole. An import is one transaction a file: when it fails, or the
// program is killed, the database is as it was.

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "shared/exchange/Request2.h"

namespace charttable {

class GetBhavCopies
{
public:
    explicit GetBhavCopies(Suite& suite) : m_suite(suite), m_request(suite) {}

    using Status = std::function<void(std::string_view)>;

    // --- Downloads.cpp. A whole file that is there already is not fetched again.

    enum class Delivery { without, with };
    /// The NSE's cash prices. NoPage "File not available" when they didn't come; a missing delivery file is no error.
    Task<void> GetCashCopy(std::int64_t day, std::string folder, Delivery delivery = Delivery::without);
    /// The archive of the NSE's futures and options, which is unpacked anew each time.
    Task<void> GetFnOCopy(std::int64_t day, std::string folder);
    /// Whether this call brought the BSE's prices; false too when the exchange has none for that day.
    Task<bool> GetBSECashCopy(std::int64_t day, std::string folder);
    /// Writes ban.txt in the fire folder: one line, which is empty when the list didn't come.
    Task<void> GetBanFile(std::int64_t day);

    // --- MetaStock.cpp. Both delete their input.

    /// Reads the exchange's older cash file, which nothing here fetches.
    static void ConvertCashToMetaStock(std::int64_t day, const std::string& folder);
    static void ConvertFnOToMetaStock(std::int64_t day, const std::string& folder);

    // --- Imports.cpp

    /// Replaces the stocks of the day that the file's rows name: a holiday's file holds the day before.
    void ImportCashCopy(std::int64_t day, const std::string& folder);
    /// The table holds this day's futures afterwards, and no others.
    void ImportFnOBhavcopy(std::int64_t day, const std::string& folder, std::string_view table);
    /// Imports the BSE's file into table Q and deletes it. False when there is no file.
    bool ImportBSECashCopy(std::int64_t day, const std::string& folder);

    struct Steps {
        bool deleteFirst = false; // the day's stocks, if `cash` follows; undone when that fails
        bool cash = false;
        bool fno = false;
    };
    void importDay(std::int64_t day, const std::string& folder, Steps steps, const Status& status);

    /// Builds the yearly rows of the year of the files in use anew.
    void UpdateEQ3();

    // --- Indices.cpp

    /// Imports the exchange's index files from the newest stored day up to that of the files in use; those of weekends
    /// are asked for only with `allDays`.
    Task<void> ImportNSEIndexesEQ(Status status, bool allDays);
    void ImportNSEIndexesEQ2() {}
    /// Imports every file of fire/import as days of that index.
    Task<void> ImportIndexData(std::string name, Status status);

    /// Writes ^SENSEX.txt in the fire folder.
    Task<void> GetSENSEXFile(int days);
    /// Adds the days of the SENSEX that are newer than the stored ones. False when that failed, or none is stored.
    Task<bool> GetBSESN();

private:
    Task<void> GetDeliveryCopy(std::int64_t day, std::string folder);
    /// Fetches an index file into the fire folder. False when the server didn't answer at all.
    Task<bool> DownloadIndexFile(std::string name);

    Suite& m_suite;
    Request2 m_request;
};

}
