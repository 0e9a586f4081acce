#pragma once
// What the feeds and commands of one window share: the charting program, the live bars, and how the window's controls
// stand. They have no widgets; the window shows what is set here.

#include <functional>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "chartfeed/Kind.h"
#include "chartfeed/OneAtATime.h"
#include "chartfeed/broker/Broker.h"
#include "shared/pricefiles/drows.h"
#include "shared/settings/Suite.h"
#include "shared/stock/RunningBar.h"
#include "shared/stock/Scripts.h"

namespace chartfeed {

/// A value that a control follows.
template <class T>
class Shown
{
public:
    explicit Shown(T value = {}) : m_value(std::move(value)) {}
    Shown(const Shown&) = delete;

    const T& operator*() const { return m_value; }
    void operator=(T value)
    {
        m_value = std::move(value);
        if (m_show)
            m_show(m_value);
    }
    void showBy(std::function<void(const T&)> show)
    {
        m_show = std::move(show);
        m_show(m_value);
    }

private:
    T m_value;
    std::function<void(const T&)> m_show;
};

struct Button {
    Shown<std::string> caption;
    Shown<bool> enabled{true};
    bool running = false; // its next click stops
};

enum class Tone { plain, running, error };

struct Label {
    Shown<std::string> caption;
    Shown<bool> visible{false};
    Shown<Tone> tone;

    void show(std::string text, Tone newTone = Tone::plain)
    {
        caption = std::move(text);
        tone = newTone;
        visible = true;
    }
};

enum class Listed { all, checked };

inline constexpr const char* emptyListText = "Please add Stocks using Add Stocks Button";

struct Session {
    Session(Suite& programSuite, Scripts& stocks, const Kind& windowKind)
        : suite(programSuite), config(suite.config), scripts(stocks), kind(windowKind), AB(suite.root)
    {
    }

    Suite& suite;
    Configuration& config;
    Scripts& scripts;
    const Kind& kind;

    Broker AB;
    bool ABConnected = false; // once it has been reached
    bool MarketClosed = false;
    OneAtATime connecting;

    /// The 1-minute bars of the files' day, by stock. The minute window keeps only the list that was filled last.
    std::unordered_map<std::string, drows> LiveBarsByName;
    /// The file with the spans of minutes in which snapshots began bars, each under its first minute. The charting
    /// program doesn't know these bars from the user's own.
    std::string SnapsFile() const { return config.fireDir() + "snaps.ini"; }
    std::int64_t SnapsSince = 0, SnapsUntil = 0; // the last span
    /// Stocks that lack minutes of the day, until a pass has filled them.
    std::unordered_set<std::string> Gaps;

    Button cmdStartFeed;   // the feed of the chart in front, which the day window hasn't
    Button cmdBackFillAll; // one pass in the minute window, Backfill & Feed in the others
    Button cmdStartAutoBackFill;
    Label lblfeedingnow; // how the feed of the chart in front stands
    Label lblfeelingnow; // the backfill, or the snapshots
    Shown<std::string> status;

    // The window's list.
    std::function<std::vector<std::string>(Listed which)> listed;
    std::function<void(const std::string& name, bool filled)> markFilled = [](const std::string&, bool) {};
    Listed toBackfill = Listed::all;

    bool is(Feed feed) const { return kind.feed == feed; }
    void ShowMessage(std::string_view text) { status = std::string(text); }
    void log(std::string_view line, int level)
    {
        suite.common.PostServerLog(std::string(kind.logPrefix).append(line), level);
    }
    std::int64_t clockMinute() const { return text::minutes(suite.clock.now()); } // the computer's
    std::string timeText(std::string_view pattern) const { return text::format(suite.marketTime.now(), pattern); }

    /// The live prices are those of the files' day.
    bool isMarketsDay() const { return config.Files123OpenTime() == config.MarketStartTime; }
    /// The daily table holds the files' day already.
    bool isDayOver() const { return config.Files123Date == config.DOxa123Date1; }
    bool isTrading(Margin margin) const
    {
        return suite.marketTime.session(margin.before, margin.after) == MarketTime::Session::open;
    }
    /// Whether a stock with this last bar lacks the day's end. Snapshots begin no bar in the last minute.
    bool endsEarly(std::int64_t lastBar) const { return lastBar < config.Files123CloseTime() - 1; }
    /// Whether live prices are of this window's day. After a sleep of the computer only the server can tell.
    Task<bool> isOfToday() { co_return co_await suite.marketTime.confirm() && !suite.marketTime.dataIsOld(); }
    /// The stock's price on the files' day; 0 without a record, or before its first trade, when it is the last close.
    double priceOf(std::string_view name) const
    {
        return scripts.Exists(name) && hasTraded(scripts.Item(name)) ? scripts.Item(name).Price : 0;
    }
};

}
