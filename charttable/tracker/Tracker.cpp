#include "charttable/tracker/Tracker.h"

#include <algorithm>

#include "platform/files/Files.h"
#include "shared/pricefiles/dfile.h"
#include "shared/settings/Suite.h"
#include "shared/stock/RunningBar.h"

namespace charttable {

namespace {

constexpr int daysLoaded = 600;
constexpr int daysListed = 451;
constexpr int daysWithoutAverages = 2;

constexpr TrackerColumn columns[] = {
    {"Open", &CRow::iopen},
    {"High", &CRow::ihigh},
    {"Low", &CRow::ilow},
    {"Close", &CRow::iclose},
    {"Volume", &CRow::ivolume}, // in lakhs
    {"4DMA", &CRow::i4DMA},
    {"4DMA%", &CRow::i4DMAPerc},
    {"5DMA", &CRow::i5DMA},
    {"5DMA%", &CRow::i5DMAPerc},
    {"20DMA", &CRow::i20DMA},
    {"20DMA%", &CRow::i20DMAPerc},
    {"30DMA", &CRow::i30DMA},
    {"30DMA%", &CRow::i30DMAPerc},
    {"50DMA", &CRow::i50DMA},
    {"50DMA%", &CRow::i50DMAPerc},
    {"100DMA", &CRow::i100DMA},
    {"100DMA%", &CRow::i100DMAPerc},
    {"200DMA", &CRow::i200DMA},
    {"200DMA%", &CRow::i200DMAPerc},
    {"3x31%", &CRow::i3DMA, &CRow::i31DMA},
    {"5x20%", &CRow::i5DMA, &CRow::i20DMA},
    {"5x50%", &CRow::i5DMA, &CRow::i50DMA},
    {"20x50%", &CRow::i20DMA, &CRow::i50DMA},
    {"20x100%", &CRow::i20DMA, &CRow::i100DMA},
    {"20x200%", &CRow::i20DMA, &CRow::i200DMA},
    {"50x100%", &CRow::i50DMA, &CRow::i100DMA},
    {"50x200%", &CRow::i50DMA, &CRow::i200DMA},
    {"LDC%", &CRow::iclose, &CRow::iclose, true},
    {"Pi%", &CRow::iPiPerc},
};

constexpr std::pair<double CRow::*, double CRow::*> watchedPairs[] = {
    {&CRow::i5DMA, &CRow::i50DMA},
    {&CRow::i20DMA, &CRow::i50DMA},
    {&CRow::i50DMA, &CRow::i100DMA},
};

}

int TrackerSheet::days() const
{
    return std::clamp(rows.Count() - daysWithoutAverages, 0, daysListed);
}

Task<TrackerSheet> loadTrackerSheet(const Market& market, const Script& stock)
{
    const Configuration& config = market.suite.config;
    TrackerSheet sheet{CRows(market)};
    dfile file(market.suite, stock.iName);
    try {
        co_await file.Update(interval::daily);
    } catch (const UpdateError& error) {
        if (!files::exists(file.FilePathDOxa()))
            throw;
        sheet.failure = error.description();
    }
    if (!files::exists(file.FilePathDOxa()))
        throw Error(errors::fileNotFound, "There are no DAILY prices of " + stock.iName);
    sheet.rows.LoadFile2(file.FilePathDOxa(), daysLoaded);

    const bool isStored = sheet.rows.Count() > 0 && sheet.rows.Item(1).idate >= config.Files123Date;
    if (const std::optional<RunningBar> bar = barOfDay(stock);
        bar && config.Files123Date > config.DOxa123Date1 && !isStored)
        sheet.rows.add({config.Files123Date, bar->open, bar->high, bar->low, bar->close, bar->volume},
                       CRows::Profile::averages);
    co_return sheet;
}

double TrackerColumn::of(const CRow& day, const CRow& before) const
{
    return level ? CRows::Perc(day.*value, (levelOfDayBefore ? before : day).*level) : day.*value;
}

std::span<const TrackerColumn> trackerColumns()
{
    return columns;
}

Crossed crossing(const CRow& day, const CRow& before)
{
    Crossed crossed = Crossed::none;
    for (const auto& [fast, slow] : watchedPairs) {
        const double now = CRows::Perc(day.*fast, day.*slow);
        const double then = CRows::Perc(before.*fast, before.*slow);
        if (now < 0 && then > 0)
            return Crossed::down;
        if (now > 0 && then < 0)
            crossed = Crossed::up;
    }
    return crossed;
}

}
