#include "shared/settings/ServerClock.h"

#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Scramble.h"
#include "shared/settings/Suite.h"

namespace {

constexpr std::int64_t firstReading = 1230768000; // 2009-01-01: what is smaller is no clock
constexpr std::int64_t readingHolds = 600;        // seconds
constexpr int indiaOffset = 19800;

struct Reading {
    std::int64_t seconds;
    std::int64_t age; // never below 0
};

/// The server's time from its values of the day, for when the clock's own page fails.
Task<std::string> timeOfDaysValues(Suite& suite)
{
    const Configuration& config = suite.config;
    const std::string reply = settings::reversed(
        co_await suite.request.GetText(config.aspUrl() + "start.php", {}, 10, config.setting(defaults::StartHeader)));
    for (const std::string_view element : text::split(reply, "~~~"))
        if (const auto pair = text::split(element, "=="); pair.size() > 1 && text::equalNoCase(pair[0], "serverTime"))
            co_return std::string(pair[1]);
    co_return "";
}

/// Nothing when the page fails, or tells no time.
Task<std::optional<std::int64_t>> readingOf(Task<std::string> page)
{
    try {
        co_return settings::clockReading(co_await std::move(page));
    } catch (const Error&) {
        co_return std::nullopt;
    }
}

std::optional<Reading> lastReading(const std::string& iniFile, const events::Clock& clock)
{
    const auto stored = [&](const char* key) {
        return settings::clockReading(files::readIni(iniFile, "Settings", key, ""));
    };
    const auto reading = stored("iniServerTime"), readAt = stored("iniLocalTime");
    const std::int64_t now = text::seconds(clock.now());
    if (!reading || !readAt || now < *readAt)
        return {};
    return Reading{*reading, now - *readAt};
}

}

namespace settings {

std::optional<std::int64_t> clockReading(std::string_view reply)
{
    std::optional<double> number = text::number(reply);
    if (!number || *number < firstReading || *number > 1e11)
        return {};
    return text::whole(*number);
}

files::IniEntries clockEntries(std::int64_t seconds, const events::Clock& clock)
{
    return {{"iniServerTime", text::fromNumber(seconds)},
            {"iniLocalTime", text::fromNumber(text::seconds(clock.now()))}};
}

std::optional<std::int64_t> countedOn(const std::string& iniFile, const events::Clock& clock)
{
    const std::optional<Reading> last = lastReading(iniFile, clock);
    return last ? std::optional(last->seconds + last->age) : std::nullopt;
}

std::int64_t nearestMinute(std::int64_t seconds)
{
    return text::whole(static_cast<double>(seconds) / 60);
}

}

Task<bool> Configuration::SyncServerTime()
{
    const MarketTime& time = m_suite.marketTime;
    if (time.inDoubt() && time.m_trust == MarketTime::Trust::lost) {
        // No program may count on from the old reading.
        m_suite.common.WriteIniValue("iniLocalTime", "", "Settings");
    } else if (const auto last = lastReading(m_suite.common.DefaultIniFile(), m_suite.clock);
               last && last->age < readingHolds) {
        time.set(last->seconds + last->age);
        co_return true;
    }

    const events::milliseconds computerClock = time.m_computerClock;
    auto seconds = co_await readingOf(useWorldTime ? GetIndiaTime() : m_suite.request.GetText(aspUrl() + "st.php"));
    if (!seconds && time.inDoubt()) // No program takes prices until it knows the time.
        seconds = co_await readingOf(timeOfDaysValues(m_suite));
    if (!seconds || time.hasJumpedSince(computerClock)) // A reply that waited for the computer to wake is hours old.
        co_return false;
    time.set(*seconds);
    m_suite.common.WriteIniValues(settings::clockEntries(*seconds, m_suite.clock), "Settings");
    co_return true;
}

Task<std::string> Configuration::GetIndiaTime()
{
    std::string reply =
        co_await m_suite.request.GetText(setting(defaults::WorldTime) + "api/timezone/Asia/Kolkata.txt");
    if (!text::containsNoCase(reply, "unixtime"))
        co_return "";
    std::string file = fireDir() + "time.ini";
    files::replace(file, "[Settings]\r\n" + text::replace(reply, ":", "="));
    double seconds = text::leadingNumber(m_suite.common.ReadIniValue("unixtime", "Settings", file));
    co_return text::fromNumber(text::whole(seconds) + indiaOffset);
}
