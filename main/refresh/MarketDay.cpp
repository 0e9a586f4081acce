#include "main/refresh/MarketDay.h"

#include <QScopedValueRollback>
#include <utility>

#include "main/handover/SaveFiles.h"
#include "main/hooks/Hooks.h"
#include "main/refresh/LiveRefresh.h"
#include "main/startup/DataFiles.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/InUse.h"
#include "shared/stock/DataFiles.h"
#include "shared/stock/Scripts.h"

using namespace std::chrono_literals;

namespace {

constexpr int minutesOfAProgram = 720; // then it ends, and with it what a forgotten window asks of the server
constexpr int minutesBeforeOpen = 60;  // from then on its user waits for the market
constexpr int quickQuestions = 12;
constexpr int minutesBetweenLooks = 30; // for the next day's values

}

MarketDay::MarketDay(Program& program)
    : m_program(program), m_refresh(program.refresh), m_minute(program.suite.clock, [this] { tick(); }),
      m_watch(program.suite.clock, [this] { watchComputerClock(); }),
      m_clock(program.suite.clock, [this] { showClock(); })
{
    m_minute.start(1min);
    m_watch.start(5s);
    m_clock.start(restOfMinute());
}

void MarketDay::tick()
{
    const Suite& suite = m_program.suite;
    int minute = ++m_program.minutes;
    // While the market runs or opens soon, the window isn't forgotten: its user waits for alerts.
    if (minute >= minutesOfAProgram && !suite.config.RefreshON && !isMarketNear() && !isInUse(suite)) {
        m_program.suite.common.PostServerLog("OFF - 720", 2);
        m_program.watch().close();
        return;
    }

    int interval = suite.config.AdminUser ? 15 : 10;
    if ((minute == 1 || minute % interval == 0) && suite.common.ReadIniValue("cm", "Settings") == "1")
        m_tasks.start(CheckMessages());
    if (!m_busy)
        m_tasks.start(followTheDay());
}

/// Whether the market is open or opens soon. With old data, today counts as a trading day: its files may still be to
/// come, or the server hasn't told of it yet.
bool MarketDay::isMarketNear() const
{
    const Configuration& config = m_program.suite.config;
    const MarketTime& time = m_program.suite.marketTime;
    const std::int64_t minuteOfDay = time.minute() % 1440;
    const bool isTradingDay = config.MarketStartTime / 1440 == time.day() || time.dataIsOld();
    return isTradingDay && minuteOfDay >= config.MARKET_OPEN_MINUTE - minutesBeforeOpen &&
           minuteOfDay <= config.MARKET_CLOSE_MINUTE;
}

/// After a sleep the prices can't wait for the next minute. A network that is only waking up may fail the first
/// questions for the day.
void MarketDay::watchComputerClock()
{
    const Suite& suite = m_program.suite;
    const bool inDoubt = suite.config.NetStarted && suite.marketTime.inDoubt();
    if (!inDoubt)
        m_questions = 0;
    // A server that has stayed silent for a minute is asked once a minute.
    const bool asks = inDoubt && m_questions < quickQuestions;
    if (m_busy || !(asks || std::exchange(m_refresh.hasWoken, false)))
        return;
    m_questions += asks;
    showClock();
    m_tasks.start(followTheDay());
}

events::milliseconds MarketDay::restOfMinute() const
{
    return 1min - m_program.suite.marketTime.now().time_since_epoch() % 1min;
}

void MarketDay::showClock()
{
    const Suite& suite = m_program.suite;
    m_clock.start(restOfMinute());
    if (!suite.config.Simulating)
        m_program.watch().ShowMessage(suite.marketTime.clockText(), StatusPanel::clock);
}

Task<void> MarketDay::followTheDay()
{
    QScopedValueRollback busy(m_busy, true);
    Configuration& config = m_program.suite.config;
    const MarketTime& time = m_program.suite.marketTime;
    // A replay has the clock and the records. What falls due meanwhile follows in the first minute after it.
    if (!config.Simulating && (time.inDoubt() || m_program.minutes % 5 == 0))
        co_await readServerClock();
    if (config.Simulating || !m_program.suite.common.IsConnected())
        co_return;
    if (config.NetStarted && time.inDoubt()) {
        if (!m_refresh.running()) // else the refresh tells it
            m_program.watch().ShowMessage("No answer from the server, trying again...");
        co_return;
    }

    // The closing prices come with the next refresh, until the server turns to the next day. From then on the day's
    // end-of-day files have them, and the other programs need these and the values that the server gives with them.
    using enum LiveRefresh::Day;
    if (m_refresh.day() == running && time.closingPricesAreOut())
        co_await m_refresh.refreshAndWait();
    else if (m_refresh.day() == closed && m_program.minutes % minutesBetweenLooks == 0)
        co_await config.Start();
    if (config.Simulating)
        co_return;
    if (m_refresh.day() == behind)
        co_await catchUp();
    else if (!m_awaitingLists && !awaitedListFiles(m_program.suite).empty())
        m_tasks.start(fetchLists());
    if (!config.Simulating)
        m_refresh.followDay();
}

Task<void> MarketDay::readServerClock()
{
    const Suite& suite = m_program.suite;
    co_await m_program.suite.config.SyncServerTime();
    suite.common.WriteIniValue("ServerTime", text::fromNumber(suite.config.ServerTime), "Settings");
    showClock();
}

/// When something doesn't arrive, the list that is there stays, and the next minute tries again.
Task<void> MarketDay::catchUp()
{
    Configuration& config = m_program.suite.config;
    // Today's prices must not stand beside yesterday's closes, nor a feed on its way meet another day's key.
    m_refresh.stop();
    m_refresh.followDay();
    const SavingHeld held(m_program); // nor be written over the new files

    try {
        m_program.watch().ShowMessage("Updating Settings...");
        if (!co_await config.Start())
            throw Error(errors::network, "Network Error");
        showClock();
        const std::int64_t day = config.Files123Date;
        std::function<void(std::string_view)> status = [this](std::string_view text) {
            m_program.watch().ShowMessage(text);
        };
        const bool replaced = co_await CheckAndUpdateFiles(m_program.suite, std::move(status));
        // The files of the day's end complete the records; any others take their place.
        const bool isDaysEnd = day == config.Files123Date && day == config.DOxa123Date1;
        if (replaced && !(isDaysEnd ? takeDaysEnd() : showNewFiles())) {
            config.Files123Date = day; // The records stay, and with them their day.
            config.LocalFilesDate = 0; // The next minute fetches the files anew.
            throw Error(errors::fileNotFound, "the new files can't be read");
        }
        if (!replaced || isDaysEnd) {
            datafiles::reloadLists(m_program.scripts, config);
            m_program.watch().ShowMessage("Ready...");
        }
        tellAwaitedLists();
    } catch (const Error& error) {
        const char* source = isServersFault(error) ? "from the server " : "";
        m_program.watch().ShowMessage(std::string("No new data ") + source + "(" + error.description() +
                                      "), trying again in a minute...");
    }
    m_program.suite.config.StoreDaysValues();
}

/// Completes the records from the end-of-day files: with the closing prices, if no refresh brought them, and with what
/// only these files know of the day, which the next saving would lose. The records stay, since no file has their
/// minutes. But if they have no minutes at all, as after a start without the server, they may be of older files, and
/// are loaded anew.
bool MarketDay::takeDaysEnd()
{
    using S = ScriptFields;
    if (m_program.suite.config.Simulating)
        return true; // A replay began while they were on their way. Its end loads them.
    Scripts filed(m_program.suite);
    if (!filed.LoadFiles())
        return false;
    bool haveMinutes = false;
    for (const Script& stock : m_program.scripts)
        haveMinutes |= stock.LastMin() > 0;
    if (!m_refresh.hasClose())
        m_refresh.takeClose(filed);
    if (!haveMinutes)
        return showNewFiles();
    for (Script& stock : m_program.scripts) {
        const Script* evening = filed.find(stock.iName);
        if (!evening)
            continue;
        for (double S::*figure : {&S::BP, &S::SP, &S::BPPerc, &S::SPPerc, &S::dLTP})
            stock.*figure = evening->*figure;
        for (auto time : {&S::xHighTime, &S::xLowTime})
            stock.*time = evening->*time;
    }
    return true;
}

/// Fetches the list files beside everything else: neither the prices nor the start of the refresh wait for them.
Task<void> MarketDay::fetchLists()
{
    QScopedValueRollback awaiting(m_awaitingLists, true);
    if (co_await UpdateListFiles(m_program.suite)) {
        datafiles::reloadLists(m_program.scripts, m_program.suite.config);
        m_program.watch().ShowMessage("List Files Updated...");
    }
    tellAwaitedLists();
}

void MarketDay::tellAwaitedLists()
{
    if (std::string names = awaitedListFiles(m_program.suite); !names.empty())
        m_program.watch().ShowMessage("The server did not send " + names + ", trying again in a minute...");
}

bool MarketDay::showNewFiles()
{
    m_program.watch().ShowMessage("Loading New Files...");
    if (!m_program.scripts.LoadFiles())
        return false;
    m_program.scripts.LoadPrimes();
    m_program.watch().LoadScripts(Rows::rebuild);
    const Moment day = Configuration::GetDate(m_program.suite.config.Files123Date);
    m_program.watch().ShowMessage(text::format(day, "dd.mm.yyyy"), StatusPanel::filesDate);
    m_program.hooks.newFiles.run(m_tasks);
    m_program.watch().ShowMessage("New Files Updated Successfully...");
    return true;
}

Task<void> MarketDay::CheckMessages()
{
    const Suite& suite = m_program.suite;
    if (!suite.common.IsConnected())
        co_return;
    try {
        // Administrators share one inbox.
        std::string user =
            suite.config.AdminUser ? "1" : text::fromNumber(text::whole(text::leadingNumber(suite.config.UID)));
        std::string reply =
            co_await m_program.suite.request.GetText(suite.config.aspUrl() + "cm.php", "uid=" + user, 60);
        double count = text::leadingNumber(text::piece(reply, ',', 0));
        if (count < 1)
            co_return;
        bool one = count == 1;
        m_program.watch().ShowMessage(one ? "New Message" : "New Messages", StatusPanel::messages);
        m_program.suite.common.ShowAlertPopup(
            {.title = "New Messages - Brackmoor",
             .text = one ? "You have one new Message." : "You have " + text::fromNumber(count) + " New Messages.",
             .details = one ? "Goto 'Help - Brackmoor - Messenger' to read & write the messages"
                            : "Go to Help - Brackmoor - Messenger to read & write the messages",
             .seconds = 20});
    } catch (const Error&) {
        // The next check comes in some minutes; without the notifier the status bar tells.
    }
}
