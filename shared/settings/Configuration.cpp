#include "shared/settings/Configuration.h"

#include <cmath>

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"

namespace {

// What the last run left, and what only an installation sets.
constexpr Setting weeklyUpdate{"Settings", "WeeklyUpdate", "1"};
constexpr Setting localFilesVersion{"Settings", "LocalFilesVersion", "0000"};
constexpr Setting priceFolder{"Settings", "DBDir", ""};
constexpr Setting database{"Settings", "nsedb", "nse.mdb"}; // in the installation's folder
constexpr Setting connectionString{"Settings", "ConnectionString", ""};

/// The number that a setting begins with; 0 for a text without a sensible one, which must not keep a program from
/// starting.
int wholeNumber(const std::string& text)
{
    double value = text::leadingNumber(text);
    return std::abs(value) < 1e9 ? text::wholeInt(value) : 0;
}

}

Configuration::Configuration(Suite& suite) : m_suite(suite)
{
    reload();
}

void Configuration::reload()
{
    const std::int64_t time = ServerTime; // kept: it goes on
    static_cast<ConfigurationFields&>(*this) = {};
    m_interval = std::max(10, wholeNumber(setting(defaults::Interval)));
    m_filterWindowsSize = wholeNumber(setting(defaults::FilterWindowsSize));
    if (m_filterWindowsSize < 0 || m_filterWindowsSize > 3)
        m_filterWindowsSize = 1;
    m_fontSize = wholeNumber(setting(defaults::FontSize));
    if (m_fontSize < 5)
        m_fontSize = 8;
    m_alertOn = wholeNumber(setting(defaults::AlertON));
    m_favorite = 0;
    m_dbDir.clear();

    HelpUrl = WebUrl() + "help.htm";
    StartUrl = WebUrl() + "Start.htm|7000|16000";
    SetupUrl = WebUrl() + "downloads/Sabrel.zip?";
    ChatUrl = WebUrl() + "chat.htm&&7830&&13460&&-280&&-590&&Chat - Brackmoor";
    CNBCTV18Url = setting(defaults::MoneycontrolTv);
    CNBCAwaajUrl = setting(defaults::MoneycontrolHindiTv);
    HoliDayUrl = setting(defaults::HoliDayUrl);
    YahooChartUrl = setting(defaults::YahooChart);
    tradigViewUrl = setting(defaults::TradingView);
    nseUrl = setting(defaults::Nse);
    RequestHeader = setting(defaults::RequestHeader);
    notifyEmail = setting(defaults::ContactEmail);

    Moment now = m_suite.clock.now();
    ServerDate = GetDays(now);
    ServerTime = time > 0 ? time : GetMinutes(now);
    LastFriday = GetDays(GetLastFriday());

    const auto stored = [this](std::string_view key) {
        return wholeNumber(m_suite.common.ReadIniValue(key, "Settings"));
    };
    Files123Date = stored("LocalFilesDate");
    if (files::exists(DailyFile()) && files::exists(WeeklyFile())) {
        LocalFilesDate = Files123Date;
        LocalFilesVersion = setting(localFilesVersion);
    }
    DOxa123Date1 = stored("DOxa123Date1");
    DOxa123Date2 = stored("DOxa123Date2");
    WOxa123Date1 = stored("WOxa123Date1");
    WOxa123Date2 = stored("WOxa123Date2");
}

std::string Configuration::setting(const Setting& setting) const
{
    return m_suite.common.ReadIniValue(setting.key, setting.section, {}, setting.value);
}

// --- Options

void Configuration::store(const Setting& setting, std::string_view value)
{
    m_suite.common.StoreChoice(setting.key, value, setting.section);
}

void Configuration::store(const Setting& setting, int& option, int value)
{
    store(setting, text::fromNumber(value));
    option = value;
}

int Configuration::WeeklyUpdate() const
{
    return wholeNumber(setting(weeklyUpdate));
}

int Configuration::MaxAlerts()
{
    if (mvarMaxAlerts == 0)
        mvarMaxAlerts = 100;
    return mvarMaxAlerts;
}

// --- Where everything lies

std::string Configuration::foxDir() const
{
    return m_suite.root + "fox/";
}

std::string Configuration::fireDir() const
{
    return m_suite.root + "fire/";
}

std::string Configuration::BrackmoorExe() const
{
    return m_suite.root + "Brackmoor";
}

std::string Configuration::DBDir()
{
    if (m_dbDir.empty()) {
        m_dbDir = setting(priceFolder);
        if (!files::folderExists(m_dbDir))
            m_dbDir = m_suite.root + "DB4";
    }
    return m_dbDir;
}

std::string Configuration::DBIniDir()
{
    std::string folder = DBDir() + "/$/";
    if (!files::folderExists(folder))
        files::makeFolder(folder);
    return folder;
}

std::string Configuration::DBIniFile()
{
    return DBIniDir() + "^NIFTY.3";
}

std::string Configuration::ConnectionString() const
{
    std::string own = setting(connectionString);
    if (!own.empty())
        return own;
    return "Driver={Microsoft Access Driver (*.mdb)};DBQ=" + setting(database) + ";Exclusive=1;";
}

std::string Configuration::DBVersion() const
{
    return Common::ScrambleText(setting(defaults::DataVersion), commandKey());
}
