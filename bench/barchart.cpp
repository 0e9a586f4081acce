// A bar chart at full HD. Laying out and painting may take a quarter of a frame, 4 ms.
// Needs a display (or QT_QPA_PLATFORM=offscreen).

#include <QKeyEvent>
#include <benchmark/benchmark.h>
#include <cmath>

#include "barchart/Program.h"
#include "barchart/windows/frmStockList.h"
#include "barchart/windows/frmWendle3.h"
#include "bench/Exchange.h"
#include "bench/Screen.h"
#include "shared/alerts/Alert.h"

namespace barchart {

namespace {

constexpr int listed = 500;
constexpr std::int64_t day = 20250;

/// Closed days, so that no chart asks for anything.
struct Prices {
    BenchApplication application;
    Exchange exchange;
    start::Sibling sibling{exchange.suite, exchange.scripts};
    Program program{sibling};

    Prices()
    {
        Configuration& config = exchange.suite.config;
        config.Files123Date = config.DOxa123Date1 = day;
        config.LogLevel = 0;
        std::vector<std::string> lines;
        for (int step = 1; step <= 5120; ++step)
            lines.push_back(text::fromNumber(text::round2(step * step / 64.0)));
        files::replaceLines(config.GannFile(), lines);
        lines.clear();
        for (int i = 1; i <= listed + 1; ++i) {
            const Script& record = exchange.scripts.Item(i);
            writeBars(record, interval::daily, day, 1, 720);
            if (i % 3 == 1)
                lines.push_back(Alert{.iD = "1", .aName = record.iName, .Price = record.Price}.Row());
        }
        files::replaceLines(config.foxDir() + "alerts.db", lines);
        writeBars(exchange.scripts.Item(1), 2, config.Files123CloseTime(), 2, 188);
    }

    /// Writes bars that swing so far that every level is on the scale.
    void writeBars(const Script& record, int interval, std::int64_t newest, int step, int count)
    {
        const auto price = [&](int i) { return text::round2(record.Price * (1 + 0.15 * std::sin(i / 9.0))); };
        std::vector<std::string> lines;
        for (int i = 0; i < count; ++i) {
            const auto [low, high] = std::minmax({price(i + 1), price(i)});
            lines.push_back(
                dRow{newest - i * step, price(i + 1), high * 1.01, low * 0.99, price(i), 100.0 + i % 17}.Record());
        }
        dfile file(exchange.suite);
        file.iname(record.iName);
        files::replaceLines(file.FilePath(interval), lines);
    }
};

Program& program()
{
    static Prices only;
    return only.program;
}

struct Screen {
    frmWendle3 window{program()};

    Screen()
    {
        window.load();
        showAtFullHD(window);
    }

    Chart& show(int interval)
    {
        const auto chart = program().newChart(program().scripts.Item(1).iName, interval);
        events::runToEnd(chart->OpenChart());
        window.showChart(chart);
        paintNow(window);
        return *chart;
    }
};

void layOutAndPaint(benchmark::State& state)
{
    Screen shown;
    Chart& chart = shown.show(int(state.range()));
    for (auto _ : state) {
        chart.Resize();
        paintNow(shown.window);
    }
    state.counters["levels"] = double(chart.levels().size());
    state.counters["width"] = shown.window.width();
}
BENCHMARK(layOutAndPaint)->Arg(2)->Arg(interval::daily)->Unit(benchmark::kMillisecond);

void hoverOverTheNextBar(benchmark::State& state)
{
    Screen shown;
    shown.show(2);
    int step = 0;
    for (auto _ : state) {
        const QPointF place(200 + ++step % 100 * 10, 300);
        QMouseEvent move(QEvent::MouseMove, place, place, Qt::NoButton, {}, {});
        QCoreApplication::sendEvent(shown.window.BarChart1, &move);
        paintNow(shown.window);
    }
}
BENCHMARK(hoverOverTheNextBar)->Unit(benchmark::kMillisecond);

void openADailyChart(benchmark::State& state)
{
    Screen shown;
    for (auto _ : state)
        shown.show(interval::daily);
}
BENCHMARK(openADailyChart)->Unit(benchmark::kMillisecond);

void walkThroughLoadedCharts(benchmark::State& state)
{
    Screen shown;
    shown.show(interval::daily);
    frmStockList list(program());
    list.LoadMe(0, shown.window);
    int steps = 0;
    const auto step = [&] {
        const bool down = steps++ / (listed - 1) % 2 == 0;
        QKeyEvent key(QEvent::KeyPress, down ? Qt::Key_Down : Qt::Key_Up, {});
        QCoreApplication::sendEvent(list.lb, &key);
        while (shown.window.chart()->name() != list.lb->current()->text())
            QCoreApplication::processEvents();
        paintNow(shown.window);
        paintNow(list);
    };
    for (int i = 1; i < listed; ++i)
        step();
    for (auto _ : state)
        step();
    list.unload();
}
BENCHMARK(walkThroughLoadedCharts)->Unit(benchmark::kMillisecond);

}

}
