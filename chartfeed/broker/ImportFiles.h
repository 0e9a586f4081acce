#pragma once
// Every price reaches the charting program as a row of a text file, which it reads under the rules of a format file.

#include <string>
#include <string_view>

#include "platform/events/Task.h"
#include "shared/pricefiles/dRow.h"

class Configuration;

namespace chartfeed {

struct Session;

struct Layout {
    std::string_view formatFile; // in the settings folder
    std::string_view fields;
    std::string_view header; // an import file's first line, which is skipped
};

inline constexpr Layout minuteLayout{"hollet.format", "Ticker, Date_YMD, Time, Open, High, Low, Close, Volume",
                                     "<ticker>,<date>,<time>,<open>,<high>,<low>,<close>,<vol>\r\n"};
inline constexpr Layout dayLayout{"hollet2.format", "Ticker, Date_YMD, Open, High, Low, Close, Volume",
                                  "<ticker>,<date>,<open>,<high>,<low>,<close>,<vol>\r\n"};

void CreateFormats(const Configuration& config);

// A bar with a price of 0 gives no row.
void appendMinuteRow(std::string& rows, std::string_view ticker, dRow bar);
void appendDayRow(std::string& rows, std::string_view ticker, dRow bar); // its volume is in lakhs

Task<void> ImportIntoAB(Session& session, std::string path, const Layout& layout);
/// Imports the rows through a file of that name in the data folder. The charts show them at once.
Task<void> importRows(Session& session, std::string file, std::string rows, const Layout& layout);

}
