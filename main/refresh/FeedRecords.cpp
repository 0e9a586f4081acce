#include "main/refresh/FeedRecords.h"

#include "platform/text/Error.h"
#include "platform/text/Lakh.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Feed.h"
#include "shared/stock/Scripts.h"

namespace {

void keepPreviousValues(Script& record)
{
    record.xPrice = record.Price;
    record.xdLDVPerc = record.dLDVPerc;
    record.xwLDVPerc = record.wLDVPerc;
    record.dxChangePerc = record.dChangePerc;
    record.wxChangePerc = record.wChangePerc;
}

template <class Step, class... Arguments>
void run(const Step& step, Arguments&... arguments)
{
    try {
        if (step)
            step(arguments...);
    } catch (const Error&) {
        // The step would fail again at every refresh, and prices matter more than a box.
    }
}

/// One stock's refresh; true when the feed brought something new. Each step reads what those before it left, so their
/// order is binding.
bool refreshRecord(Script& record, const FeedRecord& feed, const RefreshSteps& steps, std::int64_t now)
{
    keepPreviousValues(record);
    record.ActualVolume = feed.volume;
    record.PriceMinute = now;
    const bool isSame = record.Price == feed.price && record.dOpen != 0 && record.innerVol == feed.volumeText;
    if (isSame || !steps.afterGap)
        record.RefreshPriceVolumeTree(); // of the price until now
    if (isSame)
        return false;
    record.take(feed);
    record.dVolume = record.wtVolume = feed.volume / text::lakh; // It may fall, which mends a wrong one.
    record.innerVol = feed.volumeText;
    if (steps.afterGap)
        record.RefreshPriceVolumeTree();
    record.Refresh(record.Price);
    run(steps.engine, record);
    run(steps.filter, record);
    record.RefreshAfterNotifications();
    return true;
}

}

RefreshResult refreshRecords(const Scripts& scripts, std::string_view feed, const RefreshSteps& steps)
{
    FeedReader reader(feed);
    if (!reader.valid())
        throw Error(errors::network, "The server sent no quotes");

    RefreshResult result;
    int dailyGreens = 0, weeklyGreens = 0;
    FeedRecord values;
    while (reader.next(values)) {
        Script* record = values.price > 0 ? scripts.find(values.name) : nullptr;
        if (!record)
            continue;
        result.found = true;
        try {
            if (refreshRecord(*record, values, steps, scripts.market().suite.config.ServerTime))
                result.changed = true;
        } catch (const Error&) {
            // A figure that no stock can have. The others' prices count.
        }
        dailyGreens += record->dChangePerc >= 0;
        weeklyGreens += record->wChangePerc >= 0;
    }
    result.dailyAdvances = advances(dailyGreens, scripts);
    result.weeklyAdvances = advances(weeklyGreens, scripts);
    return result;
}

void finishRefresh(const RefreshResult& result, const RefreshSteps& steps)
{
    run(steps.filteredCount);
    run(steps.customView, result);
    if (result.changed)
        run(steps.alerts);
    run(steps.sounds);
}

std::string advances(int greens, const Scripts& scripts)
{
    double part = scripts.Count() > 0 ? 100.0 * greens / scripts.Count() : 0;
    return text::format(part, text::Pattern::decimals2) + "%";
}
