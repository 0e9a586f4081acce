#include "shared/settings/MarketTime.h"

#include <algorithm>
#include <utility>

#include "platform/text/Numbers.h"
#include "shared/settings/ServerClock.h"
#include "shared/settings/Suite.h"

using namespace std::chrono_literals;

namespace {

constexpr int filesBeforeOpen = 5;  // minutes
constexpr int minutesOfClosing = 2; // after the close
constexpr auto jump = 5s;           // More than the network ever adjusts a clock between two questions.

events::milliseconds aheadOfElapsed(const events::Clock& clock)
{
    return clock.now().time_since_epoch() - clock.elapsed();
}

std::string windowIsOf(std::int64_t day)
{
    return "Old prices: this window is of " + text::format(Configuration::GetDate(day), "DD-MM") + ".";
}

}

MarketTime::MarketTime(Suite& suite) : m_suite(suite)
{
    set(suite.config.ServerTime * 60);
    m_trust = Trust::none;
}

void MarketTime::set(std::int64_t seconds) const
{
    Configuration& config = m_suite.config;
    m_reading = std::chrono::seconds(seconds);
    m_readAt = m_suite.clock.elapsed();
    m_computerClock = aheadOfElapsed(m_suite.clock);
    m_asleep = 0s;
    m_trust = Trust::whole;
    m_minute = settings::nearestMinute(seconds);
    m_replayed = config.Simulating;
    // On the day of the data, its closing prices can still come.
    m_missedClose &= text::days(text::fromSeconds(seconds)) > config.Files123Date;
    if (!config.Simulating)
        config.ServerTime = m_minute;
}

void MarketTime::takeHandedOver() const
{
    const std::int64_t stored = m_suite.config.ServerTime * 60;
    const std::optional<std::int64_t> counted = settings::countedOn(m_suite.common.DefaultIniFile(), m_suite.clock);
    // `ServerTime` is stored only now and then, and without seconds. The last reading has them, and by them all
    // programs begin their bars together.
    set(counted && *counted > stored - 120 ? *counted : stored);
    if (!counted)
        m_trust = Trust::none;
}

bool MarketTime::hasJumpedSince(events::milliseconds computerClock) const
{
    const events::milliseconds ahead = aheadOfElapsed(m_suite.clock);
    m_asleep += ahead - std::exchange(m_computerClock, ahead);
    if (std::chrono::abs(m_computerClock - computerClock) < jump)
        return false;
    if (m_trust == Trust::whole)
        m_trust = Trust::lost;
    const Configuration& config = m_suite.config;
    m_missedClose |= config.isHandedOver() && text::minutes(counted()) < config.Files123CloseTime();
    return true;
}

/// Brings `ServerTime` up to date, or takes over the value that somebody else has given it.
void MarketTime::follow() const
{
    Configuration& config = m_suite.config;
    hasJumpedSince(m_computerClock);
    if (config.Simulating) {
        m_replayed = true;
        return;
    }
    if (!std::exchange(m_replayed, false) && config.ServerTime != m_minute)
        return set(config.ServerTime * 60);
    config.ServerTime = m_minute = settings::nearestMinute(text::seconds(counted()));
}

Moment MarketTime::counted() const
{
    return Moment(m_reading + m_suite.clock.elapsed() - m_readAt);
}

Moment MarketTime::now() const
{
    follow();
    return counted();
}

std::int64_t MarketTime::minute() const
{
    return settings::nearestMinute(text::seconds(now()));
}

std::int64_t MarketTime::day() const
{
    return text::days(now());
}

std::optional<Moment> MarketTime::at(Moment computerTime) const
{
    return inDoubt() ? std::nullopt : std::optional(computerTime + (now() - m_suite.clock.now()));
}

std::int64_t MarketTime::likelyMinute() const
{
    const Moment counted = now();
    return settings::nearestMinute(text::seconds(counted + m_asleep));
}

std::int64_t MarketTime::today() const
{
    return likelyMinute() / 1440;
}

std::string MarketTime::clockText() const
{
    const Moment counted = now();
    return text::format(counted + m_asleep, "hh:mm AMPM");
}

bool MarketTime::inDoubt() const
{
    follow();
    return m_trust != Trust::whole;
}

Task<bool> MarketTime::confirm() const
{
    if (inDoubt())
        co_await m_suite.config.SyncServerTime();
    co_return !inDoubt();
}

std::int64_t MarketTime::minuteOfClosingPrices() const
{
    return m_suite.config.Files123CloseTime() + minutesOfClosing + 1;
}

MarketTime::Session MarketTime::session(int minutesBefore, int minutesAfter) const
{
    const Configuration& config = m_suite.config;
    const std::int64_t now = minute();
    if (now < config.Files123OpenTime() - minutesBefore)
        return Session::before;
    return now > config.Files123CloseTime() + minutesAfter ? Session::after : Session::open;
}

bool MarketTime::isBeforeBell() const
{
    const std::int64_t next = firstMinuteOfNextFiles() + filesBeforeOpen;
    return session() == Session::before || (next / 1440 == day() && minute() < next);
}

bool MarketTime::isTrading() const
{
    const Configuration& config = m_suite.config;
    return config.RefreshON || (config.isHandedOver() && session() == Session::open);
}

/// Which day had the last close is in the settings file, where the main program keeps it up to date also for a program
/// that was left open over night.
std::optional<Moment> MarketTime::timeOfQuotes() const
{
    if (inDoubt())
        return std::nullopt;
    const std::int64_t opening = stored("MarketStartTime");
    const bool isToCome = minute() < opening;
    const std::int64_t tradingDay = isToCome ? stored("DOxa123Date1") : opening / 1440;
    const Moment close = text::fromMinutes(tradingDay * 1440 + m_suite.config.MARKET_CLOSE_MINUTE);
    if (tradingDay == day())
        return std::min(now(), close);
    const bool mayHaveOpenedSince = !isToCome && dataIsOld();
    if (tradingDay <= 0 || mayHaveOpenedSince)
        return std::nullopt;
    return close;
}

bool MarketTime::dayIsFiled() const
{
    return stored("DOxa123Date1") >= m_suite.config.Files123Date;
}

bool MarketTime::dataIsOld() const
{
    const std::int64_t now = minute();
    const std::int64_t data = m_suite.config.Files123Date;
    return data > 0 && ((m_missedClose && now / 1440 > data) || now >= firstMinuteOfNextFiles());
}

std::int64_t MarketTime::stored(std::string_view key) const
{
    return text::whole(text::leadingNumber(m_suite.common.ReadIniValue(key, "Settings")));
}

/// The other programs learn from the main one, through the settings file, what the server says of the next trading day.
/// Before the main program knows it, or while it has no server, every working day counts as a trading day.
std::int64_t MarketTime::firstMinuteOfNextFiles() const
{
    const Configuration& config = m_suite.config;
    const auto told = [&](std::string_view key) { return config.isHandedOver() ? stored(key) : 0; };
    const std::int64_t data = config.Files123Date;
    if (told("Files123Date") > data)
        return 0;
    const std::int64_t start = std::max(config.MarketStartTime, told("MarketStartTime"));
    if (start / 1440 > data)
        return start - filesBeforeOpen;
    std::int64_t next = data + 1;
    while (text::isWeekend(next))
        ++next;
    return next * 1440 + config.MARKET_OPEN_MINUTE - filesBeforeOpen;
}

std::string MarketTime::oldDataNotice() const
{
    return windowIsOf(m_suite.config.Files123Date) + " Open it again for today's.";
}

std::string MarketTime::passingNotice(std::int64_t day)
{
    return windowIsOf(day) + " Today's will follow.";
}
