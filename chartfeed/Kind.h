#pragma once
// The three feed windows are one window. This is what differs between them; their market bounds differ on purpose.

#include <string>
#include <string_view>

namespace chartfeed {

enum class Feed {
    minute,   // the chart in front, minute by minute
    snapshot, // the minute bars of all listed stocks
    day,      // the day's candle of every stock
};

/// Minutes before the open and after the close that still count as trading hours.
struct Margin {
    int before = 0;
    int after = 0;
};

/// The defaults are those of the windows that feed all stocks.
struct Kind {
    Feed feed;
    std::string_view caption;
    std::string_view helpPage = "help/hollet2.html";
    std::string_view tickerSuffix; // day candles live under tickers of their own
    int closingSeconds = 2;

    // The server's log.
    std::string_view logPrefix = "AmiBroker2 - ";
    std::string_view openedLog = "Opened in AmiBroker2 - ";
    std::string_view passErrorLog = "Error - Hollet2 - BackFill2 - ";
    std::string_view tickErrorLog;

    // A backfill pass.
    std::string_view backfillCaption;       // of its button
    std::string_view closedBackfillCaption; // while there is nothing to feed
    int fullFromDays = 0;                   // a stock that lacks so many is written anew
    int stocksPerImport = 0;                // 0: all at the end

    // The feed of the chart in front.
    std::string_view startCaption;
    std::string_view stopCaption;
    int tickSeconds = 0;

    // The feed of all stocks.
    int snapSeconds = 0;
    Margin starts;
    Margin snaps;

    // The market watcher.
    int minutesAfterClose = 0;
    std::string_view runningText = "Market Running...";
    std::string_view openedText = "market is opened now...";

    std::string ticker(std::string_view stock) const { return std::string(stock).append(tickerSuffix); }
};

inline constexpr Kind frmhollet{
    .feed = Feed::minute,
    .caption = "AmiBroker Feed - Brackmoor",
    .helpPage = "help/hollet.html",
    .closingSeconds = 1,
    .logPrefix = "AmiBroker - ",
    .openedLog = "Opened in Amibroker - ",
    .passErrorLog = "Error - Hollet - BackFill2 - ",
    .tickErrorLog = "Error - Fennick Feed - ",
    .backfillCaption = "Backfill",
    .closedBackfillCaption = "Backfill",
    .fullFromDays = 20,
    .startCaption = "Start Feeding",
    .stopCaption = "Stop Feeding",
    .tickSeconds = 6,
    .runningText = "Market is Running...",
    .openedText = "market opened",
};

inline constexpr Kind frmfennick3{
    .feed = Feed::snapshot,
    .caption = "AmiBroker Snapfeed - Brackmoor",
    .tickErrorLog = "Error - fennick2 Feed - ",
    .backfillCaption = "Backfill && Start Feed All",
    .closedBackfillCaption = "Backfill All",
    .fullFromDays = 7,
    .stocksPerImport = 3,
    .startCaption = "Start Feeding Only Active",
    .stopCaption = "Stop Feeding Only Active",
    .tickSeconds = 3,
    .snapSeconds = 8,
    .starts = {0, 0},
    .snaps = {0, 5},
    .minutesAfterClose = 5,
};

inline constexpr Kind frmfennickDay{
    .feed = Feed::day,
    .caption = "AmiBroker Feed - Day - Brackmoor",
    .tickerSuffix = " - D",
    .backfillCaption = "Start Feed",
    .closedBackfillCaption = "Backfill",
    .snapSeconds = 30,
    .starts = {1, 5},
    .snaps = {3, 5},
};

}
