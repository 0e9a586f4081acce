#include "shared/settings/Passwords.h"

#include "platform/desktop/Dialogs.h"
#include "shared/settings/Suite.h"

Task<bool> askPassword(const Suite& suite, desktop::Window* owner, std::string prompt, Setting password)
{
    desktop::InputQuestion question(std::move(prompt), "Brackmoor");
    question.masked = true;
    const std::optional<std::string> answer = co_await desktop::inputBox(owner, std::move(question));
    co_return answer && !answer->empty() && *answer == suite.config.setting(password);
}
