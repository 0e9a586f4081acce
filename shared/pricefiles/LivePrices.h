#pragma once
// How a chart and a chart table stay live. Whoever shows the bars gives the ticks, at a pace of its own; what a tick
// fetches, when bars are missing and when the day has its last one is decided here, for all intervals:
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
    /// Without a stock there are no quotes.
    LivePrices(Suite& suite, dfile& file, int interval, Script* stock);

    /// Takes the bars from the file, which is brought up to date first if that can be. After `patience` (0 has no end)
    /// the stored ones must do, if there are any: then the new ones come later.
    Task<void> open(events::milliseconds patience = {});

    LiveBars bars;
    /// These are new or different, from that one on. None are when it is the number of all.
    std::function<void(std::size_t row)> onBars = [](std::size_t) {};
    /// For so long those of minutes are good, unless one ends.
    events::milliseconds pace;

    /// A tick: the bars that are due, then a quote. True when that came.
    Task<bool> refresh();
    /// The stock record has a new price.
    void takePrice();
    /// No more bars are fetched for this one.
    void stop() { m_fetching.stop(); }
    bool isFetching() const { return !m_fetching.idle(); }

    /// Until the day's closing bar, or the evening's files for days and weeks.
    bool isLive() const;
    /// Why the bars are not up to date, until they are.
    const std::optional<UpdateError>& failure() const { return m_failure; }
    /// No price comes any more, though they are asked for.
    bool isSilent() const;
    static constexpr std::string_view refreshError = "error refreshing: ";
    /// Why the newest prices may be missing; empty when all is well.
    std::string trouble() const;
    /// For some time now; with days and weeks also after none came.
    bool awaitsQuote() const { return m_awaitsQuote; }
    std::function<void()> onWait = [] {};

private:
    bool barsAreDue();
    /// Then its row has the official figures, and a quote knows less.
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
    std::int64_t m_minute = 0;                              // the market's, then
    events::milliseconds m_quoted{0};                       // when the last quote came
    bool m_lacksQuotes = false;
    bool m_awaitsQuote = false;
    events::Tasks m_fetching;
};
