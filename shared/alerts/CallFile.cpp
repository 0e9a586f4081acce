#include "shared/alerts/CallFile.h"

#include "platform/files/Files.h"
#include "platform/files/Replacement.h"
#include "platform/text/Text.h"
#include "shared/settings/Common.h"

void AppendCall(const std::string& path, const std::vector<std::string_view>& fields)
{
    const std::string line = text::onOneLine(text::replace(Common::command(fields), "\r\n", " "));
    const files::Replacement lock(path); // only for its lock; nothing is committed
    files::append(path, line + "\r\n");
}

std::vector<std::string> TakeCalls(const std::string& path)
{
    if (!files::exists(path))
        return {};
    const files::Replacement lock(path);
    const std::string bytes = files::readBytes(path);
    files::remove(path);

    std::vector<std::string> lines;
    for (std::string_view line : files::linesIn(bytes, files::EmptyLines::skip))
        lines.push_back(text::decode(line));
    return lines;
}
