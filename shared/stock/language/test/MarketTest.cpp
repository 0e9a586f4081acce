#include <optional>

#include "server/SampleServer.h"
#include "server/market/DataFiles.h"
#include "server/market/Market.h"
#include "testing/Exchange.h"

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
    {"EMACross(5x20, 1) = 1",
     [](const Script& record) {
         auto lead = [&record](int day) {
             return record.average(Series::DayCloses, Average::exponential, 5, day) -
                    record.average(Series::DayCloses, Average::exponential, 20, day);
         };
         return lead(1) > 0 && lead(2) < 0;
     }},
    {"Left(Name,1) = \"^\"", [](const Script& record) { return record.iName.front() == '^'; }},
    {"iName = \"M&M\"", [](const Script& record) { return record.iName == "M&M"; }},
    {"Price > d5DMA & w5DMADays > 3",
     [](const Script& record) { return record.Price > record.d5DMA && record.w5DMADays > 3; }},
};

/// Nothing where the history is too short for the figure.
template <class Compute>
auto outcome(Compute compute) -> std::optional<decltype(compute())>
{
    try {
        return compute();
    } catch (const Error&) {
        return std::nullopt;
    }
}

struct SampleMarket : testing::Test, Exchange {
    SampleMarket()
    {
        const server::Market market(server::sampleDay);
        files::replace(folder / "fire/dtessap", server::dailyFile(market, server::sampleDay, server::Edition::evening));
        files::replace(folder / "fire/wtessap",
                       server::weeklyFile(market, server::sampleDay, server::Edition::evening));
        files::replace(folder / "fire/futures.txt", server::listsFile(market));
        EXPECT_TRUE(scripts.LoadFiles());
    }
};

TEST_F(SampleMarket, filtersFindWhatALoopOverTheRecordsFinds)
{
    for (const Filter& filter : filters) {
        const std::string formula = scripts.FormatScript(filter.formula);
        int found = 0;
        for (const Script& record : scripts) {
            const std::optional<bool> expected = outcome([&] { return filter.holds(record); });
            found += expected == true;
            EXPECT_EQ(outcome([&] { return record.ExecuteSQL(formula); }), expected)
                << record.iName << ": " << filter.formula;
        }
        EXPECT_GT(found, 0) << filter.formula;
        EXPECT_LT(found, scripts.Count()) << filter.formula;
    }
}

TEST_F(SampleMarket, noWordOfTheRecordMeansAnotherOne)
{
    const Script& record = scripts.Item("M&M");
    for (const expression::Member& word : Script::formulaClass().members) {
        if (word.required > 0)
            continue;
        // The rewriting leaves some words unknown, which is an error.
        const auto written = outcome([&] { return record.Eval(scripts.FormatScript(word.name)); });
        EXPECT_EQ(written.value_or(word.call(&record, {}).toText()), word.call(&record, {}).toText()) << word.name;
    }
}

}
