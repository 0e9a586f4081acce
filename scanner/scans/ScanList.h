#pragma once
// fire/Scripts2.txt: the stocks that the next scan is for, as the main program or a result window left them.

#include <functional>
#include <string>
#include <vector>

class Configuration;
class Script;

namespace scanner {

using StockTest = std::function<bool(const Script&)>;

/// Without the file, every stock is listed.
StockTest readScanList(const Configuration& config);
void SaveScanList(const Configuration& config, const std::vector<std::string>& names);

}
