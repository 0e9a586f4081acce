#include "shared/windows/start/Sibling.h"

#include <QApplication>
#include <QPointer>
#include <algorithm>

#include "platform/desktop/Window.h"
#include "platform/files/Files.h"
#include "platform/programs/Programs.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

using namespace std::chrono_literals;

namespace start {

namespace {

enum class Step { command = 1, handOver, window, stocks, word };

constexpr std::ptrdiff_t stampFields = 2;
constexpr std::size_t stampedArguments = 2;
constexpr auto closingLimit = 10s; // of a program that makes way

Error incomplete()
{
    return Error(errors::outOfRange, "The command is incomplete.");
}

Command parse(const Suite& suite, Form form, const std::string& commandLine)
{
    if (form == Form::plain)
        return {{commandLine}};
    const std::string line = Common::UnscrambleText(commandLine, suite.config.commandKey());
    std::vector<std::string_view> fields = text::split(line, "|");
    if (form == Form::stamped) {
        if (fields.size() <= stampFields + stampedArguments)
            throw incomplete();
        fields.erase(fields.begin(), fields.begin() + stampFields);
    }
    return {{fields.begin(), fields.end()}};
}

bool loadAll(Sibling& sibling, Form form, const Command& command)
{
    // The argument may also be a web address, or a path that is meant to lead out of the folder.
    if (form == Form::stamped && files::isSafeName(command.text(1))) {
        const std::string sent = sibling.suite.config.fireDir() + command.text(1);
        if (files::exists(sent + ".d.in")) {
            const bool loaded = sibling.scripts.LoadFiles(sent + ".d.in", sent + ".w.in");
            Common::DeleteFile(sent + ".d.in");
            Common::DeleteFile(sent + ".w.in");
            return loaded;
        }
    }
    return sibling.scripts.LoadFiles();
}

/// False when figures are needed and there are none: work on no stocks at all would look like work done.
bool load(Sibling& sibling, Stocks stocks, Form form, const Command& command)
{
    if (stocks == Stocks::all)
        return loadAll(sibling, form, command);
    if (stocks == Stocks::named)
        return sibling.scripts.LoadFiles({}, {}, command.text(1));
    if (stocks == Stocks::names)
        sibling.scripts.LoadFiles({}, {}, {}, true, true);
    return true;
}

Task<bool> raiseAny(Suite& suite, std::vector<std::string> captions)
{
    for (const std::string& caption : captions)
        if (co_await suite.common.ActivateWindow(caption))
            co_return true;
    co_return false;
}

Task<bool> hasPlace(Suite& suite, const Program& program)
{
    programs::Programs* siblings = suite.siblings;
    if (program.alreadyRunning.empty() || !siblings || siblings->first())
        co_return true;
    if (!co_await siblings->raiseWindow(placeOf(program)))
        co_return false;
    const auto isFree = [siblings] { return siblings->first(); };
    co_return co_await events::until(suite.clock, isFree, 50ms, closingLimit);
}

Task<void> carryOut(Sibling& sibling, const Program& program, std::string commandLine, Step& step)
{
    Suite& suite = sibling.suite;
    if (commandLine.empty()) {
        if (program.form != Form::plain && files::exists(suite.config.BrackmoorExe()))
            programs::start(suite.config.BrackmoorExe(), "");
        co_return;
    }
    if (!co_await hasPlace(suite, program))
        co_return co_await suite.tell(std::string(program.alreadyRunning));
    const Command command = parse(suite, program.form, commandLine);

    step = Step::handOver;
    suite.config.GetIniSettings();
    const auto word = std::ranges::find(program.words, command.text(0), &Word::word);
    if (word == program.words.end())
        co_return;

    step = Step::window;
    if (word->captions && co_await raiseAny(suite, word->captions(command)))
        co_return;

    step = Step::stocks;
    std::unique_ptr<LoadingWindow> loading;
    if (!word->loading.empty()) {
        loading = suite.common.ShowLoading(word->loading);
        co_await events::nextTurn();
    }
    if (!load(sibling, word->stocks, program.form, command))
        throw Error(errors::fileNotFound, "The data files can't be read. Please use 'Update Files' in Brackmoor.");

    step = Step::word;
    if (program.prepare)
        program.prepare(sibling);
    co_await word->run(sibling, command);
    if (!std::exchange(loading, nullptr))
        co_return;
    // Window managers may leave a window in the background that opened while the loading window was there.
    for (desktop::Window* window : desktop::loadedWindows())
        if (window->isVisible())
            window->toFront();
}

}

Sibling::Sibling(Suite& programSuite, Scripts& stocks)
    : suite(programSuite), scripts(stocks), calls(suite, scripts), actions(suite, scripts)
{
}

Sibling::~Sibling()
{
    while (!m_kept.empty())
        m_kept.pop_back(); // A later one may use an earlier one.
}

bool Sibling::raise(const std::string& caption) const
{
    return !mayBeOfPastDay() && desktop::raiseByCaption(caption);
}

bool Sibling::makeWay()
{
    if (!mayBeOfPastDay())
        return false;
    m_tasks.start(closeIfOfPastDay());
    return true;
}

/// Follows the main program to a new day: its values, then the stocks' records. False while the records can't be read.
bool Sibling::hasNewestStocks()
{
    m_stocksAreOld |= suite.config.TakeNewDay() && scripts.Count() > 0;
    if (m_stocksAreOld)
        m_stocksAreOld = !scripts.LoadFiles({}, {}, scripts.Count() == 1 ? scripts.Item(1).iName : "");
    return !m_stocksAreOld;
}

Task<void> Sibling::fillEachDay(std::function<Task<bool>()> fill)
{
    std::int64_t day = suite.config.Files123Date;
    bool hasFailed = false;
    for (;;) {
        co_await events::pause(suite.clock, hasFailed ? 60s : 10s);
        hasFailed = false;
        if (!hasNewestStocks() || day == suite.config.Files123Date || !co_await suite.marketTime.confirm() ||
            QApplication::activeModalWidget())
            continue;
        const std::int64_t newest = suite.config.Files123Date;
        hasFailed = true; // Until a try succeeds, the window says of which day it is.
        try {
            hasFailed = !co_await fill();
        } catch (const Error&) {
        }
        if (!hasFailed)
            day = newest;
    }
}

bool Sibling::mayBeOfPastDay() const
{
    const MarketTime& time = suite.marketTime;
    return scripts.Count() > 0 && (time.dataIsOld() || (time.inDoubt() && time.today() > suite.config.Files123Date));
}

Task<void> Sibling::closeIfOfPastDay()
{
    if (!co_await suite.marketTime.confirm() || !suite.marketTime.dataIsOld())
        co_return;
    std::vector<QPointer<desktop::Window>> windows;
    std::ranges::copy(desktop::loadedWindows(), std::back_inserter(windows));
    for (const auto& window : windows)
        if (window) // A dialog ends with the window that opened it.
            window->unload();
}

std::string placeOf(const Program& program)
{
    return "The place of " + std::string(program.name);
}

const std::string& Command::text(std::size_t argument) const
{
    if (argument >= fields.size())
        throw incomplete();
    return fields[argument];
}

int Command::number(std::size_t argument) const
{
    return text::wholeInt(text::strictNumber(text(argument)));
}

Task<bool> serve(Sibling& sibling, const Program& program, std::string commandLine)
{
    Step step = Step::command;
    std::string message(program.errorPrefix);
    try {
        co_await carryOut(sibling, program, std::move(commandLine), step);
        co_return true;
    } catch (const std::exception& error) {
        message += error.what();
    }
    if (program.errorHasStep)
        message += "(" + std::to_string(static_cast<int>(step)) + ")";
    co_await sibling.suite.tell(message);
    co_return false;
}

}
