// How the collection of stocks is built from the files of the day.

#include <algorithm>
#include <atomic>
#include <future>
#include <span>
#include <string_view>
#include <thread>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/IniSection.h"
#include "shared/settings/Suite.h"
#include "shared/stock/DataFiles.h"
#include "shared/stock/Scripts.h"

namespace {

constexpr std::string_view builtInFutures =
    "|ABB.NS|ABIRLANUV.NS|ACC.NS|ADANIENT.NS|ADANIPORT.NS|ADANIPOWE.NS|ALBK.NS|ALOKTEXT.NS|AMBUJACEM.NS|ANDHRABAN.NS|";
constexpr std::string_view builtInBanks = "|^BANKNIFTY|ICICIBANK.NS|PNB.NS|IOB.NS|SBIN.NS|AXISBANK.NS|ALBK.NS";

/// The numbers by which the index service knows the indices.
constexpr std::pair<std::string_view, int> indexNumbers[] = {
    {"^NIFTY", 9},       {"^BANKNIFTY", 23},   {"^NIFTYINFRA", 35}, {"^NIFTYIT", 19},
    {"^NIFTYMID50", 31}, {"^NIFTYPHARMA", 41}, {"^NIFTYPSE", 42},
};

int indexNumber(std::string_view name)
{
    for (const auto& [index, number] : indexNumbers) {
        if (index == name)
            return number;
    }
    return 0;
}

/// The stocks that a list file names, separated by "|". Some lists write the exchange behind the name: "ACC.NS".
std::unordered_set<std::string> namesIn(std::string_view list)
{
    std::unordered_set<std::string> names;
    while (!list.empty()) {
        std::string_view name = list.substr(0, list.find_first_of("|\r\n"));
        list.remove_prefix(std::min(list.size(), name.size() + 1));
        names.emplace(name);
        if (name.ends_with(".NS"))
            names.emplace(name.substr(0, name.size() - 3));
    }
    return names;
}

struct Memberships {
    explicit Memberships(const Configuration& config)
        : futures(namesIn(line(config, 1, builtInFutures))), nifty(namesIn(line(config, 2, builtInFutures))),
          banks(namesIn(line(config, 3, builtInBanks))), favorites(namesIn(favoritesOf(config)))
    {
    }

    void mark(Script& record) const
    {
        record.inFuture = futures.contains(record.iName);
        record.inNifty = nifty.contains(record.iName);
        record.inBank = banks.contains(record.iName);
    }

    std::unordered_set<std::string> futures, nifty, banks, favorites;

private:
    static std::string line(const Configuration& config, std::size_t index, std::string_view missing)
    {
        if (!files::exists(config.FuturesFile()))
            return std::string(missing);
        const std::string text = files::readOrEmpty(config.FuturesFile());
        const auto lines = files::linesIn(text, files::EmptyLines::keep);
        return index < lines.size() ? std::string(lines[index]) : std::string();
    }
    static std::string favoritesOf(const Configuration& config)
    {
        std::string text = files::readOrEmpty(config.FavoriteFile());
        return text.size() < 6 ? std::string() : text; // An empty list is written as a bar or two.
    }
};

using Records = std::vector<std::unique_ptr<Script>>;
using ByName = std::unordered_map<std::string_view, Script*, text::NoCaseHash, text::NoCaseEqual>;

/// Percent signs in a data file say nothing.
std::vector<std::string_view> dataLines(std::string& file)
{
    if (text::contains(file, "%")) // Few files have any, and searching is faster than erasing.
        std::erase(file, '%');
    return files::linesIn(file, files::EmptyLines::skip);
}

std::string_view nameOf(std::string_view line)
{
    return line.substr(0, line.find(','));
}

struct PastText {
    std::string_view kind;
    std::string ScriptFields::*text;
};

/// Yearly or monthly highs and lows: lines of a name, the kind and the values. Stocks do without a file that isn't
/// there or can't be read.
void readPast(const std::string& path, std::span<const PastText> kinds, bool ages, const ByName& records)
{
    const std::string text = files::readOrEmpty(path);
    for (std::string_view line : files::linesIn(text, files::EmptyLines::stop)) {
        auto record = records.find(nameOf(line));
        if (record == records.end())
            continue;
        std::string_view kind = text::piece(line, ',', 1);
        std::string_view values = text::piece(line, ',', 2);
        for (const PastText& each : kinds) {
            if (kind == each.kind)
                record->second->*each.text = values;
        }
        if (ages && kind == "AGE")
            record->second->Age = text::wholeInt(std::clamp(text::leadingNumber(values), 0., 32767.));
    }
}

// The names by which outside services know a stock, from the join file's two sections.

void nameAtGoogle(Script& record, std::string_view stored)
{
    const std::string symbol = stored.empty() ? "NSE:" + record.iName : std::string(stored);
    record.GoogleExchange = text::piece(symbol, ':', 0);
    record.GoogleName = text::replace(text::piece(symbol, ':', 1), "&", "%26");
}

void nameAtYahoo(Script& record, std::string_view stored)
{
    record.YahooName = text::replace(stored.empty() ? record.iName + ".NS" : std::string(stored), "&", "%26");
}

/// Does for all records what SetGoogleNameExchange does for one. Asking the join file for each record would take longer
/// than reading the prices.
void nameOutside(const Records& records, const ByName& byName, const Suite& suite)
{
    for (const auto& [section, setName] : {std::pair("Settings", &nameAtGoogle), std::pair("YAHOO", &nameAtYahoo)}) {
        for (const auto& record : records)
            setName(*record, "");
        const IniSection join(suite.config.JoinFile(), section);
        for (const auto& [name, stored] : join.entries)
            if (auto record = byName.find(name); record != byName.end())
                setName(*record->second, stored);
    }
}

/// Runs `work` for each record, on all processors: it may change nothing but that record.
template <class Work>
void forEach(const Records& records, Work work)
{
    std::atomic<std::size_t> next = 0;
    const auto takeShare = [&] {
        for (std::size_t i = next++; i < records.size(); i = next++)
            work(*records[i]);
    };
    std::vector<std::future<void>> helpers;
    for (unsigned i = 1; i < std::thread::hardware_concurrency(); ++i)
        helpers.push_back(std::async(std::launch::async, takeShare));
    takeShare();
    for (std::future<void>& helper : helpers)
        helper.get(); // throws what `work` threw there
}

/// Fills in everything that isn't in the daily file: the lists, the week, the past years and months, and the figures
/// that follow.
void complete(Records& records, const ByName& byName, const Configuration& config, const std::string& weeklyFile,
              bool recalculate)
{
    const Memberships lists(config);
    for (const auto& record : records) {
        lists.mark(*record);
        record->inFavorite = lists.favorites.contains(record->iName);
        record->mControlID = indexNumber(record->iName);
        record->xOpenBrokenTime = static_cast<int>(config.ServerTime);
    }

    std::string weekly = files::readOrEmpty(weeklyFile);
    for (std::string_view line : dataLines(weekly)) {
        if (auto record = byName.find(nameOf(line)); record != byName.end())
            datafiles::readWeekly(*record->second, line);
    }
    constexpr PastText years[] = {{"HIGH", &ScriptFields::YearHighs}, {"LOW", &ScriptFields::YearLows}};
    constexpr PastText months[] = {{"HIGH", &ScriptFields::MonthHighs}, {"LOW", &ScriptFields::MonthLows}};
    readPast(config.fireDir() + "yearFile.txt", years, true, byName);
    readPast(config.fireDir() + "monthFile.txt", months, false, byName);

    forEach(records, [recalculate](Script& record) {
        record.loadHistory();
        if (recalculate)
            record.CalculateEOD();
        record.Refresh(record.Price);
        record.xPrice = record.Price;
    });
}

}

bool Scripts::LoadFiles(std::string StrDailyFile, std::string StrWeeklyFile, std::string_view AnySpecificScript,
                        bool ReCalc, bool justNames)
{
    Suite& suite = m_market.suite;
    if (StrDailyFile.empty())
        StrDailyFile = suite.config.DailyFile();
    if (StrWeeklyFile.empty())
        StrWeeklyFile = suite.config.WeeklyFile();
    if (files::size(StrDailyFile) == 0) {
        suite.common.PostServerLog("LoadFiles: Daily File Not Found", 3);
        return false;
    }
    std::string daily;
    try {
        daily = files::read(StrDailyFile);
    } catch (const Error& error) {
        suite.common.PostServerLog("Load File Error: " + error.description(), 3);
        return false;
    }

    const std::string savedAt =
        StrDailyFile == suite.config.DailyFile() ? suite.common.ReadIniValue("SavedPricesTime", "Settings") : "";
    const std::int64_t priceMinute = text::whole(text::leadingNumber(savedAt));

    Records records;
    ByName byName;
    for (std::string_view line : dataLines(daily)) {
        std::string_view name = nameOf(line);
        if (name.empty() || byName.contains(name) || (!AnySpecificScript.empty() && name != AnySpecificScript))
            continue;
        ::Script& record = *records.emplace_back(std::make_unique<::Script>(m_market));
        record.iName = name;
        record.PriceMinute = priceMinute;
        byName.emplace(record.iName, &record);
        if (!justNames)
            datafiles::readDaily(record, line);
    }
    nameOutside(records, byName, suite);
    if (!justNames)
        complete(records, byName, suite.config, StrWeeklyFile, ReCalc);
    replaceWith(std::move(records));
    return true;
}

void datafiles::reloadLists(Scripts& scripts, const Configuration& config)
{
    const Memberships lists(config);
    for (Script& record : scripts) {
        lists.mark(record);
        scripts.SetGoogleNameExchange(record);
    }
    scripts.LoadPrimes();
}

void Scripts::replaceWith(std::vector<std::unique_ptr<::Script>> fresh)
{
    // A stock that was loaded before keeps its record, since windows hold on to it.
    ByName known;
    for (const auto& [key, record] : m_byName)
        known.emplace(record->iName, record);
    for (const auto& record : m_records) // those of stocks that had vanished
        known.emplace(record->iName, record.get());
    std::vector<::Script*> order;
    for (const auto& record : fresh) {
        auto found = known.find(record->iName);
        order.push_back(found == known.end() ? nullptr : found->second);
    }

    m_byName.clear();
    for (std::size_t i = 0; i < fresh.size(); ++i) {
        if (order[i])
            *order[i] = std::move(*fresh[i]);
        else
            order[i] = m_records.emplace_back(std::move(fresh[i])).get();
        m_byName.emplace(order[i]->iName, order[i]);
    }
    m_order = std::move(order);
}

void Scripts::SetGoogleNameExchange(::Script& record) const
{
    const Common& common = m_market.suite.common;
    nameAtGoogle(record, common.GetGoogleSymbol(record.iName));
    nameAtYahoo(record, common.GetYahooSymbol(record.iName));
}
