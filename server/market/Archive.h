#pragma once
// A market with the files that were made from it. Making them takes a moment, so each is made once, when it is first
// asked for, and all servers of a process that work with the same market share them.

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>

#include "server/market/DataFiles.h"

namespace server {

class Archive
{
public:
    /// The archive for a market's first day and number of stocks.
    static std::shared_ptr<Archive> of(std::int64_t firstDay, int stocks);

    Archive(std::int64_t firstDay, int stocks) : market(firstDay, stocks) {}
    Archive(const Archive&) = delete;

    const Market market;

    std::string daily(std::int64_t day, Edition edition);
    std::string weekly(std::int64_t day, Edition edition);
    std::string contracts(std::int64_t day);

private:
    std::string kept(const std::string& name, const std::function<std::string()>& make);

    std::mutex m_mutex;
    std::map<std::string, std::string> m_files;
};

}
