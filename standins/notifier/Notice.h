#pragma once

#include <chrono>
#include <string>
#include <string_view>

/// What one card says. Missing fields are empty.
struct Notice {
    explicit Notice(std::string_view line);

    std::string name; // of the stock
    std::string title;
    std::string text;
    std::string color; // of the text: "GreenColor", "RedColor" or a colour's number, of which 0 is none
    std::string details;
    std::chrono::seconds time;
    std::chrono::milliseconds arrival{}; // by the clock that never jumps

    /// Whether it takes a free place before the other, however long that one has waited.
    bool goesBefore(const Notice& other) const;
    /// Whether it has waited too long to be worth a card. Never an alert that the user has set.
    bool lapsed(std::chrono::milliseconds now) const;
    /// Whether both are firings of one code alert for one stock.
    bool repeats(const Notice& other) const;
};
