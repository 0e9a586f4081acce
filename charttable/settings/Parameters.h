#pragma once
// Where the technical parameters of chart tables are kept in fox/CSettings.ini: one section for all stocks, those of
// the scanner, and one for each stock that has its own. A stock's section counts while its key "Set" is "1".

#include <string_view>

#include "platform/files/IniFile.h"
#include "shared/pricefiles/tables/TechParams.h"

namespace charttable {

inline constexpr std::string_view commonSection = "Settings";

/// The parameters of the section; in place of the common ones, those of the stock if it has its own.
TechParams readParameters(Suite& suite, std::string_view stock, std::string_view section);

// An error when the file can't be written.
void storeParameters(const Suite& suite, std::string_view section, files::IniEntries entries);
/// No stock has parameters of its own afterwards.
void storeForAllStocks(const Suite& suite, files::IniEntries entries);

}
