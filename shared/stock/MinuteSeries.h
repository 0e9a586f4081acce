#pragma once
// One trading day minute by minute. Minute 1 is 09:15 to 09:16, minute 375 ends at 15:30; slot 0 only holds what was
// traded before the open.

#include <array>
#include <cstdint>
#include <memory>

struct Minute {
    double close = 0;
    double high = 0;
    double low = 0;               // 0 while the minute has no price
    std::int64_t volume = 0;      // shares traded within the minute
    std::int64_t totalVolume = 0; // shares traded since the open
};

class MinuteSeries
{
public:
    static constexpr int lastMinute = 375;

    /// Outside 0 to 375 is an out of range error.
    const Minute& operator[](int minute) const;
    Minute& at(int minute);
    void clear() { m_minutes.reset(); }

private:
    using Day = std::array<Minute, lastMinute + 1>;
    std::unique_ptr<Day> m_minutes; // made at the first tick: most programs never fill it
};
