#include "server/market/Market.h"
#include <optional>

#include "server/SampleServer.h"
#include "server/market/DataFiles.h"
#include "shared/stock/test/Exchange.h"

namespace {

struct Filter {
    const char* formula;
    bool (*holds)(const Script& record);
};

constexpr Filter filters[] = {
    {"Price > 20DMA\r\n\r\nChange% > 0.5",
     [](const Script& record) {
         return record.Price > record.average(Series::DayCloses, Average::simple, 20, 2) && record.dChangePerc > 0.5;
     }},
    {"LMH++ & in Nifty",
     [](const Script& record) {
         return record.Price > record.LMH && (record.wClose <= record.LMH || record.dClose <= record.LMH) &&
                record.inNifty;
     }},
    {"EMACross(5x20, 1)",
     [](const Script& record) {
         auto lead = [&record](int day) {
             return record.average(Series::DayCloses, Average::exponential, 5, day) -
                    record.average(Series::DayCloses, Average::exponential, 20, day);
         };
         return lead(1) > 0 && lead(2) < 0;
     }},
    {"Left(Name,1) = \"^\"", [](const Script& record) { return record.iName.front() == '^'; }},
};

/// Nothing where the history is too short for the figure.
template <class Compute>
std::optional<bool> outcome(Compute compute)
{
    try {
        return compute();
    } catch (const Error&) {
        return std::nullopt;
    }
}

TEST(Market, filtersFindWhatALoopOverTheRecordsFinds)
{
    Exchange exchange;
    const server::Market market(server::sampleDay);
    files::replace(exchange.folder / "fire/dtessap",
                   server::dailyFile(market, server::sampleDay, server::Edition::evening));
    files::replace(exchange.folder / "fire/wtessap",
                   server::weeklyFile(market, server::sampleDay, server::Edition::evening));
    files::replace(exchange.folder / "fire/futures.txt", server::listsFile(market));
    ASSERT_TRUE(exchange.scripts.LoadFiles());

    for (const Filter& filter : filters) {
        const std::string formula = exchange.scripts.FormatScript(filter.formula);
        int found = 0;
        for (const Script& record : exchange.scripts) {
            const std::optional<bool> expected = outcome([&] { return filter.holds(record); });
            found += expected == true;
            EXPECT_EQ(outcome([&] { return record.ExecuteSQL(formula); }), expected)
                << record.iName << ": " << filter.formula;
        }
        EXPECT_GT(found, 0) << filter.formula;
        EXPECT_LT(found, exchange.scripts.Count()) << filter.formula;
    }
}

}
