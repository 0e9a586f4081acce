#include "shared/pricefiles/tables/TechParams.h"

#include <algorithm>
#include <cstdint>
#include <limits>

#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "shared/settings/IniSection.h"
#include "shared/settings/Suite.h"

namespace {

/// A number as the settings files hold it, under the name of its field.
struct Parameter {
    std::string_view key;
    double TechParams::*field;
    int standard; // its default
    int least;    // outside of these two, it takes the default
    int most;
    int built = 0; // its default in the price database; 0 for what the caches don't depend on
};

constexpr int noLimit = std::numeric_limits<std::int16_t>::max();

constexpr Parameter parameters[] = {
    {"i12EMA", &TechParams::i12EMA, 12, 1, noLimit, 12}, {"i26EMA", &TechParams::i26EMA, 26, 1, noLimit, 24},
    {"i9EMA", &TechParams::i9EMA, 9, 1, noLimit, 9},     {"i5EMA", &TechParams::i5EMA, 5, 1, noLimit, 3},
    {"i20EMA", &TechParams::i20EMA, 20, 1, noLimit, 31}, {"iRSI", &TechParams::iRSI, 14, 1, noLimit, 14},
    {"iK", &TechParams::iK, 14, 1, noLimit, 14},         {"iD", &TechParams::iD, 3, 1, noLimit, 3},
    {"txtRSI1", &TechParams::txtRSI1, 25, 0, 100},       {"txtRSI2", &TechParams::txtRSI2, 75, 0, 100},
    {"txtSK1", &TechParams::txtSK1, 20, 1, noLimit},     {"txtSK2", &TechParams::txtSK2, 80, 1, noLimit},
};

constexpr std::string_view builtSection = "Standard";

const Parameter& parameterOf(std::string_view key)
{
    const Parameter* parameter = std::ranges::find(parameters, key, &Parameter::key);
    if (parameter == std::end(parameters))
        throw Error(errors::invalidArgument, "No technical parameter " + std::string(key));
    return *parameter;
}

int readWhole(std::string_view value)
{
    const std::int64_t number = text::whole(text::leadingNumber(value));
    if (number != static_cast<std::int16_t>(number))
        throw Error(errors::overflow, "Overflow: " + std::string(value) + " is no technical parameter");
    return static_cast<int>(number);
}

}

int TechParams::period(double TechParams::*field) const
{
    const int value = text::wholeInt(this->*field);
    if (value >= 1)
        return value;
    for (const Parameter& parameter : parameters) {
        if (parameter.field == field)
            return parameter.standard;
    }
    return 1;
}

void TechParams::LoadParameters(const std::string& iniFile, std::string_view section)
{
    for (const Parameter& parameter : parameters) {
        const std::string missing = text::fromNumber(parameter.standard);
        set(parameter.key, m_suite->common.ReadIniValue(parameter.key, section, iniFile, missing));
    }
    Notifications = m_suite->common.ReadIniValue("iNotifications", section, iniFile, "|1|2|3|4|");
}

void TechParams::set(std::string_view key, std::string_view value)
{
    const Parameter& parameter = parameterOf(key);
    const int number = readWhole(value);
    this->*parameter.field = number < parameter.least || number > parameter.most ? parameter.standard : number;
}

double TechParams::value(std::string_view key) const
{
    return this->*parameterOf(key).field;
}

files::IniEntries TechParams::entries() const
{
    files::IniEntries entries;
    for (const Parameter& parameter : parameters)
        entries.emplace_back(parameter.key, text::fromNumber(this->*parameter.field));
    return entries;
}

void TechParams::SetBuildParameters()
{
    for (const Parameter& parameter : parameters) {
        if (parameter.built == 0)
            continue;
        const std::string missing = text::fromNumber(parameter.built);
        const double value = text::strictNumber(
            m_suite->common.ReadIniValue(parameter.key, builtSection, m_suite->config.DBIniFile(), missing));
        this->*parameter.field = text::wholeInt(value) >= 1 && value <= parameter.most ? value : parameter.built;
    }
}

bool TechParams::AreBuildParams() const
{
    const IniSection built(m_suite->config.DBIniFile(), builtSection);
    return std::ranges::all_of(parameters, [&](const Parameter& parameter) {
        return parameter.built == 0 || text::leadingNumber(built.value(parameter.key)) == period(parameter.field);
    });
}

void TechParams::UpdateDBIni(std::string_view section) const
{
    files::IniEntries entries;
    for (const Parameter& parameter : parameters) {
        if (parameter.built != 0)
            entries.emplace_back(parameter.key, text::fromNumber(period(parameter.field)));
    }
    m_suite->common.WriteIniValues(entries, section, m_suite->config.DBIniFile());
}
