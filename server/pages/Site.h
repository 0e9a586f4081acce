#pragma once
// What the pages answer from: the market, the server's clock, and the little that changes while the server runs. Any
// thread may call it.

#include <chrono>
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "server/market/Archive.h"
#include "server/pages/Community.h"
#include "server/pages/Signer.h"

namespace server {

struct Options;

/// Time that starts where it is put and runs as fast as it is told.
class Clock
{
public:
    Moment now() const;
    void set(Moment when);
    void speed(double times);
    double speed() const;

private:
    using Real = std::chrono::steady_clock;
    Moment nowLocked() const;

    mutable std::mutex m_mutex;
    Moment m_start{};
    Real::time_point m_started = Real::now();
    double m_speed = 0;
};

class Site
{
public:
    explicit Site(const Options& options);

    Clock clock;
    const std::shared_ptr<Archive> archive;
    const Market& market;
    const bool administrator; // the first user is one; pages ask their call's user, also for the address
    std::string url;          // set before the first request
    Messages messages;
    Links links;
    const Signer signer;

    // The days that the server works for, as day numbers.
    std::int64_t filesDay() const; // whose files are "new": today, or the next trading day
    std::int64_t lastDay() const;  // the trading day before it: the newest one in the daily tables
    std::int64_t lastWeek() const; // the newest one in the weekly tables
    /// The moment whose prices are shown: now, or the end of the last trading day until the new files come.
    Moment pricesAt() const;

    int filesVersion() const;
    void newFilesVersion();

    void log(const std::string& line);
    std::vector<std::string> logLines() const;

    /// What users post: themes, filters, views.
    void store(const std::string& path, const std::string& text);
    std::string stored(const std::string& path) const; // empty when nobody stored it

    /// Rows that begin with `start` leave a file table for good.
    void deleteRows(std::string_view table, const std::string& start);
    std::string withoutDeleted(std::string_view table, const std::string& file) const;

private:
    const std::chrono::minutes m_newDay; // from when on the next trading day's files are announced

    mutable std::mutex m_mutex;
    int m_filesVersion = 1;
    std::vector<std::string> m_log;
    std::map<std::string, std::string> m_stored;
    std::map<std::string, std::vector<std::string>, std::less<>> m_deleted;
};

}
