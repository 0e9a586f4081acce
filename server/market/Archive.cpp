#include "server/market/Archive.h"

#include <utility>

#include "platform/text/Numbers.h"

namespace server {

std::shared_ptr<Archive> Archive::of(std::int64_t firstDay, int stocks)
{
    static std::mutex mutex;
    static std::map<std::pair<std::int64_t, int>, std::shared_ptr<Archive>> all;
    const std::lock_guard lock(mutex);
    std::shared_ptr<Archive>& archive = all[{firstDay, stocks}];
    if (!archive)
        archive = std::make_shared<Archive>(firstDay, stocks);
    return archive;
}

std::string Archive::daily(std::int64_t day, Edition edition)
{
    const char* name = edition == Edition::morning ? "daily morning " : "daily evening ";
    return kept(name + text::fromNumber(day), [=, this] { return dailyFile(market, day, edition); });
}

std::string Archive::weekly(std::int64_t day, Edition edition)
{
    const char* name = edition == Edition::morning ? "weekly morning " : "weekly evening ";
    return kept(name + text::fromNumber(day), [=, this] { return weeklyFile(market, day, edition); });
}

std::string Archive::contracts(std::int64_t day)
{
    return kept("contracts " + text::fromNumber(day), [=, this] { return contractsFile(market, day); });
}

std::string Archive::kept(const std::string& name, const std::function<std::string()>& make)
{
    const std::lock_guard lock(m_mutex);
    const auto place = m_files.find(name);
    return place != m_files.end() ? place->second : m_files[name] = make();
}

}
