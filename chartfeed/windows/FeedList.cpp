#include "chartfeed/windows/FeedList.h"

#include "platform/files/Files.h"
#include "platform/text/Text.h"
#include "shared/settings/Configuration.h"

namespace chartfeed {

void FeedList::read(const Configuration& config)
{
    const std::string path = config.fennickListFile();
    FeedListText = files::exists(path) ? files::read(path) : "";
}

void FeedList::SaveFeedList(const Configuration& config, const std::vector<std::string>& names)
{
    FeedListText = "~";
    for (const std::string& name : names)
        FeedListText += name + "~";
    files::saveLines(config.fennickListFile(), {FeedListText});
}

bool FeedList::contains(std::string_view name) const
{
    return text::contains(FeedListText, "~" + std::string(name) + "~");
}

}
