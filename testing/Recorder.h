#pragma once
// Stands in for programs of the installation, and notes what they were started with:
//
//     Recorder recorder(suite, {suite.config.WendleExe(), suite.config.BrackmoorExe()});
//     ...
//     EXPECT_EQ(recorder.next(), "wendle ~BAR|ACC|5");   // "~": it came scrambled
//     EXPECT_EQ(recorder.next(), "Brackmoor IC|ACC");
//     EXPECT_THAT(recorder.rest(), testing::IsEmpty());

#include <source_location>
#include <string>
#include <vector>

#include "testing/TestFolder.h"

class Suite;

class Recorder
{
public:
    explicit Recorder(const Suite& suite, const std::vector<std::string>& programs = {});

    void standIn(const std::string& program);
    /// Stands in for every program of the suite and every outside one.
    void standInForAll();

    /// The oldest start that wasn't taken yet. Lets events run until there is one; the test fails if none comes.
    std::string next(std::source_location caller = std::source_location::current());
    /// Takes all that were started up to now. Starts that follow each other closely may arrive in any order.
    std::vector<std::string> rest();

private:
    std::vector<std::string> noted() const;
    bool anyRuns() const;

    const Suite& m_suite;
    TestFolder m_folder;
    std::vector<std::string> m_programs;
    std::size_t m_taken = 0;
};
