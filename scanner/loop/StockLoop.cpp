#include "scanner/loop/StockLoop.h"

#include <algorithm>
#include <chrono>

#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

namespace scanner {

void Failures::add(const std::string& name, const std::string& error)
{
    if (m_names.empty())
        m_firstError = error;
    if (!has(name))
        m_names.push_back(name);
}

void Failures::add(const Failures& others)
{
    for (const std::string& name : others.m_names)
        add(name, others.m_firstError);
}

bool Failures::has(const std::string& name) const
{
    return std::ranges::find(m_names, name) != m_names.end();
}

std::string Failures::summary() const
{
    if (m_names.empty())
        return {};
    const std::string stocks = count() == 1 ? "1 stock" : std::to_string(count()) + " stocks";
    return stocks + " failed. " + m_names.front() + ": " + m_firstError;
}

void Failures::throwIfAllOf(int stocks) const
{
    if (stocks > 0 && count() >= stocks)
        throw Error(errors::network, summary());
}

StockLoop::StockLoop(Suite& suite, const Scripts& scripts, Show show) : m_suite(suite), m_show(std::move(show))
{
    const dfile file(suite);
    for (Script& stock : scripts)
        m_stocks.push_back({&stock, file});
}

void StockLoop::keepOnly(const std::function<bool(const Script&)>& wanted)
{
    std::erase_if(m_stocks, [&](const Entry& entry) { return !wanted(*entry.stock); });
}

std::int64_t StockLoop::lastUpdated(int interval) const
{
    if (m_stocks.empty() || m_stocks.back().file.iname().empty())
        return 0;
    return dfile::LastUpdated(m_stocks.back().file.FilePath(interval));
}

Task<void> StockLoop::requireNewest(int interval) const
{
    const Configuration& config = m_suite.config;
    const std::int64_t newest = interval == interval::daily ? config.DOxa123Date1 : config.WOxa123Date1;
    const auto reaches = [&](const dfile& file) {
        return !file.iname().empty() && dfile::LastUpdated(file.FilePath(interval)) >= newest;
    };
    if (m_stocks.empty() || std::ranges::any_of(m_stocks, reaches, &Entry::file))
        co_return;
    // A few stocks may all have stopped trading. The index has not.
    dfile index(m_suite, leadingIndex);
    co_await index.Update(interval);
    if (!reaches(index))
        throw Error(errors::server, "The server has sent no new prices. Please try again later.");
}

Task<Failures> StockLoop::runSteps(std::string label, std::function<Task<void>(Script&, dfile&)> step)
{
    // Painting a name takes longer than the work on many a stock. Real time, since this is about a real window.
    using Real = std::chrono::steady_clock;
    constexpr std::chrono::milliseconds betweenBreaths(15);
    Real::time_point nextBreath = Real::now();

    Failures failures;
    DeadNetwork network;
    for (auto& [stock, file] : m_stocks) {
        if (Real::now() >= nextBreath) {
            m_show(label + stock->iName);
            co_await events::nextTurn();
            nextBreath = Real::now() + betweenBreaths;
        }
        try {
            if (file.iname().empty())
                file.iname(stock->iName);
            co_await step(*stock, file);
            network.isSeenAfter({});
        } catch (const UpdateError& error) {
            if (network.isSeenAfter(error.cause())) {
                const bool isBusy = error.cause() == UpdateError::Cause::busy;
                const std::string why = isBusy ? "The server is too busy" : "The network doesn't answer";
                throw UpdateError(UpdateError::Cause::network,
                                  why + ", so no more stocks were asked for. " + error.description());
            }
            failures.add(stock->iName, error.description());
        } catch (const Error& error) {
            failures.add(stock->iName, error.description());
        }
    }
    co_return failures;
}

}
