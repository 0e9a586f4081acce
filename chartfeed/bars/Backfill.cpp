#include "chartfeed/bars/Backfill.h"

#include <unordered_set>

#include "chartfeed/Session.h"
#include "chartfeed/broker/ImportFiles.h"
#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "shared/stock/FreshQuotes.h"

namespace chartfeed {

namespace {

// How many days a stock lacks that the charting program has nothing of: in a pass, and when it is filled alone.
constexpr int newInPass = 7;
constexpr int newAlone = 30;
constexpr int mostDaysOfMinutes = 20; // when it is filled alone

/// False when the records may still hold the prices of the hour at which the main program saved them.
Task<bool> takeQuotes(Session& session)
try {
    if (session.isMarketsDay())
        co_await refreshQuotes(session.scripts, false);
    co_return true;
} catch (const Error&) {
    co_return false;
}

Task<std::vector<Quotation>> lastTwo(Session& session, std::string_view name)
{
    return session.AB.newest(session.kind.ticker(name), 2);
}

/// The days to fill, 0 for none; in the day window the day from which to fill, 0 for all. The last stored day counts
/// too, since the feed may have stopped in the middle of it.
std::int64_t fillValue(const Session& session, const std::vector<Quotation>& stored, int ofNewStock)
{
    // The day feed writes its candle also for a stock whose backfill failed: days may be missing before the last one.
    if (session.is(Feed::day))
        return stored.size() > 1 ? dayOf(stored.front()) : 0;
    if (stored.empty())
        return ofNewStock;
    const Quotation& last = stored.back();
    return last.idate >= session.config.Files123CloseTime() ? 0 : session.config.Files123Date - dayOf(last) + 1;
}

}

// --- A pass

class Backfill::Pass
{
public:
    Pass(Session& session, OneAtATime& import, std::function<bool()> wanted)
        : m_session(session), m_import(import), m_wanted(std::move(wanted))
    {
    }

    Task<void> run(std::vector<std::string> names);
    enum Step { comparing = 1, writing, importing } step = comparing;
    bool quoted = false;

private:
    struct Stock {
        std::string name;
        bool present = false;
        std::int64_t fillValue = 0;
    };
    bool isWanted() const { return !m_wanted || m_wanted(); }
    std::string minuteFile() const { return m_session.config.fireDir() + "import.txt"; }
    std::string dayFile() const { return m_session.config.fireDir() + "import2.txt"; }
    void report(std::string text);

    Task<void> compare(Stock& stock);
    Task<Written> write(const Stock& stock);
    void beginFiles();
    Task<void> importFiles();

    Session& m_session;
    OneAtATime& m_import;
    std::function<bool()> m_wanted;
    std::vector<std::string> m_written;  // stocks in the files
    std::vector<std::string> m_replaced; // those of them whose old history goes
    /// Live bars of stocks that the snapshots don't carry yet. One bar imported ahead of its history would make the
    /// stock look filled, if the pass ended in between.
    std::unordered_map<std::string, drows> m_waiting;
};

void Backfill::Pass::report(std::string text)
{
    if (m_session.is(Feed::minute))
        m_session.lblfeelingnow.caption = std::move(text);
    else
        m_session.ShowMessage(text);
}

Task<void> Backfill::Pass::run(std::vector<std::string> names)
{
    const std::vector<std::string> tickerList = co_await m_session.AB.GetTickerList();
    const std::unordered_set<std::string, text::NoCaseHash, text::NoCaseEqual> tickers(tickerList.begin(),
                                                                                       tickerList.end());
    std::vector<Stock> stocks;
    for (const std::string& name : names) {
        if (!isWanted())
            break;
        Stock stock{name, tickers.contains(m_session.kind.ticker(name))};
        co_await compare(stock);
        if (stock.fillValue > 0 || m_session.is(Feed::day))
            stocks.push_back(stock);
        else
            m_session.Gaps.erase(name);
    }

    beginFiles();
    std::size_t failures = 0;
    DeadNetwork network;
    std::optional<Error> fatal;
    for (const Stock& stock : stocks) {
        if (!isWanted() || fatal)
            break;
        const Written written = co_await write(stock);
        const bool isInVain = network.isSeenAfter(written.cause);
        if (!written.failure.empty() && (++failures == names.size() || isInVain))
            fatal.emplace(errors::network, written.failure);
        if (!m_written.empty() && std::ssize(m_written) == m_session.kind.stocksPerImport) {
            co_await importFiles();
            beginFiles();
        }
        co_await events::nextTurn();
    }

    report("Importing...");
    if (!m_written.empty() || m_session.is(Feed::day))
        co_await importFiles();
    co_await m_session.AB.RefreshAll();
    step = writing;
    if (fatal)
        throw *fatal;
}

Task<void> Backfill::Pass::compare(Stock& stock)
{
    std::vector<Quotation> stored;
    if (stock.present)
        stored = co_await lastTwo(m_session, stock.name);
    stock.fillValue = fillValue(m_session, stored, newInPass);
    if (stored.empty() || stored.back().idate < m_session.config.Files123CloseTime())
        co_return;

    stock.fillValue = 0;
    if (const double price = m_session.priceOf(stock.name); quoted && price > 0) {
        stored.back().iclose = price;
        co_await m_session.AB.ChangeQuotation(m_session.kind.ticker(stock.name), stored.back());
    }
}

Task<Written> Backfill::Pass::write(const Stock& stock)
{
    step = writing;
    const std::string& name = stock.name;
    const bool waits = m_session.is(Feed::snapshot) && !m_session.LiveBarsByName.contains(name);
    Written written;
    bool anew = false;
    if (m_session.is(Feed::day)) {
        report("Backfilling " + name + "...");
        written = co_await WriteDays(m_session, name, stock.fillValue);
    } else {
        report((m_session.is(Feed::minute) ? "filling - " : "Backfilling - ") + name);
        anew = stock.fillValue >= m_session.kind.fullFromDays;
        written = co_await (anew ? Write2(m_session, name) : Write1(m_session, name, int(stock.fillValue)));
    }

    if (waits && written.failure.empty())
        m_waiting.insert(m_session.LiveBarsByName.extract(name));
    m_session.markFilled(name, written.failure.empty());
    if (!written.failure.empty()) {
        if (stock.fillValue > 1) // Today's bars would hide that earlier days are missing.
            m_session.LiveBarsByName.erase(name);
        co_return written;
    }
    if (!written.minuteRows.empty())
        files::append(minuteFile(), written.minuteRows);
    files::append(dayFile(), written.dayRows);
    m_written.push_back(name);
    if (anew && stock.present)
        m_replaced.push_back(name);
    co_return written;
}

void Backfill::Pass::beginFiles()
{
    step = writing;
    if (!m_session.is(Feed::day))
        files::replace(minuteFile(), minuteLayout.header);
    files::replace(dayFile(), dayLayout.header);
}

Task<void> Backfill::Pass::importFiles()
{
    step = importing;
    const auto turn = co_await m_import.enter();
    for (const std::string& name : std::exchange(m_replaced, {}))
        co_await m_session.AB.Remove(name);
    // Days first: a stock whose import ends between the two lacks its minutes, and the next pass fills it.
    co_await ImportIntoAB(m_session, dayFile(), dayLayout);
    if (!m_session.is(Feed::day))
        co_await ImportIntoAB(m_session, minuteFile(), minuteLayout);
    for (const std::string& name : std::exchange(m_written, {}))
        m_session.Gaps.erase(name);
    m_session.LiveBarsByName.merge(std::exchange(m_waiting, {}));
    if (m_session.is(Feed::minute))
        m_session.suite.common.WriteIniValue("LastBackFilled", text::fromNumber(m_session.clockMinute()), "Broker",
                                             m_session.config.DBIniFile());
}

Task<bool> Backfill::BackFill2(std::vector<std::string> names, std::function<bool()> wanted)
{
    const auto turn = co_await m_pass.enter();
    co_return co_await runPass(std::move(names), std::move(wanted));
}

Task<void> Backfill::fillNewStocks()
{
    const auto turn = co_await m_pass.enter();
    std::vector<std::string> names = m_session.listed(Listed::all);
    std::erase_if(names, [this](const std::string& name) { return m_session.LiveBarsByName.contains(name); });
    co_await runPass(std::move(names), {});
}

Task<bool> Backfill::runPass(std::vector<std::string> names, std::function<bool()> wanted)
{
    Pass pass(m_session, m_import, std::move(wanted));
    try {
        pass.quoted = co_await takeQuotes(m_session);
        m_session.ShowMessage(m_session.is(Feed::minute) ? "backfilling..." : "Backfilling...");
        co_await pass.run(std::move(names));
    } catch (const Error& error) {
        const std::string text = error.description() + " (" + std::to_string(pass.step) + ")";
        m_session.suite.common.PostServerLog(std::string(m_session.kind.passErrorLog) + text, 3);
        m_session.ShowMessage("Error Backfilling " + text);
        co_return false;
    }
    if (m_session.is(Feed::minute))
        m_session.LiveBarsByName.clear();
    m_session.ShowMessage("Ready...");
    co_return true;
}

std::int64_t Backfill::minutesSinceLastPass() const
{
    const std::string last =
        m_session.suite.common.ReadIniValue("LastBackFilled", "Broker", m_session.config.DBIniFile());
    const double stamp = text::leadingNumber(last);
    const std::int64_t now = m_session.clockMinute();
    // A stamp from the future was made before the computer's clock was set back.
    return stamp > 0 && stamp <= double(now) ? now - text::whole(stamp) : now;
}

// --- One stock

Task<std::string> Backfill::CheckActiveStock(std::string name)
{
    const std::int64_t value = fillValue(m_session, co_await lastTwo(m_session, name), newAlone);
    std::string failure;
    if (value > 0 || m_session.is(Feed::day))
        failure = co_await FillStock(name, value);
    co_await m_session.AB.RefreshAll();
    if (m_session.is(Feed::minute))
        m_session.ShowMessage(failure.empty() ? "Ready..." : "Error Filling " + name + ": " + failure);
    co_return failure;
}

Task<std::string> Backfill::FillStock(std::string name, std::int64_t value)
{
    if (m_session.is(Feed::minute))
        m_session.ShowMessage("Filling: " + name);
    const bool anew = !m_session.is(Feed::day) && value > mostDaysOfMinutes;
    Written written = co_await (m_session.is(Feed::day) ? WriteDays(m_session, name, value)
                                : anew                  ? Write2(m_session, name)
                                                        : Write1(m_session, name, int(value)));
    std::string failure = std::move(written.failure);
    if (failure.empty())
        co_await importAlone(std::move(name), std::move(written), anew);
    co_return failure;
}

Task<void> Backfill::importAlone(std::string name, Written written, bool anew)
{
    // The live feed and the user may want the same stock at once.
    const auto turn = co_await m_import.enter();
    // Not in the data folder itself, where other programs keep files named after stocks.
    const std::string folder = m_session.config.fireDir() + "fennick/";
    files::makeFolder(folder);
    const std::string days = folder + files::safeName(name + "2.txt"),
                      minutes = folder + files::safeName(name + ".txt");
    files::replace(days, written.dayRows.insert(0, dayLayout.header));
    files::replace(minutes, written.minuteRows.insert(0, minuteLayout.header));
    if (anew) // Otherwise the stock's old bars would stay beside the new ones.
        co_await m_session.AB.Remove(name);
    co_await ImportIntoAB(m_session, days, dayLayout);
    co_await ImportIntoAB(m_session, minutes, minuteLayout);
    files::remove(days);
    files::remove(minutes);
}

}
