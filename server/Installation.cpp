#include "server/Installation.h"

#include <unistd.h>

#include "platform/files/Files.h"
#include "platform/files/IniFile.h"
#include "platform/text/Numbers.h"
#include "server/market/DataFiles.h"
#include "shared/launch/PackageKey.h"
#include "shared/settings/Defaults.h"
#include "shared/settings/ExchangePages.h"
#include "shared/settings/MakerPages.h"

namespace server {

namespace {

using Lines = std::vector<std::string>;

Lines formulaTests()
{
    return {"Name",
            "Price",
            "LDC",
            "Change%",
            "20DMA",
            "20DMA%",
            "52WH",
            "wPi",
            "RSI14",
            "(LDH + LDL + LDC) / 3",
            "Price > LDH",
            "LDC > 20DMA && LDV > 5DVMA",
            R"(IF2(LDC > 5DMA, "Up", LDC < 5DMA, "Down"))"};
}

/// What a setup holds: the programs, their sounds and the marker, but nothing of the user's.
Lines setupFiles(const std::string& folder)
{
    Lines names;
    if (files::exists(folder + "/Brackmoor"))
        names.push_back("/Brackmoor");
    for (const std::string& name : files::list(folder + "/fox"))
        if (name == "run2.txt" || name.ends_with(".wav") || access((folder + "/fox/" + name).c_str(), X_OK) == 0)
            names.push_back("/fox/" + name);
    return names;
}

/// A page of Moneycontrol as it was saved on the evening before that day.
Lines savedQuotes(const Market& market, std::int64_t day)
{
    Lines page;
    for (int number = 0; const Stock& stock : market.stocks())
        for (const Bar& last : market.days(stock, day - 1, 1))
            page.insert(page.end(), {"id:MC" + std::to_string(++number), "shortname:" + stock.name,
                                     "lastvalue:" + text::fromNumber(last.close)});
    return page;
}

/// Adds samples of the files that the author edits. A file that is there already stays.
void addAuthorsFiles(const std::string& folder, const Market& market, std::int64_t day)
{
    const std::pair<const char*, Lines> samples[] = {
        {"/fox/SQLTest.txt", formulaTests()},
        {"/install.txt", setupFiles(folder)},
        {"/mc.txt", savedQuotes(market, day)},
    };
    for (const auto& [name, lines] : samples)
        if (!files::exists(folder + name))
            files::replaceLines(folder + name, lines);
}

}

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
    addAuthorsFiles(folder, market, day);
}

}
