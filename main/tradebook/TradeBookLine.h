#pragma once
// One trade as its file and the list hold it: a text for each column. What the user entered stays as it was typed, so a
// figure that can't be read costs nothing but the trade's valuation.

#include <array>
#include <optional>
#include <string>
#include <string_view>

struct TradeBookLine {
    /// In the order of the file's fields, and of the list's columns.
    enum Field {
        Name,
        Trade,
        Quantity,
        TradePrice,
        Price,
        Gain,
        GainPerc,
        TargetGain,
        TargetPrice,
        TargetStop, // negative
        StopPrice,
        Messages,
        Brokerage, // paise on 100 rupees
        FuturePremium,
        TechnicalReason,
        Date, // the last one that is read
        Days,
        TodayPerc,
        Notifications,
        fieldCount,
    };

    std::string& operator[](Field field) { return fields[field]; }
    const std::string& operator[](Field field) const { return fields[field]; }
    bool operator==(const TradeBookLine&) const = default;

    /// Nothing for a text that is no trade: it has no name, or more fields than any writer makes.
    static std::optional<TradeBookLine> read(std::string_view plain);
    /// The fields up to `last`, joined by "|". No text can shift those after it.
    std::string plain(Field last) const;

    /// What the list shows: prices with two decimals, and "%" behind percentages.
    std::string shown(Field field) const;
    /// Gives the prices their two decimals. One that was entered with more keeps them.
    void padPrices();

    /// What the closed file gets when this trade is closed at its Price.
    TradeBookLine closing() const;

    std::array<std::string, fieldCount> fields;
};
