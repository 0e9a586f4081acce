#include "scanner/database/DBIni.h"

#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"

namespace scanner {

namespace {
constexpr std::string_view section = "Settings";
}

std::int64_t DBIni::number(std::string_view key, std::string_view missing) const
{
    const double value =
        text::leadingNumber(m_suite.common.ReadIniValue(key, section, m_suite.config.DBIniFile(), missing));
    constexpr double largestDate = 0x7fffffff;
    return value >= 0 && value <= largestDate ? text::whole(value) : 0;
}

void DBIni::store(std::string_view key, std::int64_t value) const
{
    if (number(key) != value || value == 0) // Each write waits for the disk.
        store({{std::string(key), text::fromNumber(value)}});
}

void DBIni::storeNow(std::string_view key) const
{
    store(key, m_suite.marketTime.likelyMinute());
}

void DBIni::store(const files::IniEntries& entries) const
{
    files::writeIni(m_suite.config.DBIniFile(), section, entries);
}

}
