#include "wholeday/RunningSuite.h"

#include <QDeadlineTimer>
#include <QJsonObject>
#include <QTest>
#include <algorithm>
#include <filesystem>
#include <fstream>

#include "platform/programs/Launch.h"
#include "platform/text/Text.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

/// What may be printed: the probe's last line, and what Qt says of a machine without a sound card.
constexpr std::string_view harmless[] = {probe::endedInOrder, "PulseAudioService", "QSoundEffect"};

/// The one kind of line in the log that is no error: the minute bars of a stock were fetched.
constexpr std::string_view fetchedBars = "Update";

std::vector<std::string> linesOf(const std::string& path)
{
    std::vector<std::string> lines;
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);)
        lines.push_back(line);
    return lines;
}

bool hasAny(std::string_view line, const auto& pieces)
{
    return std::ranges::any_of(pieces, [&](std::string_view piece) { return text::containsNoCase(line, piece); });
}

}

RunningSuite::RunningSuite(const server::Options& options) : StagedInstallation(options)
{
    // For the programs that this process starts, and those that they start.
    setenv(probe::folderVariable, m_probes.path().c_str(), 1);
    setenv("LD_LIBRARY_PATH", PROBE_FOLDER, 1);
    setenv("QT_LOAD_TESTABILITY", "1", 1);
    setPace(events::milliseconds(server.now().time_since_epoch()).count(), 1);
}

RunningSuite::~RunningSuite()
{
    unsetenv("QT_LOAD_TESTABILITY");
}

void RunningSuite::start(const std::string& program, const std::string& command)
{
    programs::start(folder / program, command);
}

std::vector<std::string> RunningSuite::sockets() const
{
    std::vector<std::string> sockets;
    for (const auto& file : std::filesystem::directory_iterator(m_probes.path()))
        if (file.path().extension() == ".socket")
            sockets.push_back(file.path());
    return sockets;
}

void RunningSuite::setPace(std::int64_t time, double speed)
{
    m_pace = {.time = time, .since = probe::Pace::realTime(), .speed = speed};
    server.setTime(now());
    server.speed(speed);
    files::replace(m_probes / "pace", std::string_view(reinterpret_cast<const char*>(&m_pace), sizeof m_pace));
    for (const std::string& socket : sockets())
        askProbe(socket, {{u"do"_s, u"pace"_s}});
}

void RunningSuite::speed(double times)
{
    setPace(m_pace.now(), times);
}

void RunningSuite::pass(events::milliseconds time)
{
    setPace(m_pace.now() + time.count(), m_pace.speed);
}

void RunningSuite::sleepUntil(Moment when)
{
    m_asleep += when - now();
    files::replace(m_probes / "asleep", std::to_string(m_asleep.count()));
    setPace(m_pace.now(), m_pace.speed);
}

void RunningSuite::passUntil(std::string_view time)
{
    const Moment end = std::chrono::floor<std::chrono::days>(now()) +
                       std::chrono::hours(std::stoi(std::string(time.substr(0, 2)))) +
                       std::chrono::minutes(std::stoi(std::string(time.substr(3))));
    while (now() < end)
        pass(std::clamp<events::milliseconds>(end - now(), 0ms, 1min));
}

void RunningSuite::wait(const std::function<bool()>& condition, events::milliseconds step, std::source_location caller)
{
    for (const QDeadlineTimer end(patience); !condition(); QTest::qWait(20)) {
        if (end.hasExpired()) {
            std::string screen;
            for (const RemoteWindow& window : windows()) {
                screen += "\n" + window.kind + " \"" + window.caption + "\":";
                for (const std::string& text : window.texts)
                    screen += " [" + text + "]";
            }
            throw std::runtime_error(std::string(caller.file_name()) + ":" + std::to_string(caller.line()) +
                                     ": waited in vain; at " + text::format(now(), "hh:mm:ss") + " there is" + screen);
        }
        if (step > 0ms)
            pass(step);
    }
}

void RunningSuite::waitUntil(const std::function<bool()>& condition, std::source_location caller)
{
    wait(condition, 0ms, caller);
}

void RunningSuite::hurryUntil(const std::function<bool()>& condition, std::source_location caller)
{
    wait(condition, 1s, caller);
}

std::vector<RemoteWindow> RunningSuite::windows() const
{
    std::vector<RemoteWindow> all;
    for (const std::string& socket : sockets())
        std::ranges::move(RemoteWindow::allOf(socket), std::back_inserter(all));
    return all;
}

RemoteWindow RunningSuite::window(std::string_view kind, std::string_view piece, std::source_location caller)
{
    std::optional<RemoteWindow> found;
    auto isThere = [&] {
        for (RemoteWindow& window : windows())
            if (window.kind == kind && window.shows(piece))
                found = std::move(window);
        return found.has_value();
    };
    waitUntil(isThere, caller);
    return *found;
}

void RunningSuite::answer(std::string_view piece, std::string_view button, std::source_location caller)
{
    window("frmAbout", piece, caller).click(button);
    m_expectedBoxes.emplace_back(piece);
}

std::vector<std::string> RunningSuite::complaints() const
{
    std::vector<std::string> found;

    std::vector<std::string> expected = m_expectedBoxes;
    for (const std::string& box : linesOf(m_probes / "boxes")) {
        auto excuse = std::ranges::find_if(expected, [&](auto& piece) { return text::containsNoCase(box, piece); });
        if (excuse == expected.end())
            found.push_back("a box of " + box);
        else
            expected.erase(excuse);
    }

    for (const std::string& line : linesOf(folder / "fire/log.txt"))
        if (!line.starts_with(fetchedBars))
            found.push_back("in the log: " + line);
    for (const std::string& line : server.logLines())
        if (hasAny(line, std::array{"error", "fault", "fail"}))
            found.push_back("in the server's log: " + line);

    for (const auto& file : std::filesystem::directory_iterator(m_probes.path())) {
        if (file.path().extension() != ".out")
            continue;
        const std::string program = file.path().stem();
        // Asked before the file is read: a program says its last line before it goes.
        const std::vector<programs::Running> running = siblings.running();
        const bool gone = std::ranges::count(running, std::stoi(program), &programs::Running::pid) == 0;
        const std::vector<std::string> printed = linesOf(file.path());
        if (gone && std::ranges::count(printed, probe::endedInOrder) == 0)
            found.push_back(program + " crashed or was killed");
        for (const std::string& line : printed)
            if (!hasAny(line, harmless))
                found.push_back(program + " printed: " + line);
    }
    return found;
}
