#pragma once
// The world's indices: the server's list of them, and their quotes. One that is among our own stocks has the figures of
// the market watch; each of the others is asked of the finance service.

#include <optional>
#include <string>
#include <vector>

#include "platform/events/Task.h"

class Scripts;
class Suite;

class WorldList
{
public:
    struct Quote {
        double price, change, changePerc, open, high, low, close;
    };
    /// Without a symbol it is an empty row between two groups.
    struct Row {
        std::string symbol;
        std::vector<std::string> cells; // from the file: its name, and what stands in the others until a quote comes
        std::optional<Quote> quote;     // the last one
    };

    WorldList(Suite& suite, const Scripts& scripts) : m_suite(suite), m_scripts(scripts) {}

    bool hasFile() const;
    /// Fetches the server's list. A reply that is no such list isn't kept. An error when the server doesn't answer.
    Task<void> download();
    void read();

    const std::vector<Row>& rows() const { return m_rows; }

    struct Outcome {
        int quoted = 0;
        int failed = 0; // keep their last quote
    };
    /// Takes the figures of the market watch, and asks for the quotes of all other indices at once.
    Task<Outcome> refresh();

private:
    struct Round;
    Task<void> ask(Row& row, Round& round);

    Suite& m_suite;
    const Scripts& m_scripts;
    std::vector<Row> m_rows;
};
