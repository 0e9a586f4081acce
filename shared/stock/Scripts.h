#pragma once
// All stocks of the exchange that the suite knows, by symbol and in the order of the daily file. A program has one
// collection for as long as it runs: new files are loaded beside it and then moved into it and its records in one step,
// so nobody ever sees half of them, and a reference to a record stays good even when the stock has vanished.

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "platform/events/Task.h"
#include "platform/text/Text.h"
#include "shared/stock/Market.h"
#include "shared/stock/Script.h"

class Scripts
{
public:
    explicit Scripts(Suite& suite);
    Scripts(const Scripts&) = delete;

    /// For records of one's own, outside the collection.
    const Market& market() const { return m_market; }

    // --- Records. Symbols ignore case; a position counts from 1. A record that isn't there is an error.

    ::Script& Item(std::string_view name) const;
    ::Script& Item(int position) const;
    ::Script& Script(std::string_view name) const { return Item(name); }
    ::Script* find(std::string_view name) const; // nullptr when there is none
    /// Whether a record has exactly this symbol, case included.
    bool Exists(std::string_view name) const;
    int Count() const { return static_cast<int>(m_order.size()); }
    /// The symbols with an apostrophe before, between and after them; empty before the first load.
    std::string ScriptNames() const;

    /// An empty key adds a record that is found only by its position. A key that is there already is an error.
    ::Script& Add(std::string_view name, std::string_view key);
    void Remove(std::string_view name) { remove(Item(name)); }
    void Remove(int position) { remove(Item(position)); }

    struct Iterator {
        using value_type = ::Script;
        using difference_type = std::ptrdiff_t;
        ::Script* const* at = nullptr;

        ::Script& operator*() const { return **at; }
        Iterator& operator++() { return ++at, *this; }
        Iterator operator++(int) { return {at++}; }
        bool operator==(const Iterator&) const = default;
    };
    /// `for (Script& record : scripts)`. A loop that waits goes over a copy of the names instead.
    Iterator begin() const { return {m_order.data()}; }
    Iterator end() const { return {m_order.data() + m_order.size()}; }

    // --- Files

    /// Loads the daily and weekly files (empty names are the settings' own), or one stock of them, with the lists and
    /// the year and month files. `ReCalc` computes the figures of the last day and week; `justNames` loads nothing but
    /// the symbols. False when there is no daily file: then everything stays as it was.
    bool LoadFiles(std::string StrDailyFile = {}, std::string StrWeeklyFile = {},
                   std::string_view AnySpecificScript = {}, bool ReCalc = true, bool justNames = false);
    void LoadPrimes();
    const Primes& PrimeSeries() const { return m_market.primes; }
    /// The record's names at the outside quote services.
    void SetGoogleNameExchange(::Script& record) const;
    void MakeAllUnFavorite();

    // --- The live feed

    /// The feed's text, unscrambled. All programs share one request in six seconds.
    Task<std::string> GetDataString();
    /// Fetches the feed and applies it to the records; with `PercRefresh` their figures follow. Without a reply nothing
    /// changes.
    Task<void> UpdateFromGoogle(bool PercRefresh);
    /// Enters a feed in the records; a smaller volume than a record has is passed over. The main program's own refresh
    /// doesn't come through here, but through `refreshRecords` (main/refresh/FeedRecords.cpp), where a volume may fall.
    void applyFeed(std::string_view feed, bool PercRefresh);

    // --- Formulas as users write them, rewritten for Script::ExecuteSQL and Script::Eval

    std::string FormatScript(std::string_view formula) const;

private:
    void remove(::Script& record);
    void replaceWith(std::vector<std::unique_ptr<::Script>> fresh);

    Market m_market;
    std::vector<std::unique_ptr<::Script>> m_records; // every record ever made, those of vanished stocks too
    std::vector<::Script*> m_order;
    std::unordered_map<std::string, ::Script*, text::NoCaseHash, text::NoCaseEqual> m_byName;
    bool m_secondSource = false; // the two market-hours pages of the feed take turns
};
