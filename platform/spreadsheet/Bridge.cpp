#include "platform/spreadsheet/Bridge.h"

#include <QProcess>

namespace spreadsheet {

namespace {

using namespace std::chrono_literals;

constexpr int librariesMissing = 127; // as the system's loader ends a program

events::milliseconds patienceFor(wire::Call call)
{
    // While it starts or opens a file, LibreOffice may have a question for the user.
    return call == wire::Call::open ? 180s : call == wire::Call::reach ? 60s : 20s;
}

}

Bridge::Bridge(events::Clock& clock, std::string program, std::vector<std::string> arguments)
    : m_program(std::move(program)), m_arguments(std::move(arguments)),
      m_patience(clock, [this] { failAll(std::make_exception_ptr(NoAnswer())); })
{
}

Bridge::~Bridge()
{
    end();
}

Task<Rows> Bridge::ask(wire::Call call, Row arguments, Rows cells)
{
    const events::Answer<wire::Message> reply;
    m_waiting.push_back({reply, patienceFor(call)});
    if (m_waiting.size() == 1)
        watchFirst();
    if (!m_process || m_broken)
        start();
    arguments.insert(arguments.begin(), static_cast<double>(call));
    m_process->write(QByteArray::fromStdString(wire::encode(arguments, cells)));

    wire::Message message;
    std::exception_ptr failure;
    try {
        message = co_await reply;
    } catch (const Error&) {
        failure = std::current_exception();
    }
    co_await events::nextTurn(); // Leaves the process's signal: the caller may destroy all this.
    if (failure)
        std::rethrow_exception(failure);
    if (!message.head.empty())
        throw Error(officeError, textOf(message.head.front()));
    co_return std::move(message.rows);
}

void Bridge::start()
{
    end();
    m_broken = false;
    m_arrived.clear();
    m_process = std::make_unique<QProcess>();
    QProcess* process = m_process.get();
    auto lost = [this](const std::string& what) { failAll(std::make_exception_ptr(Error(officeError, what))); };
    QObject::connect(process, &QProcess::readyReadStandardOutput, process, [this] { takeReplies(); });
    QObject::connect(process, &QProcess::finished, process, [this, lost](int code) {
        if (code == librariesMissing)
            return failAll(std::make_exception_ptr(NotInstalled()));
        lost("The connection to LibreOffice was lost.");
    });
    QObject::connect(process, &QProcess::errorOccurred, process, [this, lost](QProcess::ProcessError error) {
        if (error == QProcess::FailedToStart)
            lost("Can't start " + m_program);
    });
    QStringList arguments;
    for (const std::string& argument : m_arguments)
        arguments << QString::fromStdString(argument);
    process->setStandardErrorFile(QProcess::nullDevice());
    process->start(QString::fromStdString(m_program), arguments);
}

void Bridge::end()
{
    if (!m_process)
        return;
    m_process->disconnect();
    m_process->kill();
    m_process->waitForFinished();
    m_process.reset();
}

void Bridge::takeReplies()
{
    m_arrived += m_process->readAllStandardOutput().toStdString();
    while (!m_broken && !m_waiting.empty()) {
        std::optional<wire::Message> message = wire::takeMessage(m_arrived);
        if (!message)
            return;
        const auto reply = m_waiting.front().reply;
        m_waiting.pop_front();
        watchFirst();
        reply.give(std::move(*message));
    }
}

void Bridge::watchFirst()
{
    m_patience.stop();
    if (!m_waiting.empty())
        m_patience.start(m_waiting.front().patience);
}

void Bridge::failAll(std::exception_ptr error)
{
    m_broken = true;
    m_patience.stop();
    m_process->kill(); // A request that was given up must not be carried out late.
    for (const Waiting& waiting : std::exchange(m_waiting, {}))
        waiting.reply.fail(error);
}

}
