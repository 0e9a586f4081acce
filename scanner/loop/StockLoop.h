#pragma once
// Work on one stock after the other:
//
//     StockLoop loop(suite, scripts, show);
//     Failures failures = co_await loop.run("Tuning DB: ", [&](Script& stock, dfile& file) { ... });
//
// A step that has to wait returns the Task of a named function. An error in a step is that stock's alone, but a dead
// network ends the loop with an error. Windows answer meanwhile, and the loop ends with its task.

#include <functional>
#include <list>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "platform/events/Task.h"
#include "shared/pricefiles/dfile.h"

class Script;
class Scripts;

namespace scanner {

/// This index trades on every day of the market, so it stands for all stocks where one must do.
inline constexpr const char* leadingIndex = "^NIFTY";

/// Where work says what it is doing: a progress window, a status panel.
using Show = std::function<void(const std::string& text)>;

/// The stocks that some work could not be done for.
class Failures
{
public:
    void add(const std::string& name, const std::string& error);
    void add(const Failures& others);

    int count() const { return static_cast<int>(m_names.size()); }
    bool has(const std::string& name) const;
    /// For the user: "3 stocks failed. ACC: ...", with the first one's error.
    std::string summary() const;
    /// An error when as many stocks have failed as there were: then the work has failed as a whole.
    void throwIfAllOf(int stocks) const;

private:
    std::vector<std::string> m_names; // each once
    std::string m_firstError;
};

class StockLoop
{
public:
    /// Goes over the stocks that `scripts` has now, in its order.
    StockLoop(Suite& suite, const Scripts& scripts, Show show);

    void keepOnly(const std::function<bool(const Script&)>& wanted);
    int count() const { return static_cast<int>(m_stocks.size()); }

    /// Calls `step(Script&, dfile&)` for each, with the file bound to the stock, and shows `label` before its name.
    template <class Step>
    Task<Failures> run(std::string label, Step step)
    {
        if constexpr (std::is_void_v<std::invoke_result_t<Step&, Script&, dfile&>>)
            return runSteps(std::move(label), [step](Script& stock, dfile& file) { return atOnce(step, stock, file); });
        else
            return runSteps(std::move(label), std::move(step));
    }

    /// After a run: the newest date in the last stock's price file of that interval; 0 without one.
    std::int64_t lastUpdated(int interval) const;
    /// After a run that updated the daily or the weekly files: an error when none of them reaches the newest day or
    /// week that the server has. Today's row must not stand on older ones.
    Task<void> requireNewest(int interval) const;

private:
    template <class Step>
    static Task<void> atOnce(const Step& step, Script& stock, dfile& file)
    {
        step(stock, file);
        co_return;
    }
    Task<Failures> runSteps(std::string label, std::function<Task<void>(Script&, dfile&)> step);

    struct Entry {
        Script* stock;
        dfile file; // bound in the first run: that costs several looks at the disk
    };
    Suite& m_suite;
    std::list<Entry> m_stocks;
    Show m_show;
};

}
