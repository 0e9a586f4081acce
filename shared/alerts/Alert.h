#pragma once
// One alert of the user, and its line in the alerts file.

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/text/Dates.h"

struct Alert {
    enum Type { price = 0, smart = 1, code = 2, note = 3, filter = 4 };
    enum Direction { none = 0, north = 1, south = 2 };

    std::string iD; // opaque; the main program makes it from the time of creation
    int aType = price;
    std::string aName; // the stock; empty for a code alert
    double Price = 0;
    std::int64_t Expired = 0; // its last day, as a day number
    int Status = 0;           // 1 is ON
    int CROSS = none;         // where the price goes when it meets the alert's: north is up, anything else is down
    std::string Text2;        // the user's message
    double Fired = 0;         // the minute number of the last firing; 0 is never
    std::int64_t Created = 0; // day number
    std::string frSQL;        // `SQL` as Scripts::FormatScript rewrote it
    std::string SQL;          // the formula of a code alert
    int FireCounter = 0;
    bool Deleted = false; // the next save leaves it out
    std::string Text1;    // what the alert says when it fires
    std::string Caption;  // of the notification
    std::string TextColor;

    /// The alert as a line of the file, and back. A line that isn't one is an error; `frSQL` is left to the caller.
    std::string Row() const;
    void Row(std::string_view line);

    /// The price stands on the alert's or beyond it.
    bool isPassed(double price) const;
    /// The price came up or down to the alert's, or stayed on it.
    bool isMet(double before, double now) const;

    /// Counts a firing; after the tenth the alert is OFF.
    void Fire(Moment now);

    /// Fires, other than a note or a filter's news.
    bool isAlarm() const { return aType == price || aType == smart || aType == code; }
    std::string GetExpiryDate() const; // "2026-12-24"
    std::string_view GetAlertTypeText() const;
    std::string_view StatusText(std::int64_t today) const; // "Fired & ON"
};
