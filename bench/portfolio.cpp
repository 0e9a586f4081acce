// The portfolio window with 10,000 trades of 500 stocks over ten years. A view should fill in 100 ms, and a quote reply
// be in the rows within two frames. Needs a display.

#include <benchmark/benchmark.h>

#include "bench/Screen.h"
#include "platform/desktop/Menu.h"
#include "portfolio/boxes/frmBox.h"
#include "shared/stock/Scripts.h"
#include "testing/Installation.h"

namespace {

using namespace portfolio;

constexpr int stocks = 500;

struct Desk : Installation {
    BenchApplication application;
    Suite suite{root(), clock};
    Scripts scripts{suite};
    start::Sibling sibling{suite, scripts};
    Session session{sibling};
    frmBox window{session};

    Desk()
    {
        std::vector<trade> trades;
        for (int i = 0; i < 10'000; ++i)
            trades.push_back({.Pid = 1 + i % 10,
                              .iname = "STOCK" + std::to_string(i * 7 % stocks),
                              .quantity = 1.0 + i % 90,
                              .tradePrice = 100.0 + i % 700,
                              .tradeDate = 17'000 + i * 3650 / 10'000,
                              .tradeID = i,
                              .status = trade::open});
        box db(window.DatabaseFile);
        db.importTrades(trades, box::Known::store);
        db.rebuildStocksTable();

        // As long as the real records, which have some eighty fields.
        std::string others;
        for (int field = 0; field < 80; ++field)
            others += "\"someOtherFigure" + std::to_string(field) + "\":1234.5678,";
        Names records;
        for (int i = 0; i < stocks; ++i)
            records.push_back("{" + others +
                              R"("regularMarketPrice":450.5,"regularMarketChangePercent":1.5,"symbol":"STOCK)" +
                              std::to_string(i) + ".NS\"}");
        files::replace(suite.config.foxDir() + "boxData.txt",
                       R"({"quoteResponse":{"result":[)" + text::join(records, ",") + R"(],"error":null}})");
        window.LoadMe();
    }
};

Desk& desk()
{
    static Desk only;
    return only;
}

/// The view's groups, then all trades.
void view(benchmark::State& state, const char* line)
{
    frmBox& window = desk().window;
    for (auto _ : state) {
        window.menus()(line).click();
        window.lvP->onCurrent(window.lvP->row(0));
        QCoreApplication::processEvents();
    }
    state.counters["rows"] = window.lv->count();
}
BENCHMARK_CAPTURE(view, dates, "mnuViewByDates")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(view, names, "mnuViewByNames")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(view, boxes, "mnuViewByBoxes")->Unit(benchmark::kMillisecond);

void replyIntoRows(benchmark::State& state)
{
    frmBox& window = desk().window;
    window.menus()("mnuViewByBoxes").click();
    window.lvP->onCurrent(window.lvP->row(0));
    for (auto _ : state) {
        events::runToEnd(window.UpdateUsingYahoo2(true));
        QCoreApplication::processEvents();
    }
}
BENCHMARK(replyIntoRows)->Unit(benchmark::kMillisecond);

}
