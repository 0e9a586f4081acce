#include "shared/settings/Suite.h"

namespace {

std::string withSlash(std::string folder)
{
    if (!folder.ends_with('/'))
        folder += '/';
    return folder;
}

}

Suite::Suite(std::string rootFolder, events::Clock& suiteClock, std::string command)
    : clock(suiteClock), root(withSlash(std::move(rootFolder))), commandLine(std::move(command)),
      screen(std::make_unique<QuietScreen>()), common(*this), config(*this), request(*this)
{
}
