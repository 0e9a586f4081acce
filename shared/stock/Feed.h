#pragma once
// The live feed's text: "OK", then one record a stock, each begun by "~", its fields separated by "'".

#include <string>
#include <string_view>

struct FeedRecord {
    std::string_view name; // views into the feed's text
    double open = 0;
    double high = 0;
    double low = 0;
    double price = 0;
    double volume = 0; // shares since the open
    std::string_view volumeText;
};

/// Goes through the records of a feed's text, which must outlive it. An error page or a text unscrambled with a wrong
/// key has none. A record without all of its fields is passed over, and so is one with an impossible price.
class FeedReader
{
public:
    explicit FeedReader(std::string_view feed);

    /// Whether the text is a feed at all.
    bool valid() const { return m_valid; }
    bool next(FeedRecord& record);

private:
    std::string_view m_rest;
    bool m_valid;
};

/// The record as the feed writes it, for code that makes a feed of its own.
std::string feedText(const FeedRecord& record);

/// Whether any stock has a price in the feed. None has before the first trade, or when the feed was read with another
/// day's key.
bool hasPrices(std::string_view feed);
