#pragma once
// The staged installation at work: real processes with real windows, each with the probe inside, and one time for them
// all and their server.
//
//     RunningSuite suite({.at = "09:00", .stocks = 20});
//     suite.start();
//     RemoteWindow watch = suite.window("frmGoogle");
//     suite.passUntil("09:20");
//     watch.choose("Alerts > ON");

#include <chrono>
#include <functional>
#include <source_location>

#include "testing/StagedInstallation.h"
#include "wholeday/RemoteWindow.h"
#include "wholeday/probe/Talk.h"

class RunningSuite : public StagedInstallation
{
public:
    /// Time starts where the server's options say, and runs at its usual speed.
    explicit RunningSuite(const server::Options& options);
    ~RunningSuite();

    /// The double click on the main program, or on a file such as "fox/tupka".
    void start(const std::string& program = "Brackmoor", const std::string& command = {});

    Moment now() const { return Moment(events::milliseconds(m_pace.now()) + m_asleep); }
    void speed(double times);
    /// Returns when every program has gone through that time. Replies that a program asked for meanwhile may still be
    /// out.
    void pass(events::milliseconds time);
    /// The computer sleeps until then: when it wakes, only the clocks have gone on.
    void sleepUntil(Moment when);
    /// Lets the time pass minute by minute up to a time of the day, such as "15:30".
    void passUntil(std::string_view time);

    /// A wait that fails throws std::runtime_error, which says what is on the screen.
    void waitUntil(const std::function<bool()>& condition, std::source_location = std::source_location::current());
    /// The same, while time is hurried: for what the programs' timers bring.
    void hurryUntil(const std::function<bool()>& condition, std::source_location = std::source_location::current());

    std::vector<RemoteWindow> windows() const;
    /// Waits for a window of that class which shows `piece`.
    RemoteWindow window(std::string_view kind, std::string_view piece = {},
                        std::source_location = std::source_location::current());
    /// Waits for a message box with this piece of text, and clicks its button. That box is then no complaint.
    void answer(std::string_view piece, std::string_view button,
                std::source_location = std::source_location::current());

    /// All that went wrong so far: boxes that nobody expected, errors in the log and in the server's, crashes, and
    /// whatever a program printed, such as a sanitizer's report.
    std::vector<std::string> complaints() const;

private:
    void setPace(std::int64_t time, double speed);
    std::vector<std::string> sockets() const;
    void wait(const std::function<bool()>& condition, events::milliseconds step, std::source_location caller);

    TestFolder m_probes;
    probe::Pace m_pace;
    events::milliseconds m_asleep{0};
    std::vector<std::string> m_expectedBoxes;
};
