#pragma once
// Computes five chart tables for each stock of a group, and leaves their calls in the stock records.

#include "scanner/loop/Live.h"
#include "scanner/loop/StockLoop.h"
#include "shared/pricefiles/tables/CRows.h"

namespace scanner {

class CallRefresh
{
public:
    CallRefresh(Scripts& scripts, PriceWatch& prices);

    /// Goes on after an error, with the files as they are. A stock that lacks one of the tables gets no values. When
    /// the daily or the weekly files are all old, that is an error, and no record's values may be used.
    Task<void> run(std::function<bool(const Script&)> wanted, Show show);

    /// The stocks whose files could not be brought up to date, and were used as they are.
    const Failures& outdated() const { return m_outdated; }
    bool missedLivePrices() const { return m_missedLivePrices; }

private:
    Task<void> refresh(Script& stock, dfile& file);
    Task<void> update(dfile& file);
    CRows tableOf(const Script& stock, const dfile& file, int minutes) const;

    Suite& m_suite;
    Scripts& m_scripts;
    PriceWatch& m_prices;
    TechParams m_parameters;
    Failures m_outdated;
    DeadNetwork m_network;
    bool m_networkIsDead = false;
    bool m_missedLivePrices = false;
    bool m_hasRunningDay = false;
};

}
