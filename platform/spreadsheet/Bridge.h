#pragma once
// The way to the bridge program, which makes the blocking calls. Requests are answered in their order. A bridge that
// takes too long is ended, and the next request starts another.

#include <deque>
#include <memory>

#include "platform/events/Task.h"
#include "platform/spreadsheet/Wire.h"
#include "platform/text/Error.h"

class QProcess;

namespace spreadsheet {

inline constexpr int officeError = 429;

struct NotInstalled : Error {
    NotInstalled() : Error(officeError, "LibreOffice Calc is not installed. Please install it and try again.") {}
};

struct NoAnswer : Error {
    NoAnswer() : Error(officeError, "LibreOffice does not answer.") {}
};

class Bridge
{
public:
    Bridge(events::Clock& clock, std::string program, std::vector<std::string> arguments);
    ~Bridge();

    Task<Rows> ask(wire::Call call, Row arguments = {}, Rows cells = {});

private:
    struct Waiting {
        events::Answer<wire::Message> reply;
        events::milliseconds patience;
    };

    void start();
    void end();
    void takeReplies();
    void watchFirst();
    void failAll(std::exception_ptr error);

    const std::string m_program;
    const std::vector<std::string> m_arguments;
    std::unique_ptr<QProcess> m_process;
    bool m_broken = false;
    std::string m_arrived;
    std::deque<Waiting> m_waiting;
    events::Timer m_patience;
};

}
