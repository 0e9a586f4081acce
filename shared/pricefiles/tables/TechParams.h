#pragma once
// The technical parameters that a chart table is computed with.

#include <string>
#include <string_view>

#include "platform/files/IniFile.h"

class Suite;

class TechParams
{
public:
    explicit TechParams(Suite& suite) : m_suite(&suite) {}

    int iMinutes = 0; // of the table's bars, or interval::daily, interval::weekly

    // The rows that an indicator scan looks at, from the newest on.
    double iFrom = 0;
    double iTo = 0;

    // Periods, in rows. One that comes to less than 1, as in a new object, stands for its default.
    double i12EMA = 0; // the MACD's fast and slow average
    double i26EMA = 0;
    double i9EMA = 0; // the signal's
    double i5EMA = 0; // the two EMAs of the close
    double i20EMA = 0;
    double iRSI = 0; // the money-flow index's too
    double iK = 0;   // stochastics: fast %K, and the means of it
    double iD = 0;

    // What the notifications watch: the lower and upper bounds, and the numbers of the chosen codes as "|1|2|".
    double txtRSI1 = 0;
    double txtRSI2 = 0;
    double txtSK1 = 0;
    double txtSK2 = 0;
    std::string Notifications;

    /// A period as the tables count it: `period(&TechParams::iK)`.
    int period(double TechParams::*field) const;

    /// Reads a section of a settings file; what is missing or makes no sense becomes the default.
    void LoadParameters(const std::string& iniFile, std::string_view section);
    /// One period or bound by its key, under the same rules. A number too large for one is an error.
    void set(std::string_view key, std::string_view value);
    double value(std::string_view key) const;
    /// All periods and bounds under their keys.
    files::IniEntries entries() const;

    // --- The price database notes in its ini file with which periods the caches of the chart tables were built.

    void SetBuildParameters(); // takes those periods
    /// Whether the caches fit. Ask once for a loop over all stocks.
    bool AreBuildParams() const;
    /// Section "Standard" holds the caches' periods, "Scanned" those of the last scan.
    void UpdateDBIni(std::string_view section) const;

private:
    Suite* m_suite;
};
