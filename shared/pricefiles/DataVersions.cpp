#include "shared/pricefiles/DataVersions.h"

#include "platform/files/Files.h"
#include "platform/files/IniFile.h"
#include "platform/text/Text.h"
#include "shared/pricefiles/dfile.h"
#include "shared/settings/Suite.h"

namespace {

constexpr int patience = 20; // seconds
constexpr const char* usual = "Default";
constexpr const char* own = "Version"; // the section of the versions that the price files have

}

std::string DataVersions::path() const
{
    return m_suite.config.fireDir() + "dbVersion.ini";
}

Task<void> DataVersions::look()
{
    const std::int64_t newest = m_suite.config.DOxa123Date1;
    if (m_askedFor != newest && files::readIni(path(), "Fetched", "For", "") != std::to_string(newest))
        co_await fetch();
}

Task<void> DataVersions::fetch()
{
    Suite& suite = m_suite;
    m_askedFor = suite.config.DOxa123Date1;
    try {
        const std::string versions =
            text::decode(co_await suite.request.GetFile(suite.config.FilesUrl() + "dbVersion.txt", "a=b", patience));
        // An error page would give every stock the default version, and so cost all others their files.
        if (!text::containsNoCase(versions, "[Settings]"))
            throw Error(errors::network, "the server's dbVersion.txt holds no versions");
        files::replace(path(), "[Fetched]\r\nFor=" + std::to_string(m_askedFor) + "\r\n" + versions);
        // Files without a version of their own are of this one, also when the server's default is another later.
        if (!files::readIni(suite.config.DBIniFile(), own, usual))
            files::writeIni(suite.config.DBIniFile(), own, usual, files::readIni(path(), "Settings", usual, "1000"));
    } catch (const Error& error) {
        suite.common.PostServerLog("Data versions - Error - " + error.description(), 3);
    }
}

bool DataVersions::dropOther(const dfile& file) const
{
    if (!files::exists(path()))
        return false;
    const std::string ini = m_suite.config.DBIniFile();
    const std::string common = files::readIni(path(), "Settings", usual, "1000");
    const std::string version = files::readIni(path(), "Settings", file.iname(), common);
    if (version == files::readIni(ini, own, file.iname(), files::readIni(ini, own, usual, common)))
        return false;
    file.DeleteDB();
    files::writeIni(ini, own, file.iname(), version);
    return true;
}
