#pragma once
// Questions and answers between the programs of one user on this machine. A question is one message of some fields, an
// answer one word; the kernel keeps messages whole, and tells who sends them.

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/events/Task.h"

class QSocketNotifier;

namespace programs {

using events::milliseconds;
using Message = std::vector<std::string>;

/// A descriptor that says when there is something to read. It may be destroyed from its own callback.
class Readable
{
public:
    Readable(int descriptor, std::function<void()> callback);
    ~Readable();
    Readable(const Readable&) = delete;
    int descriptor() const { return m_descriptor; }
    void ignore(); // calls back no more

private:
    int m_descriptor;
    QSocketNotifier* m_notifier;
};

/// Answers questions at a file in `folder`, which it makes, for this user's programs only. Whoever asked first is
/// answered first.
class Listener
{
public:
    using Answerer = std::function<std::string(const Message& question)>;
    Listener(const std::string& folder, const std::string& program, Answerer answerer);
    ~Listener();

    const std::string& path() const { return m_path; }

private:
    void answerAll();
    void acceptAll();
    bool answer(const Readable& visitor);

    Answerer m_answerer;
    std::string m_path;
    std::unique_ptr<Readable> m_door;
    std::vector<std::unique_ptr<Readable>> m_visitors;
};

/// The files at which programs of that name answer, the longest-running one first; those of all programs for "".
std::vector<std::string> listeners(const std::string& folder, const std::string& program);

/// A question on its way. It is sent at once, so that questions arrive in the order in which they are made.
class Question
{
public:
    Question(const std::string& path, const Message& message);
    Question(const Question&) = delete;

    /// Empty when the program is gone or didn't answer in time.
    Task<std::string> answer(events::Clock& clock, milliseconds limit);

private:
    void take();

    events::Answer<std::string> m_answer;
    std::unique_ptr<Readable> m_socket;
};

/// This user's folder in a place that others may write to as well. A name that someone else took first is passed over.
std::string ownFolderIn(const std::string& place);

/// Where the programs of an installation find each other. Nobody but this user can look inside.
std::string meetingFolder(const std::string& root);

}
