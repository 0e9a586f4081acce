// The real programs on the whole sample market. `fromClickToWindow` is how long the user waits for another program.
// `wholeDay` goes from the opening to the close at 60 times the speed with a window of every program open, which takes
// eight minutes. It prints each program's memory every hour, and its processor time in a minute after the close.

#include <QCoreApplication>
#include <QTest>
#include <benchmark/benchmark.h>
#include <cstdio>
#include <fstream>
#include <map>
#include <unistd.h>

#include "platform/text/Text.h"
#include "wholeday/RunningSuite.h"

using namespace std::chrono_literals;

namespace {

/// A field of /proc/PID/stat, counted from 1. The programs' names have no blanks.
double statOf(int pid, int field)
{
    std::ifstream file("/proc/" + std::to_string(pid) + "/stat");
    std::string word = "0";
    while (field-- > 0)
        file >> word;
    return std::stod(word);
}

double megabytes(int pid)
{
    return statOf(pid, 24) * double(sysconf(_SC_PAGESIZE)) / (1 << 20);
}

double processorSeconds(int pid)
{
    return (statOf(pid, 14) + statOf(pid, 15)) / double(sysconf(_SC_CLK_TCK));
}

void needApplication()
{
    static int argc = 0;
    static const QCoreApplication application(argc, nullptr);
}

struct Click {
    const char* entry; // of the bar when it has a " > ", else of the right mouse button
    const char* window;
    bool hasList = true;
};

/// The first time isn't counted: it fills the stock's price file.
void fromClickToWindow(benchmark::State& state, Click click)
{
    needApplication();
    RunningSuite suite({});
    suite.start();
    const RemoteWindow watch = suite.window("frmGoogle");
    suite.hurryUntil([&] { return watch.shows("last updated"); });
    auto openAndClose = [&] {
        const auto start = std::chrono::steady_clock::now();
        if (text::contains(click.entry, " > "))
            watch.choose(click.entry);
        else
            watch.rightClickRow("ACC", click.entry);
        const RemoteWindow window = suite.window(click.window);
        suite.waitUntil([&] { return !click.hasList || !window.rows().empty(); });
        const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
        window.close();
        suite.waitUntil([&] { return suite.siblings.running().size() == 1; });
        return time.count();
    };
    openAndClose();
    for (auto _ : state)
        state.SetIterationTime(openAndClose());
}
#define CLICK(name, ...)                                                                                               \
    BENCHMARK_CAPTURE(fromClickToWindow, name, Click{__VA_ARGS__})                                                     \
        ->Iterations(5)                                                                                                \
        ->UseManualTime()                                                                                              \
        ->Unit(benchmark::kMillisecond)
CLICK(barChart, "Bar - 05 MIN", "frmWendle3", false);
CLICK(chartTable, "Excel - 05 MIN", "frmOxa3");
CLICK(stickyNote, "Open - Sticky", "frmSticky", false);
CLICK(history, "History > 5 Day's...", "frmHistory");

void openEverything(RunningSuite& suite)
{
    suite.start();
    const RemoteWindow watch = suite.window("frmGoogle");
    suite.hurryUntil([&] { return watch.shows("last updated"); });
    for (const char* entry : {"Alerts > ON", "Notifications > Notify & Alert » Spikes",
                              "Notifications > Notify & Alert » When day's High Or Low Broken", "tradebook > Open",
                              "File > TUPKA", "Feed > 4. Portfolio", "History > 5 Day's...", "Scan... > Indicators"})
        watch.choose(entry);
    for (const char* entry : {"Bar - 02 MIN", "Excel - 02 MIN", "Excel - Indicators", "Open - Sticky"})
        watch.rightClickRow("ACC", entry);

    const RemoteWindow scanner = suite.window("frmScanner");
    scanner.pick("DAILY Chart");
    scanner.fill(12, "1.Close > 0");
    scanner.click("Start");
    suite.window("frmScanResult");

    const RemoteWindow portfolio = suite.window("frmBox");
    watch.rightClickRow("ACC", "tradebook - Buy");
    const RemoteWindow position = suite.window("frmPosition");
    position.pick("Open");
    position.click("OK");
    portfolio.choose("Update > Start Auto Refresh");

    watch.choose("Feed > 1. Amibroker");
    const RemoteWindow feed = suite.window("frmFeed", "Start Feeding");
    suite.waitUntil([&] { return !feed.rows().empty(); });
    feed.clickRow("ACC");
    feed.click("Open In Amibroker");
    suite.window("frmQuotations", "ACC - ");
    feed.click("Start Feeding");
    for (const char* kind : {"frmHistory", "frmWendle3", "frmOxa3", "frmSticky"})
        suite.window(kind);
}

void wholeDay(benchmark::State& state)
{
    needApplication();
    RunningSuite suite({.at = "09:16", .administrator = true});
    openEverything(suite);
    const std::vector<programs::Running> programs = suite.siblings.running();
    auto printRow = [&](const std::string& title, auto figureOf) {
        std::printf("%-16s", title.c_str());
        for (const programs::Running& program : programs)
            std::printf("%10.1f", figureOf(program.pid));
        std::puts("");
    };
    std::printf("%16s", "");
    for (const programs::Running& program : programs)
        std::printf("%10s", program.name.c_str());
    std::puts("");

    for (auto _ : state) {
        suite.speed(60);
        for (int hour = 0; hour < 7; ++hour) {
            QTest::qWait(hour == 0 ? 30'000 : 60'000);
            suite.server.clearLog();
            printRow("MB at " + text::format(suite.now(), "hh:nn"), megabytes);
        }
    }

    suite.speed(1);
    std::map<int, double> before;
    for (const programs::Running& program : programs)
        before[program.pid] = processorSeconds(program.pid);
    QTest::qWait(60'000);
    printRow("ms a minute idle", [&](int pid) { return 1000 * (processorSeconds(pid) - before[pid]); });

    if (const std::vector<std::string> complaints = suite.complaints(); !complaints.empty())
        state.SkipWithError(complaints.front().c_str());
}
BENCHMARK(wholeDay)->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);

}
