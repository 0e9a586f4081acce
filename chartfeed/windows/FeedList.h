#pragma once
// The snapshot window's stocks, as the feed list file keeps them between runs: "~ACC~SBIN~".

#include <string>
#include <string_view>
#include <vector>

class Configuration;

namespace chartfeed {

class FeedList
{
public:
    /// A missing file is an empty list. One that can't be read is an error, and so is never written over.
    void read(const Configuration& config);
    void SaveFeedList(const Configuration& config, const std::vector<std::string>& names);
    bool contains(std::string_view name) const;

private:
    std::string FeedListText;
};

}
