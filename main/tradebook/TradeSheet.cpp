#include "main/tradebook/TradeSheet.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "main/tradebook/Valuation.h"
#include "platform/files/Files.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

using enum TradeBookLine::Field;

namespace {

Error saveFailed(const Error& cause)
{
    return Error(cause.number(), "Save file failed.\n\n" + cause.description());
}

/// The broker's holdings. None when the user exported them before the records' day: their prices are another day's.
std::vector<Holding> holdingsOfTheDay(const Suite& suite)
{
    const std::string path = suite.config.fireDir() + holdingsFileName;
    const std::optional<Moment> changed = files::changed(path);
    const std::optional<Moment> exported = changed ? suite.marketTime.at(*changed) : std::nullopt;
    if (!exported || text::days(*exported) < suite.config.Files123Date)
        return {};
    return holdingsIn(files::readOrEmpty(path));
}

}

TradeSheet::TradeSheet(Suite& suite, const Scripts& scripts)
    : m_suite(suite), m_scripts(scripts), m_file(suite.config, m_which)
{
}

void TradeSheet::LoadFile(Trades which)
{
    m_which = which;
    m_file = TradeFile(m_suite.config, which);
    m_trades.clear();
    m_loaded = false;
    m_trades = m_file.load();
    m_loaded = true;
    RefreshSheet();
}

void TradeSheet::RefreshSheet()
{
    m_holdings = holdingsOfTheDay(m_suite);
    for (TradeBookLine& trade : m_trades)
        value(trade);
}

Holding TradeSheet::quoteOf(const std::string& name) const
{
    if (const Script* stock = m_scripts.find(name))
        return {name, stock->Price, stock->dChangePerc};
    const auto held =
        std::ranges::find_if(m_holdings, [&](const Holding& each) { return text::equalNoCase(each.symbol, name); });
    return held == m_holdings.end() ? Holding{} : *held;
}

void TradeSheet::value(TradeBookLine& trade) const
{
    const Holding quote = m_which == Trades::open ? quoteOf(trade[Name]) : Holding{};
    const std::optional<double> premium = text::number(trade[FuturePremium]);
    if (quote.lastPrice > 0 && premium) // A missing price is no total loss.
        trade[Price] = text::format(quote.lastPrice + *premium, text::Pattern::decimals2);
    RefreshListItem(trade, m_which, quote.dayChange, m_suite.marketTime.today());
    if (const Script* stock = m_scripts.find(trade[Name]))
        trade[Notifications] = BuildTrendText(*stock);
}

// --- Changes

std::vector<std::string> TradeSheet::keys() const
{
    std::vector<std::string> keys;
    std::unordered_map<std::string, int> seen;
    for (const TradeBookLine& trade : m_trades) {
        TradeBookLine entered;
        for (const auto field : {Name, Trade, Quantity, TradePrice, TargetGain, TargetStop, Brokerage, FuturePremium,
                                 TechnicalReason, Date})
            entered[field] = trade[field];
        if (m_which == Trades::closed)
            entered[Price] = trade[Price];
        const std::string plain = entered.plain(Date);
        keys.push_back(plain + "|" + text::fromNumber(++seen[plain]));
    }
    return keys;
}

std::size_t TradeSheet::indexOf(const std::string& key) const
{
    const std::vector<std::string> all = keys();
    const auto found = std::ranges::find(all, key);
    if (found == all.end())
        throw Error(errors::outOfRange, "That trade is no longer in the trade book.");
    return std::size_t(found - all.begin());
}

void TradeSheet::store(std::vector<TradeBookLine> trades)
{
    try {
        m_file.save(trades);
    } catch (const Error& error) {
        throw saveFailed(error);
    }
    m_trades = std::move(trades);
}

std::string TradeSheet::put(std::size_t index, TradeBookLine trade)
{
    std::vector<TradeBookLine> trades = m_trades;
    trades.resize(std::max(trades.size(), index + 1));
    trades[index] = TradeBookLine::read(trade.plain(Date)).value(); // as the next load will have it
    value(trades[index]);
    store(std::move(trades));
    return keys()[index];
}

std::string TradeSheet::add(TradeBookLine trade)
{
    return put(m_trades.size(), std::move(trade));
}

std::string TradeSheet::change(const std::string& key, TradeBookLine trade)
{
    return put(indexOf(key), std::move(trade));
}

void TradeSheet::remove(const std::vector<std::string>& keys)
{
    const std::unordered_set<std::string> going(keys.begin(), keys.end());
    const std::vector<std::string> all = this->keys();
    std::vector<TradeBookLine> staying;
    for (std::size_t i = 0; i < all.size(); ++i) {
        if (!going.contains(all[i]))
            staying.push_back(m_trades[i]);
    }
    store(std::move(staying));
}

void TradeSheet::close(const std::string& key, const TradeBookLine& trade)
{
    indexOf(key); // What has gone isn't closed a second time.
    appendTrade(m_suite, Trades::closed, trade.closing());
    try {
        remove({key});
    } catch (const Error& error) {
        throw Error(error.number(), error.description() + "\n\nThe trade is among the closed trades now, but also "
                                                          "still among the open ones. Please delete it there.");
    }
}

void appendTrade(const Suite& suite, Trades which, const TradeBookLine& trade)
{
    try {
        TradeFile(suite.config, which).append(trade);
    } catch (const Error& error) {
        throw saveFailed(error);
    }
}

void postTrade(Suite& suite, const TradeBookLine& trade, int level)
{
    suite.common.PostServerLog(
        text::join({"TradeBook", trade[Trade], trade[Name], trade[Quantity], trade[TradePrice], trade[Price]}, " - "),
        level);
}
