#include "barchart/chart/GannTable.h"

#include <algorithm>

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"

namespace barchart {

bool GannTable::load()
{
    const std::string content = files::readOrEmpty(m_path);
    std::vector<double> prices;
    for (std::string_view line : files::linesIn(content, files::EmptyLines::stop)) {
        const std::optional<double> price = text::number(line);
        if (!price)
            return false;
        prices.push_back(*price);
    }
    std::ranges::sort(prices);
    m_prices = std::move(prices);
    return !m_prices.empty();
}

std::vector<double> GannTable::GannLevels(double low, double high, int steps)
{
    if (m_prices.empty() && !load())
        return {high};
    std::vector<double> levels;
    const double step = (high - low) / steps;
    double mark = low;
    for (auto price = m_prices.begin(); levels.empty() || levels.back() < high; ++price, mark += step) {
        price = std::lower_bound(price, m_prices.end(), mark);
        if (price == m_prices.end())
            break;
        levels.push_back(std::min(*price, high));
    }
    return levels;
}

}
