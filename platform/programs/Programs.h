#pragma once
// The suite's programs among each other. Programs that run from one installation folder under one user find each other:
// they bring each other's windows to the front, send each other commands, and end each other. Other users' programs and
// other installations are never reached, and a program that died leaves nothing behind that stops the next one.
//
// How the main program starts:
//
//     programs::Programs programs(clock, root, "Brackmoor");
//     if (!programs.first()) {
//         events::runToEnd(programs.execute("Brackmoor|DDELink", programs::commandText()));
//         return 0;
//     }
//     programs::Topic& commands = programs.serve("DDELink"); // takes commands from here on
//     ...
//     for (;;) {                                             // a task of the main window, once it is ready
//         std::string command = co_await commands.next();
//         run(command);
//     }

#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include <QObject>

#include "platform/events/Task.h"
#include "platform/files/Replacement.h"
#include "platform/text/Error.h"
#include "platform/text/Text.h"

namespace programs {

class EndSignal;
class Listener;
using events::milliseconds;

inline constexpr int nobodyAnswered = 282; // no running program serves the topic
inline constexpr int answeredTooLate = 286;

/// The commands that other programs sent to one topic of this program, in their order. The sender was told "accepted"
/// when the command arrived; here it waits until a window takes it.
class Topic
{
public:
    /// The oldest command that nobody took yet; waits for one.
    Task<std::string> next();

private:
    friend class Programs;
    std::deque<std::string> m_commands;
    events::Signal m_arrived;
};

/// A program that runs from this installation.
struct Running {
    int pid;
    std::string name; // of its file: "Brackmoor", "wendle"
};

class Programs
{
public:
    /// `root` is the installation folder, `name` this program as others address it. Letters' case doesn't matter. Needs
    /// the application object.
    Programs(events::Clock& clock, const std::string& root, const std::string& name);
    ~Programs();
    Programs(const Programs&) = delete;

    /// Whether no earlier start of this program runs. Of starts at the same moment exactly one is the first, and it
    /// stays that until it ends or leaves.
    bool first();

    /// The program is about to end: it takes no more commands, and the next start is a first one.
    void leave();

    /// Takes commands for "name|topic" from now on. Serving a topic again gives the same object, with what still waits.
    Topic& serve(const std::string& topic);

    /// Sends a command to a topic such as "Brackmoor|DDELink". Returns when it was accepted, not when it was carried
    /// out. Commands arrive in the order of the calls. A program that is just starting is waited for; error 282 when
    /// none serves the topic, 286 when it didn't answer within `limit`.
    Task<void> execute(std::string topic, std::string command, milliseconds limit = milliseconds(5000));

    /// Brings the window with exactly this caption to the front, whichever program of the installation has it (this one
    /// is asked first). False when none has.
    Task<bool> raiseWindow(std::string caption);

    /// Set by the window layer: brings this program's window with that caption to the front; false when it has none.
    std::function<bool(const std::string& caption)> onRaise;

    /// Called when this program is asked to end, by `end` of another one, by the session or by `kill`. Without it, the
    /// program ends at once. One that still runs some seconds later is ended anyway.
    void onEndAsked(std::function<void()> callback);

    /// Programs that run from this installation (the root folder and `fox`) under this user, this one included.
    std::vector<Running> running() const;

    /// Ends those with one of the names: asks them, and kills what still runs after 3 seconds. This program itself
    /// comes last, if it is named. Returns how many there were.
    Task<int> end(std::vector<std::string> names);

private:
    std::string answer(const std::vector<std::string>& question);

    events::Clock& m_clock;
    std::string m_root;
    std::string m_name;
    std::string m_folder; // where the installation's programs meet
    files::Descriptor m_lock;
    QObject m_context; // of callbacks that must not outlive this
    std::unordered_map<std::string, std::unique_ptr<Topic>, text::NoCaseHash, text::NoCaseEqual> m_topics;
    std::unique_ptr<Listener> m_listener;
    std::unique_ptr<EndSignal> m_endSignal;
};

}
