#include "server/Installation.h"

#include "platform/files/Files.h"
#include "platform/files/IniFile.h"
#include "server/market/DataFiles.h"
#include "shared/launch/PackageKey.h"
#include "shared/settings/Defaults.h"
#include "shared/settings/ExchangePages.h"
#include "shared/settings/MakerPages.h"

namespace server {

void pointSettings(const std::string& iniFile, const std::string& url)
{
    struct Address {
        const Setting& setting;
        std::string_view path;
    };
    const Address addresses[] = {
        {defaults::WebUrl, ""},
        {defaults::WorldTime, "public/"},
        {defaults::YahooChart, "public/chart/"},
        {defaults::YahooSummary, "public/summary/"},
        {defaults::MoneycontrolIndices, "public/indices"},
        {defaults::RediffMoney, "public"},
        {defaults::GoogleQuotes, "public/finance"},
        {defaults::GooglePrices, "public/prices"},
        {defaults::Nse, "public/nse"},
        {defaults::NseDomain, "public/nse"},
        {defaults::NseArchives, "public/nse"},
        {defaults::NseOldArchives, "public/nse"},
        {defaults::Bse, "public/bse"},
        {defaults::YahooCookies, "public/yahoo/cookies"},
        {defaults::YahooApi, "public/yahoo"},
        {defaults::Amfi, "public/amfi"},
        {defaults::MakerHome, "public/maker/home"},
        {defaults::MakerYouTube, "public/maker/youtube"},
        {defaults::MakerFacebook, "public/maker/facebook"},
    };
    files::IniEntries entries;
    for (const Address& address : addresses)
        entries.emplace_back(address.setting.key, url + std::string(address.path));
    files::writeIni(iniFile, defaults::WebUrl.section, entries);
}

void trustPackages(const std::string& iniFile, const std::string& publicKey)
{
    files::writeIni(iniFile, defaults::PackageKey.section, {{std::string(defaults::PackageKey.key), publicKey}});
}

void makeInstallation(const std::string& folder, const std::string& url, const Market& market, std::int64_t day)
{
    const std::string settings = folder + "/fox/", data = folder + "/fire/";
    files::makeFolder(settings);
    files::makeFolder(data);
    files::replace(settings + "run2.txt", "This folder holds an installation of Brackmoor.\r\n");
    files::replace(data + "yearFile.txt", yearFile(market, day));
    files::replace(data + "monthFile.txt", monthFile(market, day));
    pointSettings(settings + "Brackmoor.ini", url);
}

}
