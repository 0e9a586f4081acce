#include "scanner/scans/IntraTrend.h"

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "scanner/loop/Live.h"
#include "scanner/scans/ScanList.h"
#include "shared/settings/Suite.h"
#include "shared/stock/RunningBar.h"
#include "shared/stock/Scripts.h"

namespace scanner {

namespace {

constexpr double noise = 1e-7; // Prices have a few decimals: a smaller difference is the rounding of doubles.

struct Bars {
    int count = 0;
    double length = 0;

    bool outweigh(const Bars& others) const { return length > others.length + noise && count > others.count; }
};

bool IsNearHigh(double low, double close, double high)
{
    return low > 0 && close > 0 && close >= high - (high - low) / 7 - noise;
}

bool IsNearLow(double low, double close, double high)
{
    return low > 0 && close > 0 && close <= low + (high - low) / 7 + noise;
}

}

std::optional<Trend> GetIntraTrend(const drows& day)
{
    if (day.Count() == 0)
        return {};
    Bars rising, falling;
    for (const dRow& bar : day) {
        if (bar.iclose == bar.iopen)
            continue;
        Bars& bars = bar.iclose > bar.iopen ? rising : falling;
        ++bars.count;
        bars.length += std::abs(bar.iclose - bar.iopen);
    }

    const double low = day.MinPrice, close = day.LastRow().iclose, high = day.MaxPrice;
    const bool up = rising.outweigh(falling) && IsNearHigh(low, close, high);
    const bool down = falling.outweigh(rising) && IsNearLow(low, close, high);
    if (!up && !down)
        return {};
    return Trend{up, "WB LEN: " + text::fixed(rising.length, 2) + "    WB: " + std::to_string(rising.count) +
                         "    RB LEN: " + text::fixed(falling.length, 2) + "     RB: " + std::to_string(falling.count) +
                         (up ? "    %LP: " : "    %HP: ") +
                         text::fromNumber(text::round2((close / (up ? low : high) - 1) * 100))};
}

Task<void> TrendScan::run(Scripts& scripts, Show show)
{
    Suite& suite = scripts.market().suite;
    if (needsLivePrices(suite))
        co_await fetchLivePrices(scripts);
    StockLoop loop(suite, scripts, std::move(show));
    loop.keepOnly(readScanList(suite.config));
    failures = co_await loop.run("Scanning ", [&](Script& stock, dfile& file) { return scan(suite, stock, file); });
    metOldFiles = metOldFiles || (!update && m_newestDay == 0 && loop.count() > 0);
    std::erase_if(hits, [this](const TrendHit& hit) { return hit.day < m_newestDay; });
}

Task<void> TrendScan::scan(Suite& suite, Script& stock, dfile& file)
{
    if (update)
        co_await file.Update1();
    if (!files::exists(file.FilePath1()))
        co_return;
    drows day(suite);
    day.LoadFileForChart(file.FilePath1(), 1);
    if (day.Count() == 0)
        co_return;
    m_newestDay = std::max<std::int64_t>(m_newestDay, day.LastRow().day());
    if (day.LastRow().day() < dayOfMinutes(suite)) {
        metOldFiles = metOldFiles || (!update && hasTraded(stock));
        co_return;
    }
    if (std::optional<Trend> trend = GetIntraTrend(day)) {
        stock.Refresh(stock.Price);
        hits.push_back({&stock, std::move(*trend), day.LastRow().day()});
    }
}

}
