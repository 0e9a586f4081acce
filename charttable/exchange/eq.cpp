#include "charttable/exchange/eq.h"

#include "charttable/exchange/DayFiles.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Configuration.h"

namespace charttable {

namespace {

constexpr std::string_view columns = "iname, iseries, iopen, ihigh, ilow, iclose, ilast, ixclose, ivolume, ivalue, "
                                     "itimestamp, itotaltrades, isin, idvolume, idate, iweek, imonth, iyear";
constexpr std::string_view places = "?1, ?2, ?3, ?4, ?5, ?6, ?7, ?8, ?9, ?10, ?11, ?12, ?13, ?14, ?15, ?16, ?17, ?18";

}

void eq::setDay(Moment day)
{
    itimestamp = day;
    idate = Configuration::GetDays(day);
    iweek = Configuration::GetWeeks(day);
    imonth = Configuration::GetMonths(day);
    iyear = Configuration::GetYear(day);
}

void eq::Update_sec_bhavdata_full_data(std::string_view line)
{
    const Fields fields(line);
    iname = fields[0];
    iseries = fields[1];
    setDay(fields.date(2));
    ixclose = fields.rounded(3);
    iopen = fields.rounded(4);
    ihigh = fields.rounded(5);
    ilow = fields.rounded(6);
    ilast = fields.rounded(7);
    iclose = fields.rounded(8);
    ivolume = fields.rounded(10);
    ivalue = fields.rounded(11);
    itotaltrades = fields.rounded(12);
    isin.clear();
    idvolume = fields[13] == "-" ? 0 : text::wholeInt(std::min(fields.rounded(13), largestCount));
}

database::Values eq::values() const
{
    const std::string day = text::format(itimestamp, "YYYY-MM-DD");
    return {iname,  iseries, iopen,        ihigh, ilow,     iclose, ilast, ixclose, ivolume,
            ivalue, day,     itotaltrades, isin,  idvolume, idate,  iweek, imonth,  iyear};
}

database::Statement eq::insertion(database::Connection& db)
{
    return db.prepare("INSERT INTO EQ (" + std::string(columns) + ", iv, idv, iexported) VALUES (" +
                      std::string(places) + ", ?9, ?14, 0)");
}

void eq::InsertData(database::Statement& insertion) const
{
    insertion.run(values());
}

database::Statement eq::bseInsertion(database::Connection& db)
{
    return db.prepare("INSERT INTO Q (" + std::string(columns) + ", icode) VALUES (" + std::string(places) + ", ?19)");
}

void eq::insertBseData(database::Statement& insertion, double icode) const
{
    database::Values all = values();
    all.emplace_back(icode);
    insertion.run(all);
}

}
