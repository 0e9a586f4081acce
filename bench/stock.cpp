// The stocks of a whole exchange: loaded from the files of the day, and moved by one live feed.

#include <benchmark/benchmark.h>

#include "server/market/DataFiles.h"
#include "server/market/Market.h"
#include "shared/settings/test/Installation.h"
#include "shared/stock/Scripts.h"

namespace {

constexpr int stocks = 2000;
constexpr std::int64_t day = 20250;

/// The sample market's file, its stocks listed again under other names until there are enough.
std::string wholeExchange(const std::string& file)
{
    const std::vector<std::string_view> lines = files::linesIn(file, files::EmptyLines::skip);
    std::string result;
    for (int i = 0; i < stocks; ++i) {
        const std::string_view line = lines[static_cast<std::size_t>(i) % lines.size()];
        const std::string round = std::to_string(static_cast<std::size_t>(i) / lines.size());
        result.append(line.substr(0, line.find(','))).append(round).append(line.substr(line.find(','))).append("\r\n");
    }
    return result;
}

struct Exchange : Installation {
    Exchange()
    {
        const server::Market market(day);
        files::replace(folder / "fire/dtessap",
                       wholeExchange(server::dailyFile(market, day, server::Edition::evening)));
        files::replace(folder / "fire/wtessap",
                       wholeExchange(server::weeklyFile(market, day, server::Edition::evening)));
        scripts.LoadFiles();
        std::string names[] = {"[Settings]\r\n", "[YAHOO]\r\n"};
        for (const Script& record : scripts) {
            names[0] += record.iName + "=NSE:" + record.iName + "\r\n";
            names[1] += record.iName + "=" + record.iName + ".NS\r\n";
        }
        files::replace(folder / "fire/Join.ini", names[0] + names[1]);
    }
    Suite suite{root(), clock};
    Scripts scripts{suite};
};

void load(benchmark::State& state)
{
    Exchange exchange;
    for (auto _ : state)
        exchange.scripts.LoadFiles();
}
BENCHMARK(load)->Unit(benchmark::kMillisecond);

void refresh(benchmark::State& state)
{
    Exchange exchange;
    std::string feeds[2] = {"OK", "OK"};
    for (const Script& record : exchange.scripts) {
        for (int i = 0; i < 2; ++i) {
            std::string& feed = feeds[i];
            feed += "~" + record.iName;
            for (double price : {record.dOpen, record.dHigh, record.dLow, record.Price + 0.05 * i, record.ActualVolume})
                feed += "'" + text::fromNumber(price);
        }
    }
    int tick = 0;
    for (auto _ : state) {
        exchange.scripts.applyFeed(feeds[++tick % 2], true);
        for (Script& record : exchange.scripts)
            record.RefreshPriceVolumeTree();
    }
}
BENCHMARK(refresh)->Unit(benchmark::kMillisecond);

}
