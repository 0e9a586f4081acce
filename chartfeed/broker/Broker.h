#pragma once
// The outside charting program, as far as the feed uses it. This is the only place that knows how it is reached: here
// it is the stand-in `fox/broker`. Whatever it doesn't answer, or refuses, is an Error.

#include <optional>
#include <string>
#include <vector>

#include "platform/events/Task.h"
#include "shared/pricefiles/dRow.h"

namespace chartfeed {

/// A bar of the charting program. Its date is always a minute number, for a day's candle that of midnight; its volume
/// is in shares.
using Quotation = dRow;

inline std::int64_t dayOf(const Quotation& quotation)
{
    return quotation.idate / 1440;
}

class Broker
{
public:
    explicit Broker(std::string root); // of the installation

    // --- The process

    /// Takes the charting program that runs, or starts one without a window.
    Task<void> create();
    void release() { m_set = false; }
    bool isSet() const { return m_set; }

    Task<bool> Visible();
    Task<void> show();
    Task<std::string> GetBrokerPath();
    /// Ends the program if it is hidden, and starts it from `path` with a maximised window.
    Task<void> restart(std::string path);

    // --- Its database

    Task<void> Import(std::string file, std::string formatFile);
    Task<void> RefreshAll();
    Task<std::vector<std::string>> GetTickerList();
    Task<bool> Remove(std::string ticker); // false when it has no such stock

    Task<std::optional<Quotation>> LastQuotation(std::string ticker);
    /// The newest `count` from that minute on, oldest first.
    Task<std::vector<Quotation>> newest(std::string ticker, int count, std::int64_t firstMinute = 0);
    /// From that day on, oldest first; of more than two days' minutes only the newest.
    Task<std::vector<Quotation>> Quotations(std::string ticker, std::int64_t firstDay);
    Task<void> ChangeQuotation(std::string ticker, Quotation quotation);
    Task<void> RemoveQuotation(std::string ticker, Quotation quotation);

    // --- Its charts

    /// The ticker of the chart in front; empty when none is open.
    Task<std::string> ActiveDocument();
    /// Switches the chart in front to the ticker, or opens one.
    Task<void> Open(std::string ticker);

private:
    using Question = std::vector<std::string>;
    template <class... Fields>
    Task<std::string> ask(Fields... fields)
    {
        return put({std::move(fields)...});
    }
    Task<std::string> put(Question question);
    Task<std::string> send(Question question); // empty: nobody answered
    Task<bool> runs();
    Task<bool> until(bool running, events::milliseconds limit);

    std::string m_root;
    std::string m_meetingFolder;
    bool m_set = false;
    events::SystemClock m_clock; // Another process takes real time, whatever the suite's clock does.
};

}
