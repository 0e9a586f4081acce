#pragma once
// The charting program's database: tickers, and of each one quotation for a date and time. Tickers ignore case.

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/database/Database.h"

namespace charting {

struct Quotation {
    std::int64_t minute = 0; // since 1970; that of a day's candle is midnight
    double open = 0;
    double high = 0;
    double low = 0;
    double close = 0;
    double volume = 0;
};

class Quotations
{
public:
    explicit Quotations(const std::string& path);

    /// Reads a text file under the rules of a format file. A row that can't be read is an error, and then nothing has
    /// changed.
    void import(const std::string& file, const std::string& formatFile);

    std::vector<std::string> tickers();
    /// The newest `count` from that minute on, oldest first.
    std::vector<Quotation> newest(std::string_view ticker, int count, std::int64_t from = 0);

    // False when there is no such thing.
    bool change(std::string_view ticker, const Quotation& quotation);
    bool remove(std::string_view ticker, std::int64_t minute);
    bool remove(std::string_view ticker);

private:
    std::int64_t idOf(std::string_view ticker); // 0: unknown

    database::Connection m_db;
    database::Statement m_findTicker;
};

}
