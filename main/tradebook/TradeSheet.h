#pragma once
// The trades of one file, valued: what the trade book lists. A change is saved as it is made; one that can't be saved
// is an error, whose text is for the user, and has not happened.

#include <string>
#include <vector>

#include "main/tradebook/TradeFile.h"
#include "shared/stock/Holdings.h"

class Scripts;
class Suite;

class TradeSheet
{
public:
    TradeSheet(Suite& suite, const Scripts& scripts);

    /// Open trades come with the prices of now. After an error there are no trades, and `isLoaded` is false.
    void LoadFile(Trades which);
    void SaveFile() { store(m_trades); }
    bool isLoaded() const { return m_loaded; }
    Trades which() const { return m_which; }
    int unreadable() const { return m_file.unreadable(); }

    const std::vector<TradeBookLine>& trades() const { return m_trades; }
    /// A key for each trade. Keys follow from what the user entered, so they outlast a refresh and a reload: a dialog
    /// that was open meanwhile still finds its trade.
    std::vector<std::string> keys() const;
    /// An error when that trade has gone.
    const TradeBookLine& trade(const std::string& key) const { return m_trades[indexOf(key)]; }

    /// Gives the open trades the market's prices, or those of the broker's holdings. Closed ones keep theirs.
    void RefreshSheet();

    /// These two return the trade's key.
    std::string add(TradeBookLine trade);
    std::string change(const std::string& key, TradeBookLine trade);
    void remove(const std::vector<std::string>& keys);
    /// Moves an open trade to the closed file, as `trade` has it. At every moment it is in at least one of the two
    /// files.
    void close(const std::string& key, const TradeBookLine& trade);

private:
    std::size_t indexOf(const std::string& key) const;
    Holding quoteOf(const std::string& name) const;
    void value(TradeBookLine& trade) const;
    std::string put(std::size_t index, TradeBookLine trade);
    void store(std::vector<TradeBookLine> trades);

    Suite& m_suite;
    const Scripts& m_scripts;
    Trades m_which = Trades::open;
    TradeFile m_file;
    std::vector<TradeBookLine> m_trades;
    std::vector<Holding> m_holdings;
    bool m_loaded = false;
};

/// Adds a trade to a file, whether or not a sheet has it. An error has a text for the user.
void appendTrade(const Suite& suite, Trades which, const TradeBookLine& trade);

/// Tells the maker's server of a new open trade.
void postTrade(Suite& suite, const TradeBookLine& trade, int level);
