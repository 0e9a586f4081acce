#include "chartfeed/feeds/Snapshots.h"

#include <algorithm>

#include "chartfeed/Session.h"
#include "chartfeed/broker/ImportFiles.h"
#include "platform/files/IniFile.h"

namespace chartfeed {

namespace {

void noteSpan(Session& session, std::int64_t minute)
try {
    if (minute > session.SnapsUntil + 1)
        session.SnapsSince = minute;
    session.SnapsUntil = minute;
    files::writeIni(session.SnapsFile(), "Snapshots", std::to_string(session.SnapsSince), std::to_string(minute));
} catch (const Error&) {
    // The next minute tries again. The feed goes on.
}

}

Task<void> snapMinutes(Session& session, std::string activeStock)
{
    const Configuration& config = session.config;
    const std::vector<std::string> names = session.listed(Listed::all);
    // The chart service's first bar holds the market's first minute, and ends with it.
    const std::int64_t minute = std::max(session.suite.marketTime.minute(), config.Files123OpenTime() + 1);
    std::string rows(minuteLayout.header);
    bool hasBegun = false;
    for (const std::string& name : names) {
        const auto found = session.LiveBarsByName.find(name);
        if (name == activeStock || found == session.LiveBarsByName.end() || session.priceOf(name) <= 0)
            continue;
        drows& bars = found->second;
        const Script& record = session.scripts.Item(name);
        // From the close on no bar begins, and one of an earlier hour isn't the day's last.
        if (minute >= config.Files123CloseTime() && session.endsEarly(bars.LastUpdated()))
            continue;
        // A quote without a volume must not make the next one look like the whole day's in one minute.
        const int before = bars.Count();
        bars.Update(record.Price, record.ActualVolume > 0 ? record.ActualVolume : bars.AllVolume, minute);
        bars.LastRow().ivolume = std::max(0.0, bars.LastRow().ivolume);
        appendMinuteRow(rows, name, bars.LastRow());
        hasBegun |= bars.Count() > before;
    }
    if (hasBegun)
        noteSpan(session, minute);
    return importRows(session, "snap.txt", std::move(rows), minuteLayout);
}

Task<void> snapDays(Session& session)
{
    std::string rows(dayLayout.header);
    for (const Script& record : session.scripts)
        if (const std::optional<RunningBar> day = barOfDay(record))
            appendDayRow(rows, session.kind.ticker(record.iName),
                         {session.config.Files123Date, day->open, day->high, day->low, day->close, day->volume});
    return importRows(session, "snap.txt", std::move(rows), dayLayout);
}

}
