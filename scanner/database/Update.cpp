#include "scanner/database/Update.h"

#include <algorithm>

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "scanner/database/Build.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

namespace scanner {

namespace {

constexpr int patience = 60; // seconds for one page

std::string dateQuery(std::int64_t date, const BarFrame& frame)
{
    return "date=" + text::fromNumber(date) + "&table=" + std::string(frame.ending);
}

}

Task<void> Update::run(Show show)
{
    m_show = show;
    m_loop.emplace(m_suite, m_scripts, show);
    co_await fetchVersions();
    m_step = Step::versions;
    m_failures.add(
        co_await m_loop->run("Checking Db Versions......... ", [](Script&, dfile& file) { file.dropOtherVersion(); }));

    m_step = Step::tuning;
    m_failures.add(co_await m_loop->run("Tuning DB: ", [this](Script&, dfile& file) {
        m_tuner.TuneFile(file.FilePath1());
        for (const BarFrame& frame : databaseFrames)
            m_tuner.TuneFile(file.FilePath(frame.interval));
    }));

    m_suite.common.PostServerLog("zorv - UpdateDB - Start", 3);
    for (const BarFrame& frame : databaseFrames)
        if (m_ini.updates(frame) && (m_suite.config.useYahoo || !isIntraday(frame.interval)))
            co_await updateFrame(frame);

    m_step = Step::end;
    m_ini.storeNow(DBIni::lastUpdated);
    m_suite.common.PostServerLog("zorv - UpdateDB - End", 3);
}

/// Fetches the stocks' data versions anew: the server may have raised them since the day's files came.
Task<void> Update::fetchVersions()
try {
    const Configuration& config = m_suite.config;
    const std::string versions =
        text::decode(co_await m_suite.request.GetFile(config.FilesUrl() + "dbVersion.txt", "a=b", patience));
    // An error page would give every stock the default version, and so cost all others their files.
    if (!text::containsNoCase(versions, "[Settings]"))
        throw Error(errors::network, "the server's dbVersion.txt holds no versions");
    files::replace(config.VersionsFile(), versions);
} catch (const Error& error) {
    m_suite.common.PostServerLog("Data versions - Error - " + error.description(), 3);
}

// --- Prices

Task<void> Update::updateFrame(const BarFrame& frame)
{
    const std::string label(frame.label);
    m_step = Step::prices;
    if (isIntraday(frame.interval)) {
        m_show("updating " + std::to_string(frame.interval) + " Minutes data.............          ");
        co_await updateEveryStock(frame, "DB Update " + label + ": ");
    } else {
        co_await UpdateDailyDWOxa(frame);
    }
    m_ini.store(frame.ending, m_loop->lastUpdated(frame.interval));

    bool cachesAreCurrent = true;
    m_failures.add(co_await m_loop->run("Tuning " + label + ": ", [&](Script&, dfile& file) {
        m_tuner.TuneFile(file.FilePath(frame.interval));
        cachesAreCurrent = cachesAreCurrent && isCacheCurrent(file.FilePath(frame.interval));
    }));
    m_step = Step::builds;
    if (!cachesAreCurrent)
        m_suite.common.StartScrambled(m_suite.config.ZorvExe(), "BUILDOXA2|" + std::to_string(frame.number),
                                      programs::WindowStyle::hidden);
    if (isIntraday(frame.interval))
        m_show((frame.interval == 5 ? "5 Minutes" : label) + " updated successfully....");
}

Task<void> Update::UpdateDailyDWOxa(const BarFrame& frame)
{
    const std::string label(frame.label);
    const std::int64_t since = m_ini.number(frame.ending);
    int place = 1;
    try {
        m_show("Updating DB.......................");
        if (since != 0)
            co_await applyDates(frame, since);
        place = 2;
        co_await updateEveryStock(frame, since != 0 ? "Tuning " + label + " - " : "DB Update " + label + ": ");
    } catch (const Error& error) {
        const std::string text = error.description() + " DWOxa(" + std::to_string(place) + ")";
        m_suite.common.PostServerLog("zorv - UpdateDailyDWOxa - Error - " + text, 3);
        throw Error(errors::network, text);
    }
}

/// Fetches the missing days with one request a day for all stocks. A stock that fails here gets a request of its own
/// afterwards.
Task<void> Update::applyDates(const BarFrame& frame, std::int64_t since)
{
    const std::string dates =
        co_await m_suite.request.GetText(m_suite.config.aspUrl() + "datelist.php", dateQuery(since, frame), patience);
    std::int64_t next = since;
    for (std::string_view item : text::split(text::piece(text::piece(dates, '\n', 0), '\r', 0), ",")) {
        const std::int64_t date = text::whole(text::number(item).value_or(0));
        const std::int64_t prior = std::exchange(next, date);
        if (date == 0)
            continue;
        const std::string day = text::format(Configuration::GetDate(date), "DD-MMM-YYYY");
        m_show("updating for " + day);
        ByStock rows = co_await GetRowsByDate(date, frame);
        co_await m_loop->run("DB Update " + std::string(frame.label) + ": " + day + " - ",
                             [&](Script& stock, dfile& file) { return addRow(file, frame, rows[stock.iName], prior); });
    }
}

Task<Update::ByStock> Update::GetRowsByDate(std::int64_t date, const BarFrame& frame)
{
    const std::string reply =
        co_await m_suite.request.GetText(m_suite.config.aspUrl() + "oxabydate.php", dateQuery(date, frame), patience);
    ByStock rows;
    for (std::string_view line : files::linesIn(reply, files::EmptyLines::skip)) {
        if (!text::contains(line, "'"))
            throw Error(errors::outOfRange, "The server's rows of a day have a line without a stock");
        const std::string name(text::piece(line, '\'', 0));
        if (!rows.emplace(name, text::piece(line, '\'', 1)).second)
            throw Error(errors::duplicateKey, "The server's rows of a day name " + name + " twice");
    }
    co_return rows;
}

Task<void> Update::addRow(dfile& file, const BarFrame& frame, std::string row, std::int64_t priorDate)
{
    if (!isCurrent(file, frame))
        co_await (frame.interval == interval::daily ? file.UpdateDOxa(row, priorDate)
                                                    : file.UpdateWOxa(row, priorDate));
}

Task<void> Update::updateEveryStock(const BarFrame& frame, std::string label)
{
    const Failures failures = co_await m_loop->run(label, [&](Script&, dfile& file) { return topUp(file, frame); });
    failures.throwIfAllOf(m_loop->count());
    if (!isIntraday(frame.interval))
        co_await m_loop->requireNewest(frame.interval);
    m_failures.add(failures);
}

Task<void> Update::topUp(dfile& file, const BarFrame& frame)
{
    m_tuner.TuneFile(file.FilePath(frame.interval));
    if (!isCurrent(file, frame))
        co_await file.Update(frame.interval);
}

/// Looks at the file's first line only. `dfile::Update` would read the whole file, which was just checked, to find the
/// same.
bool Update::isCurrent(const dfile& file, const BarFrame& frame) const
{
    const Configuration& config = m_suite.config;
    const std::int64_t newest = isIntraday(frame.interval)          ? config.Files123CloseTime()
                                : frame.interval == interval::daily ? config.DOxa123Date1
                                                                    : config.WOxa123Date1;
    return dfile::LastUpdated(file.FilePath(frame.interval)) >= std::max<std::int64_t>(newest, 1);
}

}
