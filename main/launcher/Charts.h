#pragma once
// Opens something of one stock in another program. The data files are saved first, so that it shows the figures of the
// market watch. An empty name starts nothing, and a missing program is told.

#include <string>

#include "platform/events/Task.h"

class Program;

/// `interval` is 2, 5, 15, interval::daily or interval::weekly; Calls::webChart opens the chart in the browser.
Task<void> LaunchBarChart(Program& program, std::string name, int interval);
/// A chart table. Calls::movingAverages opens the tracker.
Task<void> LaunchExcelChart(Program& program, std::string name, int interval, std::string section = "Settings");
Task<void> LaunchDMATracker(Program& program, std::string name);
Task<void> LaunchTechnicalChart(Program& program, std::string name);
Task<void> OpenSticky(Program& program, std::string name);

// These show all stocks.

Task<void> LaunchPreOpen(Program& program);
/// The extension program's tables of so many past days. Saves nothing.
Task<void> LaunchHistory(Program& program, int days, std::string source = "WEB");

/// Gives the actions on a stock the main program's ways, and serves OPENOXA and OPENWENDLE.
void plugInCharts(Program& program);
