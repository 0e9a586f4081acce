// The live list at full HD: 2,000 rows by 66 columns, every price moving. Half a frame is 8 ms.
// Needs a display (or QT_QPA_PLATFORM=offscreen).

#include <QScrollBar>
#include <benchmark/benchmark.h>

#include "bench/Market.h"
#include "bench/Screen.h"
#include "platform/desktop/ListView.h"

namespace {

struct Screen {
    BenchApplication application;
    bench::Market market;
    desktop::ListView list;

    Screen()
    {
        bench::showMarket(list, market);
        showAtFullHD(list);
    }

    void paint() { paintNow(list); }
};

Screen& screen()
{
    static Screen only;
    return only;
}

void everyPriceChanges(benchmark::State& state)
{
    Screen& shown = screen();
    for (auto _ : state) {
        state.PauseTiming();
        shown.market.tick();
        state.ResumeTiming();
        shown.list.refresh();
        shown.paint();
    }
}
BENCHMARK(everyPriceChanges)->Unit(benchmark::kMillisecond);

void nothingChanges(benchmark::State& state)
{
    Screen& shown = screen();
    for (auto _ : state) {
        shown.list.refresh();
        shown.paint();
    }
}
BENCHMARK(nothingChanges)->Unit(benchmark::kMillisecond);

void repaintsAll(benchmark::State& state)
{
    Screen& shown = screen();
    for (auto _ : state) {
        shown.list.viewport()->update();
        shown.paint();
    }
}
BENCHMARK(repaintsAll)->Unit(benchmark::kMillisecond);

void scrollsByThreeRows(benchmark::State& state)
{
    Screen& shown = screen();
    QScrollBar& bar = *shown.list.verticalScrollBar();
    for (auto _ : state) {
        bar.setValue(bar.value() >= bar.maximum() ? 0 : bar.value() + 3 * shown.list.rowHeight());
        shown.paint();
    }
}
BENCHMARK(scrollsByThreeRows)->Unit(benchmark::kMillisecond);

void sortsByNumber(benchmark::State& state)
{
    Screen& shown = screen();
    int column = 0;
    for (auto _ : state) {
        column = column % 60 + 1;
        shown.list.sort(column, desktop::SortOrder::descending); // by price and by change in turn
        shown.paint();
    }
}
BENCHMARK(sortsByNumber)->Unit(benchmark::kMillisecond);

void fillsAnew(benchmark::State& state)
{
    Screen& shown = screen();
    for (auto _ : state) {
        {
            desktop::ListView::Filling filling(shown.list);
            shown.list.clear();
            for (const bench::Stock& stock : shown.market.stocks())
                shown.list.add(stock.name, stock.name, &stock);
        }
        shown.paint();
    }
}
BENCHMARK(fillsAnew)->Unit(benchmark::kMillisecond);

}
