#include "charttable/settings/Parameters.h"

#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

namespace charttable {

namespace {

bool isSet(const Suite& suite, std::string_view section)
{
    return suite.common.ReadIniValue("Set", section, suite.config.CSettingsIni()) == "1";
}

}

TechParams readParameters(Suite& suite, std::string_view stock, std::string_view section)
{
    const bool hasOwn = text::equalNoCase(section, commonSection) && isSet(suite, stock);
    TechParams params(suite);
    params.LoadParameters(suite.config.CSettingsIni(), hasOwn ? stock : section);
    return params;
}

void storeParameters(const Suite& suite, std::string_view section, files::IniEntries entries)
{
    entries.insert(entries.begin(), {"Set", "1"});
    files::writeIni(suite.config.CSettingsIni(), section, entries);
}

void storeForAllStocks(const Suite& suite, files::IniEntries entries)
{
    storeParameters(suite, commonSection, std::move(entries));
    // The sections of the scanner and of the window have no key "Set".
    const std::string file = suite.config.CSettingsIni();
    for (const std::string& section : files::iniSections(file))
        if (!text::equalNoCase(section, commonSection) && isSet(suite, section))
            files::writeIni(file, section, "Set", "0");
}

}
