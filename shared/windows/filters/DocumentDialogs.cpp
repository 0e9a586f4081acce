#include "shared/windows/filters/DocumentDialogs.h"

#include "platform/files/Files.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

Task<std::string> askWhereToSave(Suite& suite, desktop::Window* owner, desktop::FileQuestion question,
                                 std::string ending)
{
    question.kind = desktop::FileDialog::save;
    std::string path = co_await desktop::ShowFileDialog(owner, std::move(question));
    if (path.empty())
        co_return path;
    if (!text::lower(path).ends_with(text::lower(ending)))
        path += ending;
    if (!files::exists(path))
        co_return path;
    const bool replace =
        co_await suite.common.ShowMsgBox("File already exists\r\n\r\n" + path, Common::twoButtons, "Overwrite");
    co_return replace ? path : std::string();
}
