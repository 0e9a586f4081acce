// The market watch with 2,000 stocks at full HD. A refresh is measured whole, from the feed's text to the painted
// screen, with every price moving; a frame is 16 ms. Needs a display (or QT_QPA_PLATFORM=offscreen).

#include <benchmark/benchmark.h>

#include "bench/Exchange.h"
#include "bench/Screen.h"
#include "main/filters/Filters.h"
#include "main/hooks/Hooks.h"
#include "main/marketwatch/frmGoogle.h"
#include "main/refresh/FeedRecords.h"
#include "server/SampleServer.h"
#include "server/pages/Pages.h"

namespace {

struct Screen {
    Screen()
    {
        server::Site site({.stocks = 1});
        files::replace(exchange.suite.config.ColIniFile(), server::columnProfiles({site, "", "", "", ""}).body);
        program.scripts.LoadFiles();
        window.LoadMe();
        window.setState(desktop::WindowState::normal);
        showAtFullHD(window);
    }

    void paint() { paintNow(window); }

    BenchApplication application;
    Exchange exchange;
    Program program{exchange.suite};
    frmGoogle window{program};
};

Screen& screen()
{
    static Screen only;
    return only;
}

void refresh(benchmark::State& state)
{
    Screen& shown = screen();
    const std::string feeds[] = {shown.exchange.feed(0), shown.exchange.feed(0.05)};
    int tick = 0;
    for (auto _ : state) {
        refreshRecords(shown.program.scripts, feeds[++tick % 2]);
        shown.window.refreshRows();
        shown.paint();
    }
}
BENCHMARK(refresh)->Unit(benchmark::kMillisecond);

/// With three filters on, which let some 150 rows in or out each time.
void refreshFiltered(benchmark::State& state)
{
    Screen& shown = screen();
    Filters& filters = shown.program.filters;
    const std::string feeds[] = {shown.exchange.feed(0), shown.exchange.feed(0.5)};
    filters.AutoRefreshFilters();
    filters.AddFreeScript(shown.program.scripts.FormatScript("Price > 20"));
    filters.pick(23);
    filters.pick(33);
    int tick = 0, moved = 0;
    for (auto _ : state) {
        const int before = shown.window.rowCount();
        const RefreshSteps& steps = shown.program.hooks.refresh;
        refreshRecords(shown.program.scripts, feeds[++tick % 2], steps);
        steps.filteredCount();
        shown.window.refreshRows();
        shown.paint();
        moved += std::abs(shown.window.rowCount() - before);
    }
    state.counters["rowsMoved"] = double(moved) / tick;
    filters.AutoRefreshFilters();
    filters.FilterRemove();
}
BENCHMARK(refreshFiltered)->Unit(benchmark::kMillisecond);

enum class Timed { applying, unpicking, removing };

/// One of the three ways in which the condition changes the whole list.
void filter(benchmark::State& state, Timed timed, int condition)
{
    Screen& shown = screen();
    for (auto _ : state) {
        for (bool on : {true, false}) {
            const bool counts = on == (timed == Timed::applying);
            if (!counts)
                state.PauseTiming();
            shown.program.filters.pick(on || timed == Timed::unpicking ? condition : FilterChoice::removeAll);
            shown.paint();
            if (!counts)
                state.ResumeTiming();
        }
    }
}
BENCHMARK_CAPTURE(filter, applyLeavingFew, Timed::applying, 19)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(filter, applyLeavingHalf, Timed::applying, 5)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(filter, unpick, Timed::unpicking, 19)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(filter, removeAll, Timed::removing, 19)->Unit(benchmark::kMillisecond);

/// Chooses the menu entries in turn.
void choose(benchmark::State& state, const std::vector<std::string>& entries)
{
    Screen& shown = screen();
    std::size_t next = 0;
    for (auto _ : state) {
        shown.window.menus()(entries[++next % entries.size()]).click();
        shown.paint();
    }
}
BENCHMARK_CAPTURE(choose, dailyAndWeekly, {"mnudailyTessapFile", "mnuweeklyTessapFile"})->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(choose, views, {"mnuView1", "mnuView2", "mnuView3"})->Unit(benchmark::kMillisecond);

}
