#pragma once
// The stocks for which one formula holds, with when and where each of them came in. It fetches nothing: a pass looks at
// the records as the market watch's refresh left them.

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "shared/stock/ScriptFields.h"

class Script;
class Scripts;
namespace expression {
class Expression;
}

struct TrackedFigure {
    std::string_view key; // of its column; a percentage ends in "%"
    double ScriptFields::*field;
};
inline constexpr TrackedFigure trackedFigures[] = {
    {"Price", &ScriptFields::Price},   {"Change%", &ScriptFields::dChangePerc}, {"Volume", &ScriptFields::dVolume},
    {"LDV%", &ScriptFields::dLDVPerc}, {"HP%", &ScriptFields::dHPPerc},         {"LDH%", &ScriptFields::dLDHPerc},
    {"LWH%", &ScriptFields::wLDHPerc}, {"LMH%", &ScriptFields::LMHPerc},        {"LP%", &ScriptFields::dLPPerc},
    {"LDL%", &ScriptFields::dLDLPerc}, {"LWL%", &ScriptFields::wLDLPerc},       {"LML%", &ScriptFields::LMLPerc},
};

struct TrackedStock {
    const Script* stock;
    // When it came in.
    std::int64_t minute;
    double price;
    double LDVPerc;
    bool atFirstPass; // so it may have met the formula long before

    /// As the last pass saw them: until the close a row never shows a price that the formula hasn't been asked about.
    std::array<double, std::size(trackedFigures)> figures = {};
    std::int64_t seenInPass = 0;

    double sinceEntry() const; // percent
};

class CodeTracker
{
public:
    explicit CodeTracker(const Scripts& scripts) : m_scripts(scripts) {}

    /// Begins anew, without stocks, on a formula as typed; on none if that is blank. One that doesn't compile is an
    /// error, and leaves none in force. `onDropped` isn't called.
    void track(std::string_view formula);

    /// Begins anew, without stocks, on the formula in force: the prices at which the listed stocks came in were another
    /// day's.
    void beginAnew();

    enum class Unmatched { drop, keep };
    /// A stock for which the formula fails is no match. `minute` is the server's time.
    void pass(std::int64_t minute, Unmatched unmatched);
    /// The listed stocks take the closing prices, which may come with files that no longer have the day's minutes: the
    /// formula isn't asked.
    void close();

    /// The entry stays where it is until it was dropped, or the tracker begins anew.
    std::function<void(const TrackedStock&)> onAdded = [](const TrackedStock&) {};
    std::function<void(const TrackedStock&)> onDropped = [](const TrackedStock&) {};

private:
    void followCollection();

    const Scripts& m_scripts;
    std::shared_ptr<const expression::Expression> m_formula;
    std::vector<const Script*> m_stocks; // the collection at the last pass
    /// Entries stand at the places of their stocks in `m_stocks`, so that a pass looks up no name; behind them stand
    /// those of stocks that have left the collection.
    std::vector<std::unique_ptr<TrackedStock>> m_listed;
    std::int64_t m_passes = 0;
};
