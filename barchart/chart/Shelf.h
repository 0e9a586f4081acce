#pragma once
// The charts of a stock list. Each is opened once and kept; the chosen one and its neighbours, which are opened ahead,
// are the only ones that ask for prices.

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "platform/events/Task.h"

namespace barchart {

class Chart;

class Shelf
{
public:
    struct Key {
        std::string name;
        int interval;
        auto operator<=>(const Key&) const = default;
    };
    using NewChart = std::function<std::shared_ptr<Chart>(const Key& key)>;
    explicit Shelf(NewChart newChart) : m_newChart(std::move(newChart)) {}

    /// Takes in a chart that is open already. It is the chosen one until another is chosen.
    void adopt(std::shared_ptr<Chart> chart);

    /// The first key is the chosen chart, the others are its neighbours. One of the two events follows, at once if the
    /// chart is there, unless another is chosen first.
    void choose(std::vector<Key> keys);
    std::function<void(std::shared_ptr<Chart> chart)> onChosen;
    std::function<void(const Key& key, const std::string& description)> onFailure;
    bool isWaiting() const { return m_waiting; }
    Task<void> settled(); // until that event

    /// The chosen chart; none while it is being opened, or when it can't be.
    std::shared_ptr<Chart> chosen() const;
    std::size_t size() const { return m_charts.size(); }

private:
    void pursue();
    void setLive(bool live);
    Task<void> open(Key key);

    NewChart m_newChart;
    std::map<Key, std::shared_ptr<Chart>> m_charts;
    std::vector<Key> m_wanted;
    std::set<Key> m_opening;
    std::map<Key, std::string> m_failed; // since the last choice
    bool m_waiting = false;
    events::Signal m_settled;
    events::Tasks m_tasks;
};

}
