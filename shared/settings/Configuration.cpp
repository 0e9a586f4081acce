#include "shared/settings/Configuration.h"

#include <cmath>

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"

namespace {

constexpr std::string_view options = "Settings";
constexpr std::string_view chart = "Chart";

/// The number that a setting begins with. A text that holds none, or no sensible one, never keeps a program from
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
    auto option = [&](std::string_view key, std::string_view missing) {
        return m_suite.common.ReadIniValue(key, options, {}, missing);
    };

    static_cast<ConfigurationFields&>(*this) = {};
    m_interval = std::max(10, wholeNumber(option("Interval", "20")));
    m_filterWindowsSize = wholeNumber(option("FilterWindowsSize", "1"));
    if (m_filterWindowsSize < 0 || m_filterWindowsSize > 3)
        m_filterWindowsSize = 1;
    m_fontSize = wholeNumber(option("FontSize", "8"));
    if (m_fontSize < 5)
        m_fontSize = 8;
    m_alertOn = wholeNumber(option("AlertON", "0"));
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
    ServerTime = GetMinutes(now);
    LastFriday = GetDays(GetLastFriday());

    Files123Date = wholeNumber(option("LocalFilesDate", "0"));
    if (files::exists(DailyFile()) && files::exists(WeeklyFile())) {
        LocalFilesDate = Files123Date;
        LocalFilesVersion = option("LocalFilesVersion", "0000");
    }
    DOxa123Date1 = wholeNumber(option("DOxa123Date1", "0"));
    DOxa123Date2 = wholeNumber(option("DOxa123Date2", "0"));
    WOxa123Date1 = wholeNumber(option("WOxa123Date1", "0"));
    WOxa123Date2 = wholeNumber(option("WOxa123Date2", "0"));
}

std::string Configuration::setting(const Setting& setting) const
{
    return m_suite.common.ReadIniValue(setting.key, setting.section, {}, setting.value);
}

// --- Options

void Configuration::store(std::string_view section, std::string_view key, std::string_view value)
{
    m_suite.common.WriteIniValue(key, value, section);
}

void Configuration::Interval(int seconds)
{
    store(options, "Interval", text::fromNumber(seconds));
    m_interval = seconds;
}

void Configuration::FilterWindowsSize(int size)
{
    store(options, "FilterWindowsSize", text::fromNumber(size));
    m_filterWindowsSize = size;
}

void Configuration::FontSize(int size)
{
    store(options, "FontSize", text::fromNumber(size));
    m_fontSize = size;
}

void Configuration::AlertON(int on)
{
    store(options, "AlertON", text::fromNumber(on));
    m_alertOn = on;
}

void Configuration::Favorite(int on)
{
    store(options, "Favorite", text::fromNumber(on));
    m_favorite = on;
}

std::string Configuration::ChartIndicators() const
{
    return m_suite.common.ReadIniValue("Indicator", chart);
}

void Configuration::ChartIndicators(std::string_view value)
{
    store(chart, "Indicator", value);
}

std::string Configuration::ChartEMA() const
{
    return m_suite.common.ReadIniValue("EMA", chart, {}, "e5,e10,e20");
}

void Configuration::ChartEMA(std::string_view value)
{
    store(chart, "EMA", value);
}

std::string Configuration::ChartMA() const
{
    return m_suite.common.ReadIniValue("MA", chart);
}

void Configuration::ChartMA(std::string_view value)
{
    store(chart, "MA", value);
}

std::string Configuration::ChartType() const
{
    return m_suite.common.ReadIniValue("Type", chart, {}, "c");
}

void Configuration::ChartType(std::string_view value)
{
    store(chart, "Type", value);
}

std::string Configuration::GetLastChartView() const
{
    return m_suite.common.ReadIniValue("LastChartView", options, {}, "Zedazi");
}

void Configuration::SetLastChartView(std::string_view name)
{
    store(options, "LastChartView", name);
}

std::string Configuration::DownLoadUrl() const
{
    return setting(defaults::DownloadUrl);
}

int Configuration::WeeklyUpdate() const
{
    return wholeNumber(m_suite.common.ReadIniValue("WeeklyUpdate", options, {}, "1"));
}

int Configuration::MaxAlerts()
{
    if (mvarMaxAlerts == 0)
        mvarMaxAlerts = 100;
    return mvarMaxAlerts;
}

// --- Where everything lies

std::string Configuration::WebUrl() const
{
    return setting(defaults::WebUrl);
}

std::string Configuration::aspUrl() const
{
    return WebUrl() + "190/";
}

std::string Configuration::FilesUrl() const
{
    return WebUrl() + "190/in/";
}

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
        m_dbDir = m_suite.common.ReadIniValue("DBDir", options);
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
    std::string database = m_suite.common.ReadIniValue("nsedb", options, {}, "d:\\nsedb\\nse.mdb");
    return m_suite.common.ReadIniValue("ConnectionString", options, {},
                                       "Driver={Microsoft Access Driver (*.mdb)};DBQ=" + database + ";Exclusive=1;");
}

std::string Configuration::DBVersion() const
{
    return Common::ScrambleText(setting(defaults::DataVersion), commandKey());
}
