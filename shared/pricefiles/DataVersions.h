#pragma once
// The maker raises a stock's data version when its past prices have changed, as after a split. New prices don't fit on
// old ones of another version, so whoever brings some asks here first.

#include <cstdint>
#include <string>

#include "platform/events/Task.h"

class Suite;
class dfile;

class DataVersions
{
public:
    explicit DataVersions(Suite& suite) : m_suite(suite) {}

    /// Brings the server's versions, unless those of its newest prices are here. When they can't be had, the last ones
    /// count, and this object doesn't ask again.
    Task<void> look();
    /// Brings them in any case.
    Task<void> fetch();

    /// Deletes a stock's files when they are of another version than the server's. True when they were.
    bool dropOther(const dfile& file) const;

private:
    std::string path() const;

    Suite& m_suite;
    std::int64_t m_askedFor = 0; // the date of those prices
};
