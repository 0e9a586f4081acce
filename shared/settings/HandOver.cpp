// The day's values on their way from a program to one that it starts.

#include <QString>
#include <QSysInfo>
#include <algorithm>
#include <pwd.h>
#include <unistd.h>

#include "platform/programs/Arguments.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Fields.h"
#include "shared/settings/Suite.h"

using settings::Field;
using settings::Form;
using Fields = ConfigurationFields;

namespace {

enum class Writer {
    parent,   // `FlushIni`, before each start
    exchange, // the main program's `Start`, as the server sent it
    user,     // nobody but the user
};

struct HandOverRow {
    std::string_view key;
    Field field;
    Form form;
    Writer writer;
    std::string_view missing = "";
};

constexpr HandOverRow handOverRows[] = {
    {"DOxa123Date1", &Fields::DOxa123Date1, Form::number, Writer::parent},
    {"DOxa123Date2", &Fields::DOxa123Date2, Form::number, Writer::parent},
    {"WOxa123Date1", &Fields::WOxa123Date1, Form::number, Writer::parent},
    {"WOxa123Date2", &Fields::WOxa123Date2, Form::number, Writer::parent},
    {"ServerTime", &Fields::ServerTime, Form::number, Writer::parent},
    {"MarketStartTime", &Fields::MarketStartTime, Form::number, Writer::parent},
    {"MarketCloseTime", &Fields::MarketCloseTime, Form::number, Writer::parent},
    {"BackFillingInterval", &Fields::BackFillingInterval, Form::leading, Writer::parent, "10"},
    {"Files123Date", &Fields::Files123Date, Form::number, Writer::parent},
    {"MARKET_CLOSE_MINUTE", &Fields::MARKET_CLOSE_MINUTE, Form::number, Writer::parent},
    {"MARKET_OPEN_MINUTE", &Fields::MARKET_OPEN_MINUTE, Form::number, Writer::parent},
    {"TIMEZONE_OFFSET", &Fields::TIMEZONE_OFFSET, Form::number, Writer::parent},
    {"tickSource", &Fields::tickSource, Form::leading, Writer::parent, "2"},
    {"UID", &Fields::UID, Form::text, Writer::parent},
    {"au", &Fields::AdminUser, Form::minusOneZero, Writer::parent},
    {"LogLevel", &Fields::LogLevel, Form::number, Writer::parent},
    {"RequestHeader", &Fields::RequestHeader, Form::scrambled, Writer::parent},
    {"useBackUrl", &Fields::useBackUrl, Form::number, Writer::parent},
    {"BackUrl", &Fields::backUrl, Form::text, Writer::parent},
    {"nseUrl", &Fields::nseUrl, Form::text, Writer::parent},
    {"RefreshON", &Fields::RefreshON, Form::trueFalse, Writer::parent, "False"},
    {"useYahoo", &Fields::useYahoo, Form::oneZero, Writer::parent},
    {"useWorldTime", &Fields::useWorldTime, Form::oneZero, Writer::exchange},
    {"YahooChartUrl", &Fields::YahooChartUrl, Form::scrambled, Writer::exchange},
    {"Source1", &Fields::Source1, Form::scrambled, Writer::exchange},
    {"Source2", &Fields::Source2, Form::scrambled, Writer::exchange},
    {"Source3", &Fields::Source3, Form::scrambled, Writer::exchange},
    {"encrKey11", &Fields::encrKey11, Form::scrambled, Writer::exchange},
    {"XPMode", &Fields::XPMode, Form::oneZero, Writer::user},
};

/// What identifies the user. It is blanked in the file after one start: a program that looked for it later would be one
/// that the suite didn't start.
const files::IniEntries blanked = {{"UID", "0"}, {"au", "0"}, {"BackUrl", ""}, {"RequestHeader", ""}};

bool isOfUser(std::string_view key)
{
    return std::ranges::count(blanked, key, &files::IniEntries::value_type::first) > 0;
}

/// What identifies the user, as lines of "key=value". The started process gets them directly too, since of two programs
/// that are started in the same moment the first blanks them in the file before the second has read them.
std::string identityNote(const Configuration& config)
{
    std::string note;
    for (const HandOverRow& row : handOverRows)
        if (isOfUser(row.key))
            note +=
                std::string(row.key) + "=" + settings::write(config, row.field, row.form, config.commandKey()) + "\n";
    return note;
}

std::optional<std::string> valueIn(std::string_view note, std::string_view key)
{
    for (std::string_view line : text::split(note, "\n"))
        if (line.starts_with(std::string(key) + "="))
            return std::string(line.substr(key.size() + 1));
    return {};
}

std::string loginName()
{
    const passwd* user = getpwuid(getuid());
    return user ? user->pw_name : "";
}

files::IniEntries entriesOf(const Configuration& config, bool user)
{
    files::IniEntries entries;
    for (const HandOverRow& row : handOverRows)
        if (row.writer == Writer::parent && isOfUser(row.key) == user)
            entries.emplace_back(row.key, settings::write(config, row.field, row.form, config.commandKey()));
    return entries;
}

}

void Configuration::FlushIni()
{
    files::IniEntries entries = entriesOf(*this, true);
    if (!m_handedOver)
        std::ranges::copy(entriesOf(*this, false), std::back_inserter(entries));
    m_suite.common.WriteIniValues(entries, "Settings");
}

void Configuration::StoreDaysValues() const
{
    m_suite.common.WriteIniValues(entriesOf(*this, false), "Settings");
}

void Configuration::TakeFeedSettings()
{
    constexpr std::string_view keys[] = {"Source1", "Source2", "Source3", "encrKey11"};
    for (const HandOverRow& row : handOverRows)
        if (std::ranges::find(keys, row.key) != std::end(keys))
            settings::read(*this, row.field, row.form, m_suite.common.ReadIniValue(row.key, "Settings"), commandKey());
    if (Source2.empty())
        Source2 = Source1; // A server with one page only leaves the second empty.
}

bool Configuration::TakeNewDay()
{
    const double day = text::leadingNumber(m_suite.common.ReadIniValue("Files123Date", "Settings"));
    if (!m_handedOver || day <= double(Files123Date))
        return false;
    for (const HandOverRow& row : handOverRows) {
        const std::string stored = m_suite.common.ReadIniValue(row.key, "Settings", {}, row.missing);
        if (!isOfUser(row.key) && row.key != "ServerTime") // The clock goes on.
            settings::read(*this, row.field, row.form, stored, commandKey());
    }
    TakeFeedSettings();
    return true;
}

void Common::StartProgram(const std::string& program, const std::string& commandLine, programs::WindowStyle style)
{
    m_suite.config.FlushIni();
    programs::startWith(program, std::vector(commandLine.empty() ? 0 : 1, commandLine), style,
                        identityNote(m_suite.config));
}

void Configuration::GetIniSettings()
{
    const std::string note = programs::takeStartNote();
    for (const HandOverRow& row : handOverRows) {
        const std::string stored = m_suite.common.ReadIniValue(row.key, "Settings", {}, row.missing);
        settings::read(*this, row.field, row.form, valueIn(note, row.key).value_or(stored), commandKey());
    }
    m_handedOver = true;
    m_suite.marketTime.takeHandedOver();
    TakeFeedSettings();
    ComputerName = QSysInfo::machineHostName().toStdString();
    UserName = loginName();
    m_suite.common.WriteIniValues(blanked, "Settings");
}
