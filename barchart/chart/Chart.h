#pragma once
// One stock at one interval, without a window: its bars, scale, levels and lines, kept up to date while the market is
// open. A window shows one; the stock list keeps hundreds.
//
//     auto chart = std::make_shared<Chart>(suite, scripts, gann, "ACC", 5);
//     co_await chart->OpenChart();
//
// Opening.cpp loads it, Ticks.cpp keeps it live, Chart.cpp has the rest.

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "barchart/chart/Bars.h"
#include "barchart/chart/Levels.h"
#include "barchart/chart/LinesFile.h"
#include "platform/events/Task.h"
#include "shared/pricefiles/LivePrices.h"

class Script;
class Scripts;

namespace barchart {

class GannTable;

/// A stock without any bars of minutes. Its chart can still be shown, and is empty.
class NoBars : public Error
{
public:
    using Error::Error;
};

class Chart
{
public:
    /// `interval` is minutes below 100, then daily, and weekly for all above.
    Chart(Suite& suite, Scripts& scripts, GannTable& gann, std::string name, int interval);

    /// To be called once, before anything else. Brings the price file up to date and loads it; where the update fails,
    /// the file that is there. What is thrown has a description for the user.
    Task<void> OpenChart();
    /// Why the bars are the stored ones, until an update has succeeded.
    std::optional<UpdateError> updateFailure() const { return m_prices ? m_prices->failure() : std::nullopt; }

    /// Whether a new chart may have more: this one is of a day before the program's, or has no bar.
    bool wantsOpening() const { return m_bars.empty() || m_prices->bars.areOfPastFiles(); }
    /// Says that the prices are of a past day or, in the evening, of before the close; else empty.
    std::string oldNotice() const;
    /// Takes over what the user chose in the chart that this one replaces.
    void takeChoices(const Chart& before);

    enum class Change {
        lastBar, // or the price; everything stays in its place
        volumeScale,
        layout,
    };
    std::function<void(Change)> onChange = [](Change) {};

    const std::string& name() const { return m_name; }
    int interval() const { return m_interval; }
    const Script& record() const { return *m_record; }
    std::string caption() const
    {
        return windowCaption(m_name, m_interval, m_timer.enabled() && m_prices->isLive() && !isSilent());
    }

    const std::vector<Bar>& bars() const { return m_bars; } // the oldest first
    std::optional<int> barOf(std::int64_t key) const;
    double averageVolume() const { return m_averageVolume; }

    // --- The scale and its levels

    const Scale& scale() const { return m_scale; }
    const std::vector<double>& grid() const { return m_grid; }
    const std::vector<Level>& levels() const { return m_levels; }

    /// Everything that is drawn around the bars comes anew: the grid, the levels, the alerts and lines from their
    /// files.
    void Resize();
    void FitScale();
    /// The keys of the scale and of the ticks; others do nothing.
    void KeyDown(int code);

    bool hidesIndicatorLines() const { return m_hideLines; }
    void HideIndicatorLines(bool hide);
    /// Hides the alert at that price until the alerts are read again.
    void hideAlert(double price);

    // --- The user's lines. A change is saved at once, on top of what another window may have saved; an error where
    // that fails.

    /// The lines whose bar is on the chart.
    const std::vector<DrawnLine>& lines() const { return m_lines; }
    void addLine(const DrawnLine& line, std::optional<DrawnLine> inPlaceOf = {});
    void removeLine(DrawnLine line);
    void removeLines(DrawnLine::Kind kind);
    double anchorPrice(const DrawnLine& line) const;

    // --- Ticks

    /// A chart that nobody looks at asks for no prices; it catches up when it is live again.
    void Live(bool live);
    bool isTicking() const { return !m_tasks.idle() || m_prices->isFetching(); }

    /// Whether a tick has to wait for its quote: the ground behind the last bar is coloured then. Stays true on a daily
    /// or weekly chart that got none.
    bool awaitsQuote() const { return m_prices->awaitsQuote(); }
    /// True when no price comes any more though the chart asks for it: the last one is old.
    bool isSilent() const { return m_prices->isSilent(); }

private:
    // Opening.cpp
    Task<void> openPrices();
    Task<void> openIntraday();
    Task<void> openDailyOrWeekly();
    void takeOpens();
    void leaveRoomAtExtreme();

    // Ticks.cpp
    bool isComplete() const;
    void setPace(events::milliseconds interval);
    void startTicks(events::milliseconds interval);
    void tick();
    void endTicks();
    Task<void> liveTick();

    // Chart.cpp
    void takeOver(std::size_t row);
    void showFrom(std::size_t row);
    void setPrice(double price);
    bool isToday(const Bar& bar) const;
    bool endsToday() const { return !m_bars.empty() && isToday(m_bars.back()); }
    std::int64_t keyOf(const Bar& bar) const { return barKey(bar.time, m_interval); }
    Scale extremes() const;
    void SetScaleMax(double price);
    void SetScaleMin(double price);
    void makeRoom(const Bar& bar);
    void countVolume();
    void widenBySavedScale();
    void saveScale(std::string_view end, double price) const;
    std::string scaleKey(std::string_view end) const;
    std::string linesPath() const;
    void adaptLines() const;
    void takeLines(const LinesFile& file);
    void changeLines(const std::function<void(std::vector<DrawnLine>&)>& change);

    Suite& m_suite;
    Scripts& m_scripts;
    GannTable& m_gann;
    const std::string m_name;
    const int m_interval;
    Script* m_record = nullptr;
    dfile m_file;

    std::optional<LivePrices> m_prices; // once it is open
    std::vector<Bar> m_bars;            // the bars of `m_prices` as they are drawn
    double m_averageVolume = 0;
    Scale m_scale;
    std::vector<double> m_grid;
    std::vector<Level> m_levels;
    bool m_hideLines = false;
    std::vector<DrawnLine> m_lines;

    bool m_live = true;
    bool m_missedTick = false;
    events::Timer m_timer;
    events::Timer m_catchUp;
    events::Tasks m_tasks;
};

}
