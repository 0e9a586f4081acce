#pragma once
// What a chart table's commands make of its lines and its price file. Figures are those that the list shows.

#include <string>

#include "charttable/table/ChartTable.h"

namespace charttable {

/// Time, prices and volume of every line, between tabs.
std::string clipboardText(const ChartTable& table);

/// The newest `days` lines, the oldest first, as the import of an index's end-of-day rows reads them. More than there
/// are is an error.
std::string importText(const ChartTable& table, int days);

/// A price file after a split of `from` shares to `to`: the bar of minute `cut` and the older ones are adjusted.
std::string splitText(const std::string& priceFile, std::int64_t cut, double from, double to);

/// How a week stands to its average and its call; empty in other tables.
std::string tradeNote(const ChartTable& table, int line);

struct AlertProposal {
    double price;
    std::string message;
};
/// An administrator's weekly alerts name the week's turns in place of its notifications.
AlertProposal proposeAlert(const ChartTable& table, int line, bool administrator);

}
