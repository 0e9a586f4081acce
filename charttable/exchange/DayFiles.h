#pragma once
// The exchanges' files of a day: their names, and how to tell a whole one from half a file or an error page.

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/text/Dates.h"

namespace charttable {

struct DayFile {
    std::string_view prefix;
    std::string_view datePattern; // the month's name stands in capitals
    std::string_view suffix;
    std::string_view heading; // what its first line begins with
    bool endsWithLineEnd = true;

    std::string name(std::int64_t day) const;

    /// The lines below the heading, up to an empty one, as views into `text`. An error that names the file when the
    /// heading is another, no line follows it, or the last one breaks off.
    std::vector<std::string_view> rows(std::string_view text, std::string_view name) const;
};

inline constexpr DayFile cashFile{"sec_bhavdata_full_", "DDMMYYYY", ".csv", "SYMBOL,"};
inline constexpr DayFile oldCashFile{"cm", "DDMMMYYYY", "bhav.csv", "SYMBOL,"};
inline constexpr DayFile deliveryFile{"DEL_", "DDMMYYYY", ".DAT", "Security Wise Delivery Position"};
inline constexpr DayFile fnoFile{"fo", "DDMMMYYYY", "bhav.csv", "INSTRUMENT,"};
inline constexpr DayFile indexFile{"ind_close_all_", "DDMMYYYY", ".csv", "Index Name,", false};
inline constexpr DayFile bseFile{"EQ_ISINCODE_", "DDMMYY", ".CSV", "SC_CODE,"};
inline constexpr DayFile oldBseFile{"EQ", "DDMMYY", ".CSV", "SC_CODE,"}; // before 2017

/// A line split at every ",". A field that it lacks, or that is no number or date, is an error that shows the line.
class Fields
{
public:
    /// The line must outlive this object.
    explicit Fields(std::string_view line, std::string_view separator = ",");

    std::size_t size() const { return m_fields.size(); }
    std::string_view operator[](std::size_t index) const;
    double number(std::size_t index) const;
    double rounded(std::size_t index) const; // to two decimals
    Moment date(std::size_t index) const;

private:
    [[noreturn]] void fail(int number, std::string_view what) const;

    std::string_view m_line;
    std::vector<std::string_view> m_fields;
};

/// The date in a text; an error when it has none.
Moment strictDate(std::string_view text);

}
