// One pass of the spreadsheet feed at its largest, 299 stocks by 98 formulas, into a LibreOffice of its own.

#include <QCoreApplication>
#include <benchmark/benchmark.h>

#include "bench/Exchange.h"
#include "platform/spreadsheet/test/Workbooks.h"
#include "portfolio/sheetfeed/SheetFeed.h"

namespace {

using Mode = portfolio::SheetFeed::Mode;

void feedSheet(benchmark::State& state, Mode mode)
{
    int argc = 0;
    QCoreApplication application(argc, nullptr);
    Exchange exchange;
    exchange.scripts.applyFeed(exchange.feed(0.05), true);

    spreadsheet::Row formulas{""};
    for (int days = 2; formulas.size() <= 98; ++days)
        for (const std::string& formula :
             {std::to_string(days) + "DMA%", "IF2(Price > " + std::to_string(days) + "DH, \"Up\", True, \"Down\")"})
            formulas.push_back(formula);
    spreadsheet::Rows names{{"NAME"}};
    for (int position = 1; position <= 299; ++position)
        names.push_back({exchange.scripts.Item(position).iName});
    const std::string path =
        writeWorkbook(exchange.folder / "feed.xlsx", {{"View", names}, {"Config", {{"#View"}, formulas}}});

    spreadsheet::Office office(exchange.clock, bridgeFolder(), spreadsheet::Whose::own);
    portfolio::SheetFeed feed(exchange.scripts, events::runToEnd(office.open(path), officePatience));
    events::runToEnd(feed.SetViewSheet());
    for (auto _ : state) {
        events::runToEnd(feed.followActiveSheet());
        events::runToEnd(feed.write(mode));
    }
    events::runToEnd(office.closeSpreadsheets());
}
BENCHMARK_CAPTURE(feedSheet, snapshot, Mode::snapshot)->Iterations(20)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(feedSheet, rowByRow, Mode::rowByRow)->Iterations(3)->UseRealTime()->Unit(benchmark::kMillisecond);

}
