#pragma once
// Finds the stocks whose chart table has one of the chosen crossing codes in a range of its newest rows, and for which
// the user's expression holds.

#include <optional>

#include "scanner/loop/StockLoop.h"
#include "scanner/scans/ScanList.h"
#include "shared/pricefiles/tables/CRows.h"

namespace scanner {

/// What the user looks for.
struct ScanQuestion {
    TechParams tp;          // with the interval, the range of rows and the codes
    std::string ScanScript; // rewritten; empty for none
    std::string ScannerKey; // the section of the chart tables' settings that holds all this

    std::string frame() const; // "DAILY", "15 MIN"
};

/// An expression as it was typed, with the two EMAs named by their periods: "1.5EMA > 1.20EMA". Empty for a blank one.
std::string rewriteScan(std::string_view typed, const TechParams& tp);

/// A notice for the user when trading has begun, but there can be no bar of that length yet; else empty.
std::string noBarsYet(const Suite& suite, int minutes);

/// False too where the table is too short for what the expression names.
bool holdsFor(const ScanScript& script, const CRows& table);

struct Hit {
    struct Row {
        std::int64_t date;
        double close;
        std::string codes;
    };
    const Script* stock;
    std::vector<Row> rows; // the newest of its table, at most ten
};

class IndicatorScan
{
public:
    /// Daily and weekly files are always brought up to date.
    enum class MinuteFiles { update, asTheyAre };

    IndicatorScan(Scripts& scripts, ScanQuestion question, MinuteFiles minuteFiles);

    /// A mistake in the expression, a dead network or only old prices are an error; a stock that fails is no hit.
    Task<void> run(StockTest wanted, Show show);

    /// False when the stock records are of an earlier day, whose prices must not pass for today's.
    bool addsLivePrices = true;

    const std::vector<Hit>& hits() const { return m_hits; }
    /// For the user, when there was no bar to scan. Else empty.
    const std::string& notice() const { return m_notice; }
    const Failures& failures() const { return m_failures; }
    bool allFailed() const { return m_taken > 0 && m_failures.count() == m_taken; }
    int step() const { return int(m_step); } // for the error box

private:
    enum class Step { expression = 1, stocks };

    Task<void> scan(const Script& stock, dfile& file);
    bool isOfDay(const CRows& table);
    Task<std::string> whyNoBars() const;
    void addLivePrice(CRows& table, const Script& stock) const;
    bool hasChosenCode(const CRows& table) const;

    Suite& m_suite;
    Scripts& m_scripts;
    ScanQuestion m_question;
    MinuteFiles m_minuteFiles;
    std::optional<ScanScript> m_script;
    std::vector<Hit> m_hits;
    std::string m_notice;
    Failures m_failures;
    int m_taken = 0;
    bool m_hasDay = false; // some stock has minutes of the day
    Step m_step = Step::expression;
};

}
