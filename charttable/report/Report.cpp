#include "charttable/report/Report.h"

#include <algorithm>

#include "charttable/table/ChartTable.h"
#include "platform/text/Numbers.h"

using text::round2;

namespace charttable {

std::vector<ReportLine> buildReport(const ChartTable& table)
{
    const std::deque<Line>& lines = table.lines();
    if (lines.empty())
        return {};

    std::vector<ReportLine> report(1);
    bool hasRange = false;
    const auto widen = [&](const CRow& row) {
        ReportLine& last = report.back();
        last.high = hasRange ? std::max(last.high, round2(row.ihigh)) : round2(row.ihigh);
        last.low = hasRange ? std::min(last.low, round2(row.ilow)) : round2(row.ilow);
        hasRange = true;
    };
    for (auto line = lines.rbegin(); line != lines.rend(); ++line) {
        const CRow& row = *line->row;
        if (line->notifications().empty()) {
            if (report.back().time.empty())
                report.back() = {table.timeOf(row), "", round2(row.iclose)};
            widen(row);
            continue;
        }
        if (!hasRange)
            widen(row);
        report.push_back({table.timeOf(row), std::string(line->notifications()), round2(row.iclose)});
        hasRange = false;
    }
    if (!hasRange)
        widen(*lines.front().row);
    return report;
}

}
