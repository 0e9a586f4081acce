#include "server/pages/Site.h"

#include <algorithm>

#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "platform/text/Text.h"
#include "server/SampleServer.h"
#include "server/market/Calendar.h"

namespace server {

Moment Clock::now() const
{
    const std::lock_guard lock(m_mutex);
    return nowLocked();
}

Moment Clock::nowLocked() const
{
    const std::chrono::duration<double, std::milli> passed = Real::now() - m_started;
    return m_start + std::chrono::milliseconds(static_cast<std::int64_t>(passed.count() * m_speed));
}

void Clock::set(Moment when)
{
    const std::lock_guard lock(m_mutex);
    m_start = when;
    m_started = Real::now();
}

void Clock::speed(double times)
{
    if (!(times >= 0 && times <= 100000))
        throw Error(errors::invalidArgument, "No speed for a clock");
    const std::lock_guard lock(m_mutex);
    m_start = nowLocked();
    m_started = Real::now();
    m_speed = times;
}

double Clock::speed() const
{
    const std::lock_guard lock(m_mutex);
    return m_speed;
}

std::chrono::minutes timeOfDay(std::string_view time)
{
    const std::optional<Moment> when = text::date(time, "hh:nn");
    if (!when)
        throw Error(errors::invalidArgument, "Not a time of the day: " + std::string(time));
    return std::chrono::minutes(text::hour(*when) * 60 + text::minute(*when));
}

Site::Site(const Options& options)
    : archive(Archive::of(tradingDayFrom(options.day), options.stocks)), market(archive->market),
      administrator(options.administrator),
      m_newDay(options.newDay == "00:00" ? std::chrono::hours(24) : timeOfDay(options.newDay))
{
    clock.set(text::fromDays(tradingDayFrom(options.day)) + timeOfDay(options.at));
    clock.speed(options.speed);
}

std::int64_t Site::filesDay() const
{
    return tradingDayFrom(text::days(clock.now() + std::chrono::hours(24) - m_newDay));
}

std::int64_t Site::lastDay() const
{
    return tradingDayUpTo(filesDay() - 1);
}

std::int64_t Site::lastWeek() const
{
    std::int64_t day = filesDay();
    while (week(day) == week(filesDay()))
        day = tradingDayUpTo(day - 1);
    return week(day);
}

Moment Site::pricesAt() const
{
    const Moment now = clock.now();
    const Moment files = text::fromDays(filesDay()) + std::chrono::minutes(marketOpen - 5);
    return now >= files ? now : text::fromDays(lastDay()) + std::chrono::minutes(marketClose);
}

int Site::filesVersion() const
{
    const std::lock_guard lock(m_mutex);
    return m_filesVersion;
}

void Site::newFilesVersion()
{
    const std::lock_guard lock(m_mutex);
    ++m_filesVersion;
}

void Site::log(const std::string& line)
{
    constexpr std::size_t kept = 10000;
    const std::lock_guard lock(m_mutex);
    if (m_log.size() == kept)
        m_log.erase(m_log.begin(), m_log.begin() + kept / 2);
    m_log.push_back(line);
}

std::vector<std::string> Site::logLines() const
{
    const std::lock_guard lock(m_mutex);
    return m_log;
}

void Site::store(const std::string& path, const std::string& text)
{
    const std::lock_guard lock(m_mutex);
    m_stored[text::lower(path)] = text;
}

std::string Site::stored(const std::string& path) const
{
    const std::lock_guard lock(m_mutex);
    const auto place = m_stored.find(text::lower(path));
    return place == m_stored.end() ? std::string() : place->second;
}

void Site::deleteRows(std::string_view table, const std::string& start)
{
    const std::lock_guard lock(m_mutex);
    m_deleted[std::string(table)].push_back(start);
}

std::string Site::withoutDeleted(std::string_view table, const std::string& file) const
{
    std::vector<std::string> starts;
    {
        const std::lock_guard lock(m_mutex);
        const auto place = m_deleted.find(table);
        if (place == m_deleted.end())
            return file;
        starts = place->second;
    }
    std::string left;
    for (const std::string_view line : files::linesIn(file, files::EmptyLines::skip))
        if (std::none_of(starts.begin(), starts.end(),
                         [line](const std::string& one) { return text::equalNoCase(line.substr(0, one.size()), one); }))
            left.append(line).append("\r\n");
    return left;
}

}
