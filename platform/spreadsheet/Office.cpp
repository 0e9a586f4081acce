#include "platform/spreadsheet/Office.h"

#include "platform/events/ProgramClock.h"
#include "platform/events/Spawn.h"

#include <algorithm>
#include <csignal>
#include <filesystem>

#include <sys/wait.h>
#include <unistd.h>

#include <QDir>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QUrl>
#include <QUuid>

namespace spreadsheet {

using wire::Call;

namespace {

using namespace std::chrono_literals;

constexpr auto longestStart = 90s;

/// The name of LibreOffice's pipe, to which it adds the user's number. For the user's own LibreOffice it is always the
/// same, so that a later run of this program finds it.
std::string pipeName(Whose whose)
{
    return whose == Whose::users ? "brackmoor" : "brackmoor" + QUuid::createUuid().toString(QUuid::Id128).toStdString();
}

/// Callers count on the rows and cells that they asked for.
void needShape(bool fits)
{
    if (!fits)
        throw Error(officeError, "The answer of LibreOffice can't be read.");
}

}

Task<std::vector<std::string>> Book::sheets() const
{
    const Rows reply = co_await m_bridge->ask(Call::sheets, {m_path});
    needShape(reply.size() == 1 && !reply[0].empty());
    std::vector<std::string> names;
    for (const Cell& name : reply[0])
        names.push_back(textOf(name));
    co_return names;
}

Task<std::string> Book::activeSheet() const
{
    const Rows reply = co_await m_bridge->ask(Call::activeSheet, {m_path});
    needShape(reply.size() == 1 && reply[0].size() == 1);
    co_return textOf(reply[0][0]);
}

Task<void> Book::activate(std::string sheet) const
{
    co_await m_bridge->ask(Call::activate, {m_path, sheet});
}

Task<Rows> Book::read(std::string sheet, Place first, int rows, int columns) const
{
    Rows block = co_await m_bridge->ask(
        Call::read, {m_path, sheet, double(first.row), double(first.column), double(rows), double(columns)});
    needShape((rows == toLastRow || std::ssize(block) == rows) &&
              std::ranges::all_of(block, [&](const Row& row) { return std::ssize(row) == columns; }));
    co_return block;
}

Task<void> Book::write(std::string sheet, Place first, Rows cells) const
{
    if (!cells.empty() && !cells.front().empty())
        co_await m_bridge->ask(Call::write, {m_path, sheet, double(first.row), double(first.column)}, std::move(cells));
}

Office::Office(events::Clock& clock, const std::string& bridgeFolder, Whose whose)
    : m_clock(events::forAnswers(clock)),
      m_profile(whose == Whose::own
                    ? std::make_unique<QTemporaryDir>(QDir::temp().filePath(QStringLiteral("brackmoor-calc")))
                    : nullptr),
      m_pipe(pipeName(whose)), m_bridge(m_clock, std::filesystem::path(bridgeFolder) / bridgeProgram,
                                        {m_pipe, std::string(m_profile ? wire::unseen : "")})
{
}

Office::~Office()
{
    if (m_profile)
        kill();
}

Task<bool> Office::isOpen(std::string path)
{
    co_await reach();
    co_return !(co_await m_bridge.ask(Call::isOpen, {path})).empty();
}

Task<Book> Office::open(std::string path)
{
    if (co_await isOpen(path))
        co_return Book(m_bridge, path);
    std::exception_ptr failure;
    try {
        co_await m_bridge.ask(Call::open, {path});
        co_return Book(m_bridge, path);
    } catch (const NoAnswer&) {
        throw;
    } catch (const Error&) {
        failure = std::current_exception();
    }
    if (!m_profile)
        co_await m_bridge.ask(Call::quitIfIdle); // Without a window the user couldn't end it.
    std::rethrow_exception(failure);
}

Task<void> Office::closeSpreadsheets()
{
    try {
        co_await reach();
        co_await m_bridge.ask(Call::closeSpreadsheets);
        co_await m_bridge.ask(Call::quitIfIdle);
        // Killed at once, it would leave its pipes behind.
        for (int pauses = 0; m_profile && started() && pauses < 30; ++pauses)
            co_await m_bridge.ask(Call::reach);
    } catch (const NoAnswer&) {
        if (!started())
            throw;
        kill();
    }
}

int Office::started()
{
    if (int status = 0; m_child && waitpid(m_child, &status, WNOHANG) != 0) {
        m_child = 0;
        m_childFailed = status != 0;
    }
    return m_child;
}

Task<void> Office::reach()
{
    const auto limit = m_clock.elapsed() + longestStart;
    for (bool asked = false; (co_await m_bridge.ask(Call::reach)).empty();) {
        if (m_clock.elapsed() > limit)
            throw NoAnswer();
        if (started())
            continue;
        if (!std::exchange(asked, true))
            start();
        else if (m_childFailed || m_profile)
            throw Error(officeError, "LibreOffice could not be started.");
    }
}

// Where the user's LibreOffice runs already, the new one only tells it to listen on the pipe, and ends.
void Office::start()
{
    const QString program = QStandardPaths::findExecutable(QStringLiteral("soffice"));
    if (program.isEmpty())
        throw NotInstalled();
    std::vector<std::string> command{program.toStdString(), "--nologo", "--nodefault",
                                     "--accept=pipe,name=" + m_pipe + ";urp;"};
    std::vector<std::string> environment = events::ownEnvironment();
    if (m_profile) {
        if (!m_profile->isValid())
            throw Error(officeError, "No temporary folder: " + m_profile->errorString().toStdString());
        const std::string folder = QUrl::fromLocalFile(m_profile->path()).toEncoded().toStdString();
        command.insert(command.end(), {"--headless", "--norestore", "-env:UserInstallation=" + folder});
        std::erase_if(environment, [](const std::string& entry) { return entry.starts_with("TMPDIR="); });
        environment.push_back("TMPDIR=" + m_profile->path().toStdString());
    }
    m_child = events::spawn(command, std::move(environment));
    if (!m_child)
        throw Error(officeError, "Can't start " + command.front());
}

void Office::kill()
{
    if (!started())
        return;
    ::kill(-m_child, SIGKILL);
    waitpid(std::exchange(m_child, 0), nullptr, 0);
}

}
