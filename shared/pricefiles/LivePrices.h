#pragma once
// How a chart and a chart table stay live. Each calls `refresh` at a pace of its own. What such a tick fetches, when
// bars are missing and when the day has its last one is decided here, for all intervals:
//
//     m_prices->onBars = [this](std::size_t row) { showFrom(row); };
//     co_await m_prices->refresh();

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/events/Task.h"
#include "shared/pricefiles/LiveBars.h"
#include "shared/pricefiles/dfile.h"

class LivePrices
{
public:
    /// `stock` may be null: then there are no quotes.
    LivePrices(Suite& suite, dfile& file, int interval, Script* stock);

    /// Takes the bars from the price file, which is brought up to date first if that can be. When this takes longer
    /// than `patience` (0 has no end), the file's old bars must do, if there are any, and the new ones come later.
    Task<void> open(events::milliseconds patience = {});

    LiveBars bars;
    /// Called with the index of the first bar that is new or different, or with the number of bars when none is.
    std::function<void(std::size_t row)> onBars = [](std::size_t) {};
    /// How long fetched bars of minutes are good. They are fetched again after that, or as soon as one of them ends.
    events::milliseconds pace;

    /// One tick: fetches the bars that are due, then a quote. True when the quote came.
    Task<bool> refresh();
    /// Takes the stock record's new price into the bars.
    void takePrice();
    /// Ends the fetching of bars that is under way.
    void stop() { m_fetching.stop(); }
    bool isFetching() const { return !m_fetching.idle(); }

    /// Whether more prices are to come: until the day's closing bar, or for days and weeks until the evening's files.
    bool isLive() const;
    /// Why the bars are not up to date; empty when they are.
    const std::optional<UpdateError>& failure() const { return m_failure; }
    /// Whether no price comes any more, though prices are asked for.
    bool isSilent() const;
    static constexpr std::string_view refreshError = "error refreshing: ";
    /// Why the newest prices may be missing; empty when all is well.
    std::string trouble() const;
    /// Whether a quote is slow in coming, or for bars of days and weeks hasn't come. `onWait` tells when this changes.
    bool awaitsQuote() const { return m_awaitsQuote; }
    std::function<void()> onWait = [] {};

private:
    bool barsAreDue();
    /// Whether the file has the day's own row with the official figures: a quote knows less.
    bool dayIsStored() const { return m_interval == interval::daily && !isLive() && !m_failure; }
    Task<std::optional<dRow>> update();
    std::vector<dRow> stored() const;
    Task<bool> fetch(events::milliseconds patience);
    Task<void> fetchBars(events::Answer<bool> came);
    Task<bool> fetchQuote();

    Suite& m_suite;
    dfile& m_file;
    const int m_interval;
    Script* m_stock;
    std::optional<UpdateError> m_failure;
    events::milliseconds m_fetched = -std::chrono::days(1); // when the bars were last asked for
    std::int64_t m_minute = 0;                              // the market's minute then
    events::milliseconds m_quoted{0};                       // when the last quote came
    Moment m_quotedAt{};                                    // the same by the computer's clock
    bool m_hasClose = false;                                // by a quote of the evening
    bool m_lacksQuotes = false;
    bool m_awaitsQuote = false;
    events::Tasks m_fetching;
};
