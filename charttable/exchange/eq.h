#pragma once
// One row of the table EQ, or of Q.

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/database/Database.h"
#include "platform/text/Dates.h"

namespace charttable {

/// The most that is stored of a delivery quantity or an open interest.
inline constexpr double largestCount = 2147483647;

struct eq {
    std::string iname;
    std::string iseries;
    double iopen = 0;
    double ihigh = 0;
    double ilow = 0;
    double iclose = 0;
    double ilast = 0;
    double ixclose = 0;
    double ivolume = 0;
    double ivalue = 0;
    Moment itimestamp{};
    double itotaltrades = 0;
    std::string isin;
    int idvolume = 0;
    std::int64_t idate = 0;
    std::int64_t iweek = 0;
    std::int64_t imonth = 0;
    int iyear = 0;

    /// The time stamp and the four date numbers.
    void setDay(Moment day);
    /// Fills the row from a line of the NSE's full bhavcopy, without its blanks.
    void Update_sec_bhavdata_full_data(std::string_view line);

    /// The statement for `InsertData`, made once for all rows.
    static database::Statement insertion(database::Connection& db);
    /// Stores the row as not yet exported. `iv` and `idv`, which the export reads, repeat its volumes.
    void InsertData(database::Statement& insertion) const;

    // The same for Q, with the BSE's code of the stock.
    static database::Statement bseInsertion(database::Connection& db);
    void insertBseData(database::Statement& insertion, double icode) const;

private:
    database::Values values() const;
};

}
