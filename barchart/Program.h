#pragma once
// What the windows of the bar-chart program share, and its one command: "BAR|ACC|5".

#include <memory>
#include <string>

#include "barchart/chart/GannTable.h"
#include "platform/desktop/Window.h"
#include "shared/windows/start/Sibling.h"

namespace barchart {

class Chart;
class frmStockList;

extern const start::Program wendle;

struct Program {
    explicit Program(start::Sibling& program);

    std::shared_ptr<Chart> newChart(std::string name, int interval); // not yet opened

    start::Sibling& sibling;
    Suite& suite;
    Scripts& scripts;
    GannTable gann;
    desktop::WindowRef<frmStockList> stockList; // while it is open, all stocks are loaded
};

/// Shows a new window with that chart, or tells the user why there is none.
Task<void> OpenChartWindow(Program& program, std::string name, int interval);

}
