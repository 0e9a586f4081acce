#include "platform/programs/Sockets.h"

#include <algorithm>
#include <cstring>
#include <ctime>
#include <filesystem>

#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QSocketNotifier>

#include "platform/text/Error.h"
#include "platform/text/Text.h"

namespace programs {

namespace {

constexpr std::string_view separator("\0", 1);

/// Socket paths are short by nature: 107 characters, of which ours need some 75.
constexpr std::size_t longestRuntimeFolder = 30;

bool isOwnFolder(const std::string& path)
{
    struct stat info {
    };
    return lstat(path.c_str(), &info) == 0 && S_ISDIR(info.st_mode) && info.st_uid == geteuid();
}

/// Makes the folder, and refuses one that isn't this user's: in a place that all users share, someone else could have
/// made it first, to read along or to answer for us.
void makeOwnFolder(const std::string& path)
{
    mkdir(path.c_str(), 0700);
    if (!isOwnFolder(path))
        throw Error(errors::invalidArgument, path + " is not a folder of this user");
    chmod(path.c_str(), 0700);
}

sockaddr_un socketAddress(const std::string& path)
{
    sockaddr_un address{};
    address.sun_family = AF_UNIX;
    if (path.size() >= sizeof address.sun_path)
        throw Error(errors::invalidArgument, "Too long for a socket: " + path);
    std::memcpy(address.sun_path, path.c_str(), path.size());
    return address;
}

int newSocket()
{
    int descriptor = socket(AF_UNIX, SOCK_SEQPACKET | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (descriptor < 0)
        throw Error(errors::invalidArgument, std::string("No socket: ") + std::strerror(errno));
    return descriptor;
}

bool isSameUser(int socket)
{
    ucred peer{};
    socklen_t size = sizeof peer;
    return getsockopt(socket, SOL_SOCKET, SO_PEERCRED, &peer, &size) == 0 && peer.uid == geteuid();
}

enum class Arrival { nothing, message, end };

Arrival receive(int socket, std::string& message)
{
    ssize_t size = recv(socket, nullptr, 0, MSG_PEEK | MSG_TRUNC);
    if (size < 0 && (errno == EAGAIN || errno == EINTR))
        return Arrival::nothing;
    if (size <= 0)
        return Arrival::end;
    message.resize(static_cast<std::size_t>(size));
    recv(socket, message.data(), message.size(), 0);
    return Arrival::message;
}

bool send(int socket, std::string_view message)
{
    return ::send(socket, message.data(), message.size(), MSG_NOSIGNAL) == static_cast<ssize_t>(message.size());
}

}

// The event loop deletes the notifier, or the application does where no event loop runs any more.
Readable::Readable(int descriptor, std::function<void()> callback)
    : m_descriptor(descriptor),
      m_notifier(new QSocketNotifier(descriptor, QSocketNotifier::Read, QCoreApplication::instance()))
{
    QObject::connect(m_notifier, &QSocketNotifier::activated,
                     [callback = std::move(callback)] { events::guarded(callback); });
}

void Readable::ignore()
{
    m_notifier->setEnabled(false);
}

Readable::~Readable()
{
    ignore();
    m_notifier->deleteLater();
    close(m_descriptor);
}

Listener::Listener(const std::string& folder, const std::string& program, Answerer answerer)
    : m_answerer(std::move(answerer))
{
    // The file's name is new each time, and sorts by age. The file gets it only once we listen. So a file at which
    // nobody listens was left by a dead program, and others may remove it.
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    char age[64];
    std::snprintf(age, sizeof age, "%010ld%09ld.%d", now.tv_sec, now.tv_nsec, getpid());
    m_path = folder + "/" + program + "." + age;
    std::string hidden = folder + "/." + age;

    auto address = socketAddress(hidden);
    int door = newSocket();
    m_door = std::make_unique<Readable>(door, [this] { answerAll(); });
    for (;;) {
        makeOwnFolder(folder);
        if (bind(door, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0)
            break;
        if (errno != ENOENT) // else the last program that left has just removed the folder
            throw Error(errors::invalidArgument, folder + ": " + std::strerror(errno));
    }
    if (listen(door, SOMAXCONN) != 0 || rename(hidden.c_str(), m_path.c_str()) != 0)
        throw Error(errors::invalidArgument, m_path + ": " + std::strerror(errno));
}

Listener::~Listener()
{
    unlink(m_path.c_str());
}

void Listener::acceptAll()
{
    for (;;) {
        int descriptor = accept4(m_door->descriptor(), nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
        if (descriptor < 0)
            return;
        if (isSameUser(descriptor))
            m_visitors.push_back(std::make_unique<Readable>(descriptor, [this] { answerAll(); }));
        else
            close(descriptor);
    }
}

/// Reads the questions of all visitors in the order of their arrival, whichever socket the event loop calls first: a
/// later question may rely on an earlier one.
void Listener::answerAll()
{
    acceptAll();
    std::erase_if(m_visitors, [this](auto& visitor) { return answer(*visitor); });
}

/// True when the visitor got its answer, or has gone.
bool Listener::answer(const Readable& visitor)
{
    std::string message;
    auto arrival = receive(visitor.descriptor(), message);
    if (arrival != Arrival::message)
        return arrival == Arrival::end;

    // A visitor that has gone took its command for failed: it must not be carried out now.
    std::string none;
    if (receive(visitor.descriptor(), none) == Arrival::end)
        return true;
    Message question;
    for (auto field : text::split(message, separator))
        question.emplace_back(field);
    send(visitor.descriptor(), m_answerer(question));
    return true;
}

std::vector<std::string> listeners(const std::string& folder, const std::string& program)
{
    std::vector<std::string> result;
    std::error_code missing;
    for (auto& entry : std::filesystem::directory_iterator(folder, missing)) {
        std::string name = entry.path().filename().string();
        if (name.front() != '.' && name.starts_with(program.empty() ? "" : program + ".") && entry.is_socket(missing))
            result.push_back(entry.path().string());
    }
    std::ranges::sort(result);
    return result;
}

Question::Question(const std::string& path, const Message& message)
{
    auto address = socketAddress(path);
    int descriptor = newSocket();
    m_socket = std::make_unique<Readable>(descriptor, [this] { take(); });
    if (connect(descriptor, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0) {
        if (errno == ECONNREFUSED)
            unlink(path.c_str()); // The listener died, and left its file behind.
        m_answer.give("");
    } else if (!isSameUser(descriptor) || !send(descriptor, text::join(message, separator))) {
        if (errno == EMSGSIZE)
            throw Error(errors::overflow, "The command is too long");
        m_answer.give("");
    }
}

void Question::take()
{
    std::string word;
    if (receive(m_socket->descriptor(), word) == Arrival::nothing)
        return;
    m_socket->ignore();
    m_answer.give(word);
}

Task<std::string> Question::answer(events::Clock& clock, milliseconds limit)
{
    events::Timer timer(clock, [answer = m_answer] { answer.give(""); });
    timer.start(std::max(limit, milliseconds(1)));
    co_return co_await m_answer;
}

std::string ownFolderIn(const std::string& place)
{
    // A folder that is in use stays in use, even if the other user's folder that once took the first name has gone
    // since.
    const std::string name = "brackmoor-" + std::to_string(geteuid());
    std::vector<std::string> own;
    std::error_code unreadable;
    for (auto& entry : std::filesystem::directory_iterator(place, unreadable))
        if (text::piece(entry.path().filename().string(), '.', 0) == name && isOwnFolder(entry.path()))
            own.push_back(entry.path());
    std::string path = own.empty() ? place + "/" + name : std::ranges::min(own);

    // Programs that start at the same moment pass over the same names, and arrive at the same one.
    for (int taken = 1; mkdir(path.c_str(), 0700) != 0 && errno == EEXIST && !isOwnFolder(path); ++taken)
        path = place + "/" + name + "." + std::to_string(taken);
    makeOwnFolder(path);
    return path;
}

std::string meetingFolder(const std::string& root)
{
    // A start from outside the session, by a scheduled job say, isn't told the session's folder.
    const char* told = std::getenv("XDG_RUNTIME_DIR");
    const std::string runtime = told && *told ? told : "/run/user/" + std::to_string(geteuid());
    const bool usable = runtime.size() <= longestRuntimeFolder && isOwnFolder(runtime);
    auto hash = QCryptographicHash::hash(QByteArray::fromStdString(root), QCryptographicHash::Sha256);
    return ownFolderIn(usable ? runtime : "/tmp") + "/" + hash.toHex().first(16).toStdString();
}

}
