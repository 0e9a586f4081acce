#include "shared/settings/Passwords.h"

#include "platform/desktop/Dialogs.h"
#include "shared/settings/Suite.h"

Task<bool> askPassword(const Suite& suite, desktop::Window* owner, std::string prompt, Setting password)
{
    const std::optional<std::string> answer =
        co_await desktop::inputBox(owner, {.prompt = std::move(prompt), .title = "Brackmoor", .masked = true});
    co_return answer && !answer->empty() && *answer == suite.config.setting(password);
}
