#pragma once
// One of the two files of trades, a scrambled line each. Every write reads the file as it is then and replaces it in
// one step, and takes nothing out of it but lines that this object has handed out as trades. So a line that can't be
// read, one that came later, and the whole of a file that was never read all survive a save.

#include <string>
#include <vector>

#include "main/tradebook/TradeBookLine.h"

class Configuration;

enum class Trades { open, closed };

class TradeFile
{
public:
    TradeFile(const Configuration& config, Trades which);

    /// A missing file has none; one that can't be read is an error.
    std::vector<TradeBookLine> load();
    /// How many lines the last `load` left out.
    int unreadable() const { return m_unreadable; }

    /// Writes the trades in place of those that were loaded or saved last. After an error the file is as it was.
    void save(const std::vector<TradeBookLine>& trades);
    void append(const TradeBookLine& trade) const;

private:
    std::vector<std::string> storedLines() const;

    std::string m_path;
    std::string m_key;
    std::vector<std::string> m_handedOut; // as they stand in the file
    int m_unreadable = 0;
};
