#pragma once
// The section "Settings" of the price database's ini file: what the user wants kept, and how far it was kept. Several
// scanners write it at once; each write changes its own keys only.

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/files/IniFile.h"
#include "shared/stock/BarFrame.h"

class Suite;

namespace scanner {

class DBIni
{
public:
    explicit DBIni(Suite& suite) : m_suite(suite) {}

    static constexpr std::string_view confirmed = "DBUPDATESET";   // 1 once the user has chosen
    static constexpr std::string_view lastUpdated = "lastUpdated"; // these two: minute numbers
    static constexpr std::string_view lastBuilt = "boxa";
    static std::string updateKey(const BarFrame& frame) { return "DBUPDATE" + std::to_string(frame.settingsRow); }
    static std::string buildKey(const BarFrame& frame) { return "BuildOxa" + std::to_string(frame.settingsRow); }

    bool updates(const BarFrame& frame) const { return number(updateKey(frame), "1") == 1; }
    bool builds(const BarFrame& frame) const { return number(buildKey(frame), "1") == 1; }

    std::int64_t number(std::string_view key, std::string_view missing = "0") const;

    // A file that can't be written is an error.
    void store(std::string_view key, std::int64_t number) const;
    void storeNow(std::string_view key) const;
    void store(const files::IniEntries& entries) const;

private:
    Suite& m_suite;
};

}
