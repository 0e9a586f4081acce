#include "scanner/loop/StockLoop.h"

#include <algorithm>
#include <chrono>

#include "shared/stock/Scripts.h"

namespace scanner {

void Failures::add(const std::string& name, const std::string& error)
{
    if (m_names.empty())
        m_firstError = error;
    if (std::ranges::find(m_names, name) == m_names.end())
        m_names.push_back(name);
}

void Failures::add(const Failures& others)
{
    for (const std::string& name : others.m_names)
        add(name, others.m_firstError);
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

StockLoop::StockLoop(Suite& suite, const Scripts& scripts, Show show) : m_show(std::move(show))
{
    for (Script& stock : scripts)
        m_stocks.push_back({&stock, dfile(suite)});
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

Task<Failures> StockLoop::runSteps(std::string label, std::function<Task<void>(Script&, dfile&)> step)
{
    // Painting a name takes longer than the work on many a stock. Real time, since this is about a real window.
    using Real = std::chrono::steady_clock;
    constexpr std::chrono::milliseconds betweenBreaths(15);
    Real::time_point nextBreath = Real::now();

    Failures failures;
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
        } catch (const UpdateError& error) {
            if (error.cause() == UpdateError::Cause::network)
                throw UpdateError(error.cause(), "The network doesn't answer, so no more stocks were asked for. " +
                                                     error.description());
            failures.add(stock->iName, error.description());
        } catch (const Error& error) {
            failures.add(stock->iName, error.description());
        }
    }
    co_return failures;
}

}
