#include "scanner/scans/IndicatorScan.h"

#include <algorithm>
#include <cctype>

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "scanner/loop/Live.h"
#include "shared/settings/Suite.h"
#include "shared/stock/BarFrame.h"
#include "shared/stock/Scripts.h"

namespace scanner {

namespace {

constexpr int rowsComputed = 500;
constexpr int rowsFromCache = 201;
constexpr int rowsWithCodes = 40;
constexpr int rowsOfHit = 10;

/// "5EMA" becomes "EMA1" where 5 is the first period, and "15EMA" stays. Texts in quotes or braces are in another
/// language, and stay too.
std::string numberEMAs(std::string_view typed, const TechParams& tp)
{
    const std::string first = text::fromNumber(tp.i5EMA);
    const std::string second = text::fromNumber(tp.i20EMA);
    const std::pair<std::string, std::string_view> names[] = {
        {first + second + "EMA", "EMA1EMA2EMA"}, {first + "EMA", "EMA1"}, {second + "EMA", "EMA2"}};

    std::string result;
    for (std::string_view rest = typed; !rest.empty();) {
        const bool beginsWord = result.empty() || !std::isalnum(static_cast<unsigned char>(result.back()));
        const auto* name = std::ranges::find_if(names, [&](const auto& each) {
            return beginsWord && text::equalNoCase(rest.substr(0, each.first.size()), each.first);
        });
        std::size_t length = 1;
        if (name != std::end(names))
            length = name->first.size();
        else if (rest.front() == '"' || rest.front() == '{')
            length = std::min(rest.find_first_of(rest.front() == '{' ? "}\n" : "\"\n", 1), rest.size() - 1) + 1;
        result += name != std::end(names) ? name->second : rest.substr(0, length);
        rest.remove_prefix(length);
    }
    return result;
}

}

std::string ScanQuestion::frame() const
{
    return text::upper(barFrame(tp.iMinutes).label);
}

std::string rewriteScan(std::string_view typed, const TechParams& tp)
{
    return text::trim(typed).empty() ? std::string() : CRows::FormatScript(numberEMAs(typed, tp));
}

std::string noBarsYet(const Suite& suite, int minutes)
{
    // The files of two minutes have the running bar, too.
    const bool isEarly = (minutes == 5 || minutes == 15) && suite.marketTime.session() == MarketTime::Session::open &&
                         suite.marketTime.minute() < suite.config.Files123OpenTime() + minutes;
    return isEarly ? "There are no bars of " + std::to_string(minutes) + " minutes yet today." : "";
}

bool holdsFor(const ScanScript& script, const CRows& table)
{
    try {
        return table.ExecuteScanScript(script);
    } catch (const Error& error) {
        if (error.number() != errors::outOfRange)
            throw;
        return false;
    }
}

IndicatorScan::IndicatorScan(Scripts& scripts, ScanQuestion question, MinuteFiles minuteFiles)
    : m_suite(scripts.market().suite), m_scripts(scripts), m_question(std::move(question)), m_minuteFiles(minuteFiles)
{
}

Task<void> IndicatorScan::run(StockTest wanted, Show show)
{
    if (!m_question.ScanScript.empty())
        m_script.emplace(m_question.ScanScript);

    m_step = Step::stocks;
    StockLoop loop(m_suite, m_scripts, std::move(show));
    loop.keepOnly(wanted);
    m_taken = loop.count();
    m_failures = co_await loop.run(std::string(barFrame(m_question.tp.iMinutes).label) + " Scanning: ",
                                   [this](Script& stock, dfile& file) { return scan(stock, file); });
    if (m_question.tp.iMinutes < interval::daily) {
        if (!m_hasDay && m_failures.count() < m_taken)
            m_notice = co_await whyNoBars();
        co_return;
    }
    std::vector<Hit> hits = std::exchange(m_hits, {}); // No hits are left if the next line finds all files old.
    co_await loop.requireNewest(m_question.tp.iMinutes);
    m_hits = std::move(hits);
}

Task<void> IndicatorScan::scan(const Script& stock, dfile& file)
{
    const int minutes = m_question.tp.iMinutes;
    if (minutes >= interval::daily || m_minuteFiles == MinuteFiles::update) {
        co_await file.Update(minutes);
        if (!files::exists(file.FilePath(minutes)))
            co_return; // The stock has never traded.
    }

    CRows table(m_scripts.market());
    table.tp = m_question.tp;
    table.os = &stock;
    table.SetArrN();
    table.Load(file.FilePath(minutes), rowsComputed, rowsFromCache);
    if (table.Count() == 0)
        throw Error(errors::outOfRange, "There are no prices.");
    if (minutes < interval::daily && !isOfDay(table))
        co_return;
    if (addsLivePrices)
        addLivePrice(table, stock);
    table.UpdateNotifications(rowsWithCodes);
    if (!hasChosenCode(table) || (m_script && !holdsFor(*m_script, table)))
        co_return;

    Hit& hit = m_hits.emplace_back(&stock);
    for (int position = 1; position <= std::min(rowsOfHit, table.Count()); ++position) {
        const CRow& row = table.Item(position);
        hit.rows.push_back({row.idate, row.iclose, row.iNotifications});
    }
}

Task<std::string> IndicatorScan::whyNoBars() const
{
    if (m_minuteFiles == MinuteFiles::asTheyAre)
        co_return noMinutes(m_suite) + " Please tick \"Update Data Before Scan\".";
    // The index trades all day. Where it has bars, these stocks have had no trade.
    dfile index(m_suite, leadingIndex);
    co_await index.Update(m_question.tp.iMinutes);
    const std::int64_t newest = dfile::LastUpdated(index.FilePath(m_question.tp.iMinutes));
    co_return newest / 1440 < dayOfMinutes(m_suite) ? noMinutes(m_suite) : "";
}

bool IndicatorScan::isOfDay(const CRows& table)
{
    const bool isOfDay = table.Item(1).idate / 1440 >= dayOfMinutes(m_suite);
    m_hasDay = m_hasDay || isOfDay;
    return isOfDay;
}

void IndicatorScan::addLivePrice(CRows& table, const Script& stock) const
{
    const Configuration& config = m_suite.config;
    if (!isIntraday(table.tp.iMinutes)) {
        addLiveRow(table, table.tp.iMinutes, stock, m_suite);
    } else if (CRow& newest = table.Item(1); newest.idate < config.Files123CloseTime() && stock.Price > 0) {
        // The indicators stay those of the stored bar.
        newest.iclose = stock.Price;
        newest.ihigh = std::max(newest.ihigh, stock.Price);
        newest.ilow = std::min(newest.ilow, stock.Price);
    }
}

/// Whether one of the chosen codes stands in the chosen rows; true too when no code is chosen.
bool IndicatorScan::hasChosenCode(const CRows& table) const
{
    const TechParams& tp = m_question.tp;
    for (int position = int(tp.iFrom); position <= std::min(int(tp.iTo), table.Count()); ++position)
        if (!table.Item(position).iNotifications.empty())
            return true;
    return tp.Notifications == "|";
}

}
