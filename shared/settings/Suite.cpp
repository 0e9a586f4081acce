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
      screen(std::make_unique<QuietScreen>()), common(*this), config(*this), marketTime(*this), request(*this)
{
}

Task<void> Suite::tell(std::string text, int seconds)
{
    co_await screen->ask({.text = std::move(text), .firstButton = "&OK", .title = messageTitle, .seconds = seconds});
}

Task<bool> Suite::confirm(std::string text, Enter enter)
{
    return screen->ask({.text = std::move(text),
                        .firstButton = "&Yes",
                        .secondButton = "&No",
                        .title = messageTitle,
                        .secondIsDefault = enter == Enter::no});
}
