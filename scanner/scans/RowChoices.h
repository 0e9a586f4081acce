#pragma once
// The newest rows of a chart table by number and date, for choosing the range of a scan: "01. June 11". The index
// stands for all stocks.

#include <string>
#include <vector>

class Suite;
class dfile;

namespace scanner {

/// The first is row 1. None without the price file.
std::vector<std::string> rowChoices(const Suite& suite, const dfile& index, int minutes);

}
