#pragma once
// What a test and the probes in its programs tell each other. They meet in one folder:
//
//     pace          the time and how fast it runs, written by the test
//     asleep        for how many milliseconds the computer has slept since then: only clocks went on; may be missing
//     boxes         a line for each message box that any program showed
//     PID.socket    where a probe answers: one line of JSON for each
//     PID.NAME.out  what the program printed; its last line is `endedInOrder` unless it crashed or was killed

#include <chrono>
#include <cstdint>

namespace probe {

inline constexpr const char* folderVariable = "BRACKMOOR_PROBE";
inline constexpr const char* endedInOrder = "probe: ended in order";

/// The time of all programs, in milliseconds.
struct Pace {
    std::int64_t time = 0;  // as a Moment counts it
    std::int64_t since = 0; // the `realTime` at which it was `time`
    double speed = 1;

    /// The same in all processes of this machine.
    static std::int64_t realTime()
    {
        using namespace std::chrono;
        return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
    }
    std::int64_t now() const { return time + std::int64_t(double(realTime() - since) * speed); }
};

}
