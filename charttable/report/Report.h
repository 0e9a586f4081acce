#pragma once
// How far the price went after each notification of a chart table.

#include <string>
#include <vector>

namespace charttable {

class ChartTable;

struct ReportLine {
    std::string time;
    std::string notifications;
    double close = 0;
    // The range of the rows between this notification and the next; if there are none, of the next one's own row.
    double high = 0;
    double low = 0;
};

/// The oldest first. The first line has no notification: it stands for the listed rows before the first one.
std::vector<ReportLine> buildReport(const ChartTable& table);

}
