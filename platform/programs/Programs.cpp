#include "platform/programs/Programs.h"

#include <algorithm>
#include <csignal>
#include <filesystem>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <QTimer>

#include "platform/events/ProgramClock.h"
#include "platform/programs/EndSignal.h"
#include "platform/programs/Sockets.h"

namespace programs {

using namespace std::chrono_literals;

namespace {

// Answers to a command. "later": the program is just starting, and will serve the topic.
constexpr const char* yes = "yes";
constexpr const char* no = "no";
constexpr const char* later = "later";

constexpr auto raisingLimit = 2s; // a window that hangs can't come to the front anyway
constexpr auto endingLimit = 3s;

/// The file of a running program; empty for other users' and for those that just ended.
std::filesystem::path programFile(int pid)
{
    std::error_code gone;
    std::string file = std::filesystem::read_symlink("/proc/" + std::to_string(pid) + "/exe", gone).string();
    constexpr std::string_view replaced = " (deleted)"; // added by the system when a newer file took the place
    if (file.ends_with(replaced))
        file.resize(file.size() - replaced.size());
    return file;
}

}

Task<std::string> Topic::next()
{
    while (m_commands.empty())
        co_await m_arrived.next();
    std::string command = std::move(m_commands.front());
    m_commands.pop_front();
    co_return command;
}

Programs::Programs(events::Clock& clock, const std::string& root, const std::string& name)
    : m_clock(events::forAnswers(clock)), m_root(std::filesystem::weakly_canonical(root).string()),
      m_name(text::lower(name)), m_folder(meetingFolder(m_root)),
      m_listener(std::make_unique<Listener>(m_folder, m_name, [this](auto& question) { return answer(question); }))
{
}

Programs::~Programs()
{
    leave();
}

bool Programs::first()
{
    std::string path = m_folder + "/" + m_name + ".lock";
    while (!m_lock) {
        files::Descriptor file(open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));
        if (!file)
            throw Error(errors::fileNotFound, "Can't write " + path);
        if (flock(file.number(), LOCK_EX | LOCK_NB) != 0)
            return false;
        // A program that leaves removes the lock file, and a lock on a removed file keeps nobody out.
        if (files::isSameFile(file, path))
            m_lock = std::move(file);
    }
    return true;
}

void Programs::leave()
{
    m_listener.reset();
    if (m_lock)
        unlink((m_folder + "/" + m_name + ".lock").c_str());
    m_lock = files::Descriptor();
    rmdir(m_folder.c_str()); // works for the last one
}

Topic& Programs::serve(const std::string& topic)
{
    auto& served = m_topics[topic];
    if (!served)
        served = std::make_unique<Topic>();
    return *served;
}

std::string Programs::answer(const Message& question)
{
    if (question.size() == 3 && question[0] == "execute") {
        auto topic = m_topics.find(question[1]);
        if (topic == m_topics.end())
            return m_lock && m_topics.empty() ? later : no;
        topic->second->m_commands.push_back(question[2]);
        QTimer::singleShot(0, &m_context, [topic = topic->second.get()] { topic->m_arrived.fire(); });
        return yes;
    }
    bool raised = false;
    if (question.size() == 2 && question[0] == "raise" && onRaise)
        events::guarded([&] { raised = onRaise(question[1]); });
    return raised ? yes : no;
}

Task<void> Programs::execute(std::string topic, std::string command, milliseconds limit)
{
    std::string program = text::lower(text::piece(topic, '|', 0));
    Message question{"execute", std::string(text::piece(topic, '|', 1)), std::move(command)};
    auto end = m_clock.elapsed() + limit;
    for (;;) {
        bool starting = false;
        for (const std::string& path : listeners(m_folder, program)) {
            Question asked(path, question);
            std::string answer = co_await asked.answer(m_clock, end - m_clock.elapsed());
            if (answer == yes)
                co_return;
            starting |= answer == later;
        }
        if (m_clock.elapsed() >= end)
            throw Error(answeredTooLate, "No answer from " + topic);
        if (!starting)
            throw Error(nobodyAnswered, "Nobody answers at " + topic);
        co_await events::pause(m_clock, 50ms);
    }
}

Task<bool> Programs::raiseWindow(std::string caption)
{
    if (onRaise && onRaise(caption))
        co_return true;

    // All are asked at once: one that hangs must not keep the next from showing its window.
    Message question{"raise", caption};
    std::vector<std::unique_ptr<Question>> asked;
    for (const std::string& path : listeners(m_folder, ""))
        if (!m_listener || path != m_listener->path())
            asked.push_back(std::make_unique<Question>(path, question));
    auto end = m_clock.elapsed() + raisingLimit;
    for (auto& program : asked) {
        if (co_await program->answer(m_clock, end - m_clock.elapsed()) == yes)
            co_return true;
    }
    co_return false;
}

void Programs::onEndAsked(std::function<void()> callback)
{
    m_endSignal.reset();
    m_endSignal = std::make_unique<EndSignal>(std::move(callback));
}

std::vector<Running> Programs::running() const
{
    std::vector<Running> result;
    for (auto& process : std::filesystem::directory_iterator("/proc")) {
        int pid = std::atoi(process.path().filename().c_str());
        struct stat info {
        };
        if (pid <= 0 || stat(process.path().c_str(), &info) != 0 || info.st_uid != geteuid())
            continue;
        auto file = programFile(pid);
        if (file.parent_path() == m_root || file.parent_path() == m_root + "/fox")
            result.push_back({pid, file.filename().string()});
    }
    return result;
}

Task<int> Programs::end(std::vector<std::string> names)
{
    auto isNamed = [&](const Running& program) {
        return std::ranges::any_of(names, [&](auto& name) { return text::equalNoCase(name, program.name); });
    };
    std::vector<Running> others = running();
    std::erase_if(others, [&](auto& program) { return !isNamed(program); });
    int count = static_cast<int>(others.size());
    bool self = std::erase_if(others, [](auto& program) { return program.pid == getpid(); }) > 0;

    auto allGone = [&] {
        std::erase_if(others, [](auto& program) { return programFile(program.pid).filename() != program.name; });
        return others.empty();
    };
    for (int signal : {SIGTERM, SIGKILL}) {
        for (auto& program : others)
            kill(program.pid, signal);
        if (co_await events::until(m_clock, allGone, 20ms, endingLimit))
            break;
    }
    if (self)
        std::raise(SIGTERM);
    co_return count;
}

}
