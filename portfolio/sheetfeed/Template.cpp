#include "portfolio/sheetfeed/Template.h"

#include "platform/files/Files.h"
#include "platform/files/Zip.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

namespace portfolio {

namespace {

/// Empty when the archive is damaged, or has no such file.
std::string entryOf(std::string_view archive, std::string_view name)
{
    try {
        for (files::ZipEntry& entry : files::readZip(archive))
            if (text::equalNoCase(entry.name, name))
                return std::move(entry.bytes);
    } catch (const Error&) {
    }
    return {};
}

/// Whether these are the bytes of a workbook, of the old binary kind or the zipped one.
bool isWorkbook(std::string_view bytes)
{
    return bytes.starts_with("\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1") || !entryOf(bytes, "[Content_Types].xml").empty();
}

}

Task<bool> downloadTemplate(Suite& suite, Template which, std::string path)
{
    suite.common.PostServerLog(which.logLine, 2);
    const std::string name = which.name;
    const std::string served = name + (which.zipped ? ".zip" : ".xls");
    std::string bytes = co_await suite.request.GetFile(suite.config.WebUrl() + "in99/" + served, "");
    if (which.zipped)
        bytes = entryOf(bytes, name + ".xls");
    if (!isWorkbook(bytes))
        co_return false;
    files::save(path, bytes);
    co_return true;
}

}
