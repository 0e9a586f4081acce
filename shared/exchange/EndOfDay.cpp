#include "shared/exchange/EndOfDay.h"

#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

namespace {

// `itimestamp` is the day as YYYY-MM-DD. The names in Q are not unique.
constexpr std::string_view tables = R"(
CREATE TABLE IF NOT EXISTS EQ (
    iname TEXT COLLATE NOCASE, iseries TEXT COLLATE NOCASE,
    iopen REAL, ihigh REAL, ilow REAL, iclose REAL, ilast REAL, ixclose REAL, ivolume REAL, ivalue REAL,
    itimestamp TEXT, itotaltrades REAL, isin TEXT COLLATE NOCASE, idvolume INTEGER,
    idate INTEGER, iweek INTEGER, imonth INTEGER, iyear INTEGER,
    idate2 INTEGER, iv REAL, idv REAL, iexported INTEGER NOT NULL DEFAULT 0);
CREATE INDEX IF NOT EXISTS EQ_day ON EQ (idate);

CREATE TABLE IF NOT EXISTS EQ3 (
    iName TEXT COLLATE NOCASE, iOpen REAL, iHigh REAL, iLow REAL, iClose REAL, iVol REAL, iYear INTEGER);

CREATE TABLE IF NOT EXISTS Q (
    iname TEXT COLLATE NOCASE, iseries TEXT COLLATE NOCASE,
    iopen REAL, ihigh REAL, ilow REAL, iclose REAL, ilast REAL, ixclose REAL, ivolume REAL, ivalue REAL,
    itimestamp TEXT, itotaltrades REAL, isin TEXT COLLATE NOCASE, idvolume INTEGER,
    idate INTEGER, iweek INTEGER, imonth INTEGER, iyear INTEGER, icode INTEGER);
CREATE INDEX IF NOT EXISTS Q_day ON Q (idate);

CREATE TABLE IF NOT EXISTS FNO (
    iname TEXT COLLATE NOCASE, iexpiry INTEGER, iopen REAL, ihigh REAL, ilow REAL, iclose REAL,
    ioi REAL, ioiperc REAL, idate INTEGER);
)";

database::Connection open(const Suite& suite, std::string_view connectionText)
{
    // Programs start in different folders, and all must find the same file.
    const std::string file = database::fileOf(connectionText);
    return database::Connection(file.starts_with('/') ? file : suite.root + file, tables);
}

}

database::Connection openEndOfDay(const Suite& suite)
{
    return open(suite, suite.config.ConnectionString());
}

database::Connection openBseEndOfDay(const Suite& suite)
{
    return open(suite, text::replace(suite.config.ConnectionString(), "eq.mdb", "bse.mdb"));
}
