#include "scanner/replies/Replies.h"

#include "platform/files/Files.h"
#include "scanner/database/DBIni.h"
#include "scanner/loop/Live.h"
#include "scanner/loop/Progress.h"
#include "scanner/replies/DayLines.h"
#include "scanner/replies/frmTime.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

namespace scanner {

namespace {

/// The lines of one reply, from each stock's file of single minutes.
class DayReply
{
public:
    using Fetch = std::function<Task<void>(dfile&)>; // brings the file as far as the reply needs it
    using Line = std::function<std::string(const std::string& name, const drows& rows)>;

    DayReply(Suite& suite, Scripts& scripts, Show show) : m_suite(suite), m_loop(suite, scripts, std::move(show)) {}

    Task<void> gather(std::string label, Fetch fetch, Line line)
    {
        m_failures = co_await m_loop.run(label, [&](Script&, dfile& file) { return take(file, fetch, line); });
        co_await requireSameDay();
        if (const std::int64_t today = dayOfMinutes(m_suite); today > 0)
            m_day = today;
        const auto isOfDay = [this](const auto& entry) { return entry.second.day == m_day; };
        if (m_loop.count() == 0 || std::ranges::any_of(m_lines, isOfDay))
            co_return;
        if (!m_lines.empty())
            throw Error(errors::server, noMinutes(m_suite));
        m_failures.add(m_withoutBars);
        throw Error(errors::network, m_failures.summary());
    }

    /// A stock that failed has its name alone, and the main program keeps what it has of it. Empty for a stock without
    /// bars of the reply's day: its file may still have those of its last day, and no reply says of which day its
    /// figures are.
    std::string line(const Script& stock) const
    {
        if (m_failures.has(stock.iName))
            return stock.iName;
        const auto found = m_lines.find(stock.iName);
        return found != m_lines.end() && found->second.day == m_day ? found->second.text : "";
    }

    const Failures& failures() const { return m_failures; }
    std::int64_t lastUpdated() const { return m_loop.lastUpdated(1); }

private:
    /// An error after a night's sleep: the main program would take the reply for one of its new day.
    Task<void> requireSameDay()
    {
        if (!co_await m_suite.marketTime.confirm())
            throw Error(errors::network, "The server doesn't tell the time");
        if (m_suite.marketTime.dataIsOld())
            throw Error(errors::server, m_suite.marketTime.oldDataNotice());
    }

    Task<void> take(dfile& file, const Fetch& fetch, const Line& line)
    {
        co_await fetch(file);
        drows rows(m_suite);
        if (files::exists(file.FilePath1()))
            rows.LoadFileForChart(file.FilePath1(), 1);
        if (rows.Count() == 0)
            co_return m_withoutBars.add(file.iname(), "There are no minute bars");
        m_lines[file.iname()] = {rows.LastRow().day(), line(file.iname(), rows)};
        // The reply is of the files' day if any stock has bars of it, so that one bar with a later date doesn't outdate
        // all the others. From the open on, `gather` takes that day in any case.
        const std::int64_t day = rows.LastRow().day();
        const std::int64_t today = m_suite.config.Files123Date;
        m_day = day == today || m_day == today ? today : std::max(m_day, day);
    }

    struct Dated {
        std::int64_t day = 0;
        std::string text;
    };
    Suite& m_suite;
    StockLoop m_loop;
    std::unordered_map<std::string, Dated> m_lines;
    Failures m_failures;
    Failures m_withoutBars; // no failures as long as other stocks have bars
    std::int64_t m_day = 0; // of the reply
};

// --- Backfill

Task<void> fetchForBackFill(Suite& suite, Scripts& scripts, dfile& file, int counter)
{
    constexpr int secondRefresh = 100;
    if (suite.config.RefreshON && (counter == 1 || counter == secondRefresh))
        co_await scripts.UpdateFromGoogle(true);
    co_await file.Update1();
}

Task<void> backFill(Suite& suite, Scripts& scripts, Show show, Failures& failures)
{
    DayReply reply(suite, scripts, show);
    int counter = 0;
    co_await reply.gather(
        "Backfilling 1MIN - ", [&](dfile& file) { return fetchForBackFill(suite, scripts, file, ++counter); },
        [&](const std::string& name, const drows& rows) {
            return backFillLine(name, rows, suite.config.MARKET_OPEN_MINUTE + 1);
        });
    std::string text;
    for (const Script& stock : scripts)
        if (const std::string line = reply.line(stock); !line.empty())
            text += "\r\n" + line;
    files::replace(suite.config.fireDir() + "back1.txt", text);
    failures = reply.failures();
    sendReply(suite, "BACKFILL|0");
}

// --- Buy and sell levels

/// `tillTime` 0 takes any file that is there.
Task<void> fetchUntil(dfile& file, std::int64_t tillTime)
{
    // A file's newest bar may have been stored before it was over.
    if (!files::exists(file.FilePath1()) || (tillTime > 0 && dfile::LastUpdated(file.FilePath1()) <= tillTime))
        co_await file.Update1();
}

Task<void> levels(Suite& suite, Scripts& scripts, Show show, Opening opening, std::int64_t tillTime, Failures& failures)
{
    DayReply reply(suite, scripts, show);
    const int firstMinute = suite.config.MARKET_OPEN_MINUTE + 1;
    co_await reply.gather(
        "Loading for: ", [&](dfile& file) { return fetchUntil(file, tillTime); },
        [&](const std::string& name, const drows& rows) { return levelsLine(name, rows, opening, firstMinute); });
    std::vector<std::string> lines;
    for (const Script& stock : scripts) {
        const std::string line = reply.line(stock);
        lines.push_back(line.empty() ? levelsLine(stock.iName, drows(suite), opening, firstMinute) : line);
    }
    files::replaceLines(suite.config.fireDir() + "bpsp.txt", lines);
    failures = reply.failures();
    sendReply(suite, "LOADBPSP|0");
}

// --- Quotes

std::string quotesFile(const Suite& suite)
{
    return suite.config.fireDir() + "quotes.txt";
}

/// The stock and the step at which the quotes failed, for the log.
struct Place {
    std::string stock;
    int step = 1;
};

Task<void> quotes(Suite& suite, Scripts& scripts, Show show, Place& place)
{
    DayReply reply(suite, scripts, show);
    const auto fetch = [&](dfile& file) {
        place.stock = file.iname();
        return file.Update1();
    };
    co_await reply.gather("Refreshing 2MIN: ", fetch, quoteLine);

    ++place.step;
    std::vector<std::string> lines;
    for (const Script& stock : scripts)
        if (std::string line = reply.line(stock); !line.empty())
            lines.push_back(std::move(line));
    files::replaceLines(quotesFile(suite), lines);
    suite.common.PostServerLog("zorv - UpdateDB2 - End", 8);
    DBIni(suite).store("1", reply.lastUpdated());

    ++place.step;
    show("Refreshing 1MIN Finished...");
    sendReply(suite, "UpdateDB2|0");
    co_await suite.common.WaitSeconds(1);
}

}

void sendReply(Suite& suite, const std::string& command)
{
    programs::start(suite.config.BrackmoorExe(), command, programs::WindowStyle::hidden);
}

Task<void> BackFillBrackmoor(Suite& suite, Scripts& scripts)
{
    Failures failures;
    const Outcome outcome = co_await withProgress("Backfilling Brackmoor",
                                                  [&](Show show) { return backFill(suite, scripts, show, failures); });
    if (outcome.error)
        co_await suite.tell("Error Backfilling. Please try again\n" + *outcome.error);
    else if (outcome.done)
        co_await tellFailures(suite, "Backfilled", failures);
}

Task<void> BPSP(Suite& suite, Scripts& scripts, int AdminProcess)
{
    Opening opening;
    std::int64_t tillTime = dayOfMinutes(suite) * 1440;
    if (AdminProcess != 1) {
        frmTime dialog(suite);
        co_await dialog.showDialog();
        if (!dialog.OKClicked)
            co_return;
        if (co_await dataIsOld(suite))
            co_return co_await suite.tell(suite.marketTime.oldDataNotice());
        opening = {dialog.iBars, dialog.chkClose->isChecked()};
        tillTime = dialog.TillTime;
        suite.common.PostServerLog("zorv - BPSP - " + dialog.txtTime->currentText().toStdString(), 8);
    }
    Failures failures;
    const Outcome outcome = co_await withProgress(
        "Refreshing 2MIN", [&](Show show) { return levels(suite, scripts, show, opening, tillTime, failures); });
    if (outcome.error)
        co_await suite.tell("zorv - BPSP - Error - " + *outcome.error);
    else if (outcome.done)
        co_await tellFailures(suite, "BP & SP Loaded", failures);
}

Task<void> UpdateDB2(Suite& suite, Scripts& scripts)
{
    suite.common.PostServerLog("zorv - UpdateDB2 - Start", 8);
    Place place;
    const Outcome outcome =
        co_await withProgress("Refreshing 2MIN", [&](Show show) { return quotes(suite, scripts, show, place); });
    if (!outcome.error)
        co_return;
    const std::string line =
        "zorv - UpdateDB2 - Error - " + place.stock + " - " + *outcome.error + " (" + std::to_string(place.step) + ")";
    suite.common.PostServerLog(line, 3);
    suite.common.WriteLog(line); // The server gets no line while the network is dead.
    files::replace(quotesFile(suite), "");
}

}
