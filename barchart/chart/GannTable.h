#pragma once
// The prices at which a chart's scale is labelled. All charts of a program share one table.

#include <string>
#include <vector>

namespace barchart {

class GannTable
{
public:
    explicit GannTable(std::string path) : m_path(std::move(path)) {}

    /// About `steps` prices of the table, evenly spread from `low` on; the last one is `high` itself where the table
    /// reaches it. Without a table that can be read there is only `high`.
    std::vector<double> GannLevels(double low, double high, int steps = 20);

private:
    bool load();

    std::string m_path;
    std::vector<double> m_prices; // ascending
};

}
