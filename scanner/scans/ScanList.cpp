#include "scanner/scans/ScanList.h"

#include <set>

#include "platform/files/Files.h"
#include "platform/text/Text.h"
#include "shared/settings/Configuration.h"
#include "shared/stock/Script.h"

namespace scanner {

namespace {

std::string pathOf(const Configuration& config)
{
    return config.fireDir() + "Scripts2.txt";
}

}

StockTest readScanList(const Configuration& config)
{
    const std::string list = files::exists(pathOf(config)) ? files::read(pathOf(config)) : "ALL";
    const std::string_view line = std::string_view(list).substr(0, list.find_first_of("\r\n"));
    if (line == "ALL")
        return [](const Script&) { return true; };
    std::set<std::string> names;
    for (std::string_view name : text::split(line, ","))
        names.emplace(name);
    return [names = std::move(names)](const Script& stock) { return names.contains(stock.iName); };
}

void SaveScanList(const Configuration& config, const std::vector<std::string>& names)
{
    std::string line;
    for (const std::string& name : names)
        line += name + ",";
    files::replace(pathOf(config), line);
}

}
