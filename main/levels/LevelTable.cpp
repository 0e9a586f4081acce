#include "main/levels/LevelTable.h"

#include <QScopedValueRollback>
#include <algorithm>

#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/stock/PriceTime.h"
#include "shared/stock/RunningBar.h"
#include "shared/stock/Scripts.h"

using namespace std::chrono_literals;

namespace {

constexpr events::milliseconds livePace = 10s;
constexpr events::milliseconds replayPace = 1s; // no replay runs faster
constexpr events::milliseconds leastGap = 11s;  // more than ten whole seconds
constexpr int errorsAllowed = 10;

std::string oldText(const PriceTime& price)
{
    if (!price.isOld())
        return {};
    return price.text().empty() ? "LAST CLOSE" : "PRICE OF " + price.text();
}

}

LevelTable::LevelTable(Suite& suite, const Scripts& scripts, std::string name, std::vector<PriceLevel> levels)
    : ScriptName(std::move(name)), m_suite(suite), m_scripts(scripts), m_timer(suite.clock, [this] { refresh(); })
{
    m_rows.resize(levels.size());
    takeLevels(std::move(levels));
    // The timer runs also while no prices come: a window that was opened before the market follows it from its opening.
    m_timer.start(suite.config.Simulating ? replayPace : livePace);
}

void LevelTable::takeLevels(std::vector<PriceLevel> levels)
{
    if (text::round2(levels.front().value) <= 0)
        throw Error(errors::invalidArgument, ScriptName + " has no price yet");
    for (std::size_t i = 0; i < m_rows.size(); ++i) {
        m_rows[i].level = std::move(levels.at(i));
        m_rows[i].level.value = text::round2(m_rows[i].level.value);
    }
    ShowLevels(PriceLevel::both);
}

void LevelTable::ShowLevels(PriceLevel::Scope scope)
{
    m_scope = scope;
    for (LevelRow& row : m_rows)
        row = {row.level, row.level.label + "  "};
    list();
}

void LevelTable::moveLevels(const ScriptFields& record)
{
    for (LevelRow& row : m_rows)
        if (row.level.moving && row.mark == LevelRow::Mark::none)
            row.level.value = text::round2(record.*row.level.moving);
    list();
    const Configuration& config = m_suite.config;
    if (config.RefreshON || config.Simulating || !m_timer.enabled() || record.Price <= 0)
        return;
    // Without a live refresh nothing else looks at the price, so the closing price is taken here.
    m_rows.front().alertText.clear();
    takePrice(record.Price);
    onChange();
}

void LevelTable::list()
{
    m_listed.clear();
    for (LevelRow& row : m_rows) {
        if (row.level.value > 0 && (row.level.scope & m_scope))
            m_listed.push_back(&row);
    }
    Sort();
    onChange();
}

void LevelTable::Sort()
{
    std::ranges::sort(m_listed, [](const LevelRow* a, const LevelRow* b) {
        return a->level.value != b->level.value ? a->level.value > b->level.value : a < b;
    });
}

void LevelTable::mark(LevelRow& row, double from)
{
    row.mark = from < row.level.value ? LevelRow::Mark::rise : LevelRow::Mark::fall;
    row.fired = false;
    row.alertText = row.mark == LevelRow::Mark::rise ? "ALERT ON - H" : "ALERT ON - L";
    onChange();
}

void LevelTable::unmark(LevelRow& row)
{
    row = {row.level, row.text};
    onChange();
}

void LevelTable::stopRefreshing()
{
    m_tasks.stop(); // A look that still waits would start the timer again.
    m_timer.stop();
    m_rows.front().alertText = "REFRESHING OFF";
    showPriceRow(" Price");
}

void LevelTable::refresh()
{
    if (m_refreshing)
        return;
    if (m_suite.config.Simulating)
        RefreshSimulation();
    else if (m_suite.config.RefreshON)
        m_tasks.start(refreshLive());
    else if (m_timer.enabled() && m_suite.marketTime.today() > m_suite.config.Files123Date) {
        // Until the new day's files come, these are no pivots, highs and lows of today.
        m_rows.front().alertText = "LEVELS OF " + text::format(text::fromDays(m_suite.config.Files123Date), "DD-MM");
        onChange();
    }
}

Task<void> LevelTable::refreshLive()
{
    QScopedValueRollback refreshing(m_refreshing, true);
    events::Clock& clock = m_suite.clock;
    const bool administrator = m_suite.config.AdminUser;
    showPriceRow(" Price...");
    if (!administrator && m_lastRefresh && clock.elapsed() < *m_lastRefresh + leastGap)
        co_await events::pause(clock, *m_lastRefresh + leastGap - clock.elapsed());

    const Script* record = m_scripts.find(ScriptName);
    if (!record || record->Price <= 0) {
        ++m_errorTicks;
        co_return;
    }
    double latest = record->Price;
    bool quoted = false;
    if (administrator) {
        // The quote goes into a copy: the notes and alerts of the next refresh would miss a move that the record had
        // made already.
        Script quote(m_scripts.market());
        static_cast<ScriptFields&>(quote) = *record;
        quoted = co_await quote.Update(0, false, true);
        latest = quote.Price;
        // Before the open a service passes the last close off as today's figures.
        moveLevels(hasTraded(*record) ? quote : *record);
    } else {
        moveLevels(*record);
    }

    if (text::round2(latest) != price()) {
        m_unchangedTicks = m_errorTicks = 0;
        m_rows.front().alertText.clear();
        takePrice(latest);
        m_timer.start(livePace);
    } else if (++m_unchangedTicks > 10) {
        m_timer.setInterval(m_unchangedTicks > 20 ? 4 * livePace : 2 * livePace);
    }
    if (m_errorTicks > errorsAllowed)
        m_timer.stop();
    if (m_timer.enabled()) // else the row has another text
        m_rows.front().alertText = quoted ? "" : oldText(PriceTime(m_suite, *record));
    m_lastRefresh = clock.elapsed();
    showPriceRow(" Price");
}

void LevelTable::RefreshSimulation()
{
    const Script* record = m_scripts.find(ScriptName);
    if (!record || record->Price <= 0)
        return;
    // The clock stands at the beginning of the minute replayed; before the first one it is still the real day's.
    const Configuration& config = m_suite.config;
    const std::int64_t open = config.Files123OpenTime();
    const bool begun = config.ServerTime >= open && config.ServerTime < config.Files123CloseTime();
    m_rows.front().alertText = text::format(Configuration::GetDate(begun ? config.ServerTime + 1 : open), "hh:mm");
    takePrice(record->Price);
    m_timer.start(replayPace);
    m_lastRefresh = m_suite.clock.elapsed();
    showPriceRow("PRICE");
}

void LevelTable::takePrice(double latest)
{
    m_rows.front().level.value = text::round2(latest);
    Sort();
    bool fired = false;
    for (LevelRow* row : m_listed) {
        const bool rise = row->mark == LevelRow::Mark::rise;
        if (row->armed() && (rise ? price() >= row->level.value : price() <= row->level.value)) {
            fired = row->fired = true;
            row->alertText = rise ? "ALERT FIRED - H" : "ALERT FIRED - L";
        }
    }
    if (fired)
        onFired();
}

void LevelTable::showPriceRow(std::string_view text)
{
    m_rows.front().text = text;
    onChange();
}
