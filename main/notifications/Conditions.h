#pragma once
// The fifty conditions that a user can choose to be notified of. Each is the price crossing one of the stock's levels
// between two refreshes, with something more that must hold. The engine and the picker both read this table.

#include <span>
#include <string_view>

struct ScriptFields;

struct NotifyCondition {
    using Side = int; // the sign of the move
    static constexpr Side north = 1;
    static constexpr Side south = -1;

    enum Kind {
        call,       // a price of the call
        tradePrice, // the buy or sell price: with momentum, and not more often than every five minutes
        pivot,      // on a day that goes the same way; the note names the level
        average,    // the same, after days on the other side; the note counts them
        reversal,   // back through the last close
    };

    static constexpr int perPeriod = 24; // 1 to 24 are daily, 25 to 48 the same rows weekly
    static constexpr int last = 50;

    int number; // as the settings file holds it
    std::string_view caption;
    Kind kind;
    Side side;
    double ScriptFields::*level;
    std::string_view text; // of its note
    bool (*also)(const ScriptFields& record, const NotifyCondition& condition) = nullptr;
    int ScriptFields::*days = nullptr; // of an average
    int sameAs = 0;                    // another number for this signal, which raises it when both are chosen
    std::string_view toolTip = {};

    bool weekly() const { return number > perPeriod && number <= 2 * perPeriod; }
};

/// In the order in which their notes are raised.
std::span<const NotifyCondition> notifyConditions();
