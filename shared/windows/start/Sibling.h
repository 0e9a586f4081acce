#pragma once
// The start of the programs in the fox folder. Each process serves one command, and lives as long as a window that the
// command opened. A program is a table of its words, in its library so that tests reach it, and a main() of one call:
//
//     constexpr start::Word words[] = {
//         {.word = "BAR", .stocks = start::Stocks::named, .run = openChart, .captions = chartCaptions},
//     };
//     const start::Program wendle{.name = "wendle", .form = start::Form::scrambled, .words = words};
//
//     int main(int argc, char** argv) { return start::run(argc, argv, wendle); }
//
// A test makes the objects itself:
//
//     start::Sibling sibling(suite, scripts);
//     events::runToEnd(start::serve(sibling, wendle, Common::ScrambleText("BAR|ACC|5", suite.config.commandKey())));

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/events/Task.h"
#include "shared/launch/Calls.h"
#include "shared/launch/StockActions.h"

namespace start {

/// What such a program has for as long as it runs. It outlives the windows.
class Sibling
{
public:
    Sibling(Suite& suite, Scripts& scripts);
    ~Sibling();
    Sibling(const Sibling&) = delete;

    /// Makes an object of the program's own that lives as long: a database, what its windows share.
    template <class T, class... Arguments>
    T& keep(Arguments&&... arguments)
    {
        auto object = std::make_shared<T>(std::forward<Arguments>(arguments)...);
        m_kept.push_back(object);
        return *object;
    }

    /// Brings the window with this caption to the front, for another start that would open the same. False when this
    /// program has none, or may have prices of a past day: then the other start opens a new one.
    bool raise(const std::string& caption) const;
    /// For a second start of a program that runs only once at a time. True when this one's prices may be of a past day:
    /// once the server has confirmed that, its windows close, and the other takes its place.
    bool makeWay();

    /// For a window that shows prices. Once the main program has the files of a later day, this program goes on with
    /// them as if it were started now, and `fill` is called: again and again until it says that the window has that
    /// day, but not under an open dialog. Where no window calls this, all stay with the prices of their day, and say
    /// so.
    Task<void> fillEachDay(std::function<Task<bool>()> fill);

    Suite& suite;
    Scripts& scripts;
    Calls calls;
    StockActions actions;

private:
    bool hasNewestStocks();
    bool mayBeOfPastDay() const;
    Task<void> closeIfOfPastDay();

    bool m_stocksAreOld = false; // still of an earlier day than the values in `suite.config`
    std::vector<std::shared_ptr<void>> m_kept;
    events::Tasks m_tasks;
};

/// A word and its arguments, which count from 1. One that is missing, or no number, is an error.
struct Command {
    std::vector<std::string> fields;

    const std::string& text(std::size_t argument) const;
    int number(std::size_t argument) const; // rounded to a whole one
};

enum class Form {
    plain,     // the whole command text is the word
    scrambled, // the word and its arguments, joined by "|"
    stamped,   // the same behind the time and the administrator's right; always two arguments
};

/// What a word needs of the data files. Without them only `none` and `names` go on.
enum class Stocks {
    none,
    names,
    named, // the one of the first argument
    all,   // a stamped command may bring files of its own: its first argument with ".d.in" and ".w.in", used once
};

struct Word {
    std::string_view word;
    Stocks stocks = Stocks::none;
    Task<void> (*run)(Sibling& sibling, Command command) = nullptr;
    /// When any program has a window with one of these, that comes to the front and nothing else is done.
    std::vector<std::string> (*captions)(const Command& command) = nullptr;
    /// Stands in the loading window until `run` has returned.
    std::string_view loading;
};

struct Program {
    std::string_view name; // of its file
    Form form = Form::scrambled;
    std::span<const Word> words;
    /// Runs before any word: the program's own rows of `actions`.
    void (*prepare)(Sibling& sibling) = nullptr;
    /// For a program that runs only once at a time: what a second start says before it ends. A first one with prices of
    /// a past day makes way instead.
    std::string_view alreadyRunning;
    // These tell the maker, from a picture of the error box, where a start failed.
    std::string_view errorPrefix;
    bool errorHasStep = false; // "(4)" behind the description
};

/// No window has this caption: by asking for it, a second start asks the first one to make way.
std::string placeOf(const Program& program);

/// Takes over the day's values and carries out the command. An unknown word does nothing; no command at all starts the
/// main program, unless the form is plain. False after an error, which the user has seen.
Task<bool> serve(Sibling& sibling, const Program& program, std::string commandLine);

/// All of main(). The last lines for the server's log have gone out when it returns.
int run(int argc, char** argv, const Program& program);

}
