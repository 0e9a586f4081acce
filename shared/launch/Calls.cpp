#include "shared/launch/Calls.h"

#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

using programs::WindowStyle;

// --- The programs in the fox folder

void Calls::Wendle(std::string_view name, int interval)
{
    if (name.empty())
        return;
    if (interval == webChart)
        return m_suite.config.OpenInTradingView(name);
    m_suite.common.StartScrambled(m_suite.config.WendleExe(), Common::command({"BAR", name, std::to_string(interval)}),
                                  WindowStyle::normal);
}

void Calls::Pelmar(std::string_view name)
{
    if (name.empty())
        return;
    const std::string program = m_suite.config.PelmarExe();
    if (!files::exists(program))
        throw Error(errors::fileNotFound,
                    "The technical-chart program doesn't come with Brackmoor, and is not installed as " + program);
    m_suite.common.StartScrambled(program, Common::command({"PELMAR", name, "0"}), WindowStyle::normal);
}

void Calls::DMAOXA(std::string_view name)
{
    if (!name.empty())
        m_suite.common.StartScrambled(m_suite.config.OxaExe(), Common::command({"DMAOXA", name, "0", "0"}),
                                      WindowStyle::hidden);
}

void Calls::Oxa(std::string_view name, int interval, std::string_view section)
{
    if (interval == movingAverages)
        return DMAOXA(name);
    if (!name.empty())
        m_suite.common.StartScrambled(m_suite.config.OxaExe(),
                                      Common::command({"EXCEL", name, std::to_string(interval), section}),
                                      WindowStyle::hidden);
}

void Calls::OpenSticky(std::string_view name)
{
    const Configuration& config = m_suite.config;
    const MarketTime& time = m_suite.marketTime;
    // A window that was left open over night knows neither the last close nor whether the market is open now.
    Scripts files(m_suite);
    const bool isOld = time.dataIsOld() && files.LoadFiles({}, {}, std::string(name));
    const Script& record = (isOld ? files : m_scripts).Item(name);
    const auto stored = [&](std::string_view key) { return m_suite.common.ReadIniValue(key, "Settings"); };
    const auto ofToday = [&](std::string_view key, std::int64_t own) {
        return isOld ? text::whole(text::leadingNumber(stored(key))) : own;
    };
    const bool refreshes = config.isHandedOver() ? stored("RefreshON") == "True" : config.RefreshON;
    const std::int64_t opening = ofToday("MarketStartTime", config.MarketStartTime);
    const std::int64_t openingDay = text::days(text::fromMinutes(opening));
    const bool waits = !refreshes && time.minute() < opening && time.day() == openingDay;
    // Until the day's files are here the record is the last day's: its price is the close that today counts from.
    const double close =
        waits && ofToday("Files123Date", config.Files123Date) < openingDay ? record.Price : record.dClose;
    std::string fields = Common::command({name, m_suite.common.GetYahooSymbol(name), text::fromNumber(record.Price),
                                          text::fromNumber(close), refreshes ? "True" : "False", config.YahooChartUrl,
                                          config.JoinFile()});
    if (waits)
        fields += "|" + text::fromNumber(opening);
    m_suite.common.StartProgram(config.foxDir() + "quenby", fields);
}

// --- Commands for the main program, whose new start hands them to the running one

void Calls::tradeBookTransaction(std::string_view name, double price, std::string_view trade, std::string_view reason)
{
    programs::start(m_suite.config.BrackmoorExe(), Common::command({trade, name, text::fromNumber(price), reason}),
                    WindowStyle::hidden);
}

void Calls::showIndicators(std::string_view name)
{
    programs::start(m_suite.config.BrackmoorExe(), Common::command({"IC", name}), WindowStyle::hidden);
}

void Calls::showGann(std::string_view name)
{
    programs::start(m_suite.config.BrackmoorExe(), Common::command({"GANN", name}), WindowStyle::hidden);
}

// --- The web

void Calls::openNews(std::string_view name)
{
    const std::string words = text::replace(m_scripts.Item(name).GoogleName, "%26", "&"); // The record has it encoded.
    m_suite.common.OpenInBrowser(m_suite.config.setting(defaults::GoogleFinance) +
                                 "search?q=" + Common::URLEncode(words) + "+Stock+Market+News&tbm=nws");
}
