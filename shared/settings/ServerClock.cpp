#include "shared/settings/ServerClock.h"

#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

namespace {

constexpr std::int64_t firstReading = 1230768000; // 2009-01-01: what is smaller is no clock
constexpr std::int64_t readingHolds = 600;
constexpr int indiaOffset = 19800;

std::int64_t toMinutes(std::int64_t seconds)
{
    return text::whole(static_cast<double>(seconds) / 60);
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
            {"iniLocalTime", text::fromNumber(Configuration::GetSeconds(clock.now()))}};
}

}

Task<bool> Configuration::SyncServerTime()
{
    auto reading = settings::clockReading(m_suite.common.ReadIniValue("iniServerTime", "Settings"));
    auto readAt = settings::clockReading(m_suite.common.ReadIniValue("iniLocalTime", "Settings"));
    std::int64_t now = GetSeconds(m_suite.clock.now());
    // A reading from the future was made before the computer's clock was set back.
    if (reading && readAt && now >= *readAt && now < *readAt + readingHolds) {
        ServerTime = toMinutes(now - *readAt + *reading);
        co_return true;
    }

    std::string reply;
    try {
        if (useWorldTime)
            reply = co_await GetIndiaTime();
        else
            reply = co_await m_suite.request.GetText(aspUrl() + "st.php");
    } catch (const Error&) {
        co_return false;
    }
    auto seconds = settings::clockReading(reply);
    if (!seconds)
        co_return false;
    ServerTime = toMinutes(*seconds);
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
