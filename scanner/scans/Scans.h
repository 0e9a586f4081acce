#pragma once
// The ways into the scans: for a command, and for a result window that narrows its own stocks down.

#include <optional>

#include "scanner/scans/AutoScan.h"
#include "scanner/scans/IndicatorScan.h"
#include "shared/windows/start/Sibling.h"

namespace scanner {

/// All scan windows of a process share one, which outlives them.
class Scans
{
public:
    explicit Scans(start::Sibling& program) : sibling(program), suite(program.suite) {}

    /// Opens a new dialog for an indicator scan.
    Task<void> ScanOxa();
    /// Runs what such a dialog asks for on the stocks of the scan list, and shows the hits. False after an error, or
    /// without any bar to scan, which the user has been told.
    Task<bool> ScanOxa2(ScanQuestion question, IndicatorScan::MinuteFiles minuteFiles);
    /// Tells the user of an error that ended an indicator scan.
    Task<void> tellError(std::string description, int step);

    /// Asks, and shows the stocks of the scan list that have a trend today.
    Task<void> ScanWendle();

    start::Sibling& sibling;
    Suite& suite;
    std::optional<AutoScanChoice> lastAutoScanChoice;

private:
    /// True when the windows were left open over night. Then there is nothing to scan, which the user is told.
    Task<bool> tellPastDay();
};

/// For the user, when some stocks could not be scanned.
std::string failureNotice(const Failures& failures);

}
