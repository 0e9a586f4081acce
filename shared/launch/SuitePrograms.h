#pragma once
// The programs of an installation, the suite's own and the outside ones, and what ends each of them.

#include <string>
#include <vector>

namespace EndedBy {
enum What {
    closing = 1,    // the main window, and "Update Files"
    upgrade = 2,    // a new version of the main program alone
    setup = 4,      // one of the whole suite
    chartTable = 8, // its "Close All External App"
};
}

std::vector<std::string> programsEndedBy(EndedBy::What what);
