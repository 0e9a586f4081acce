#pragma once
// The programs of an installation, the suite's own and the outside ones, and what ends each of them.

#include <string>
#include <vector>

namespace EndedBy {
enum What {
    closing = 1,    // the main window, and "Update Files"
    upgrade = 2,    // an upgrade that the main program makes
    setup = 4,      // one that the extension makes, by the suite's setup
    chartTable = 8, // the chart table's "Close All External App"
};
}

std::vector<std::string> programsEndedBy(EndedBy::What what);
