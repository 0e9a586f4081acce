#include "main/views/ViewFile.h"

#include <algorithm>
#include <map>

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"
#include "shared/windows/filters/ServerCopy.h"

namespace {

constexpr std::string_view section = "Settings";

/// The server keeps a view in one line, with this in place of each line's end.
constexpr std::string_view lineEnd = "$$$$$";

std::string serverCopy(std::string_view content)
{
    std::string copy;
    for (std::string_view line : files::linesIn(content, files::EmptyLines::keep))
        copy.append(text::replace(line, lineEnd, "")).append(lineEnd);
    return copy;
}

/// No line begins with "$": signs beyond those of `lineEnd` belong to the end of the line before, as in the comment
/// "Price in $".
std::string fromServerCopy(std::string_view copy)
{
    std::string content;
    for (std::size_t begin = copy.find(lineEnd); begin != copy.npos; begin = copy.find(lineEnd)) {
        const std::size_t end = std::min(copy.find_first_not_of('$', begin), copy.size());
        content.append(copy.substr(0, begin + (end - begin) % lineEnd.size()));
        for (std::size_t line = 0; line < (end - begin) / lineEnd.size(); ++line)
            content += "\r\n";
        copy.remove_prefix(end);
    }
    return content.append(copy);
}

/// No error page and no list of filters has these two lines.
bool isView(std::string_view content)
{
    const std::vector<std::string_view> lines = files::linesIn(content, files::EmptyLines::skip);
    auto has = [&](std::string_view key) {
        return std::ranges::any_of(lines, [&](std::string_view line) {
            return text::equalNoCase(text::trim(text::piece(line, '=', 0)), key);
        });
    };
    return has("[Settings]") && has("Columns");
}

}

ColumnRow ColumnRow::read(std::string_view line)
{
    ColumnRow row;
    for (int field = label; field < comment; ++field) {
        row.fields[field] = text::piece(line, '~', 0);
        line.remove_prefix(std::min(row.fields[field].size() + 1, line.size()));
    }
    row.fields[comment] = line;
    return row;
}

std::string ColumnRow::line() const
{
    return text::join({fields.begin(), fields.end()}, "~");
}

std::string ViewFile::title(int view)
{
    return "View" + std::to_string(view);
}

std::string ViewFile::path(const Suite& suite, int view)
{
    return suite.config.foxDir() + title(view) + ".ini";
}

std::string ViewFile::menuText(const Suite& suite, int view)
{
    const std::string name = suite.common.ReadIniValue("Name", section, path(suite, view));
    return title(view) + (name.empty() ? "" : " - " + name);
}

ViewFile ViewFile::read(const Suite& suite, int view)
{
    const std::string file = path(suite, view);
    const double count = text::leadingNumber(files::readIni(file, section, "Columns", ""));

    // The columns are read by the keys that are there, since the count may be anything. Keys beyond it are left from a
    // longer view.
    std::map<int, std::string> lines;
    for (const auto& [key, value] : files::iniSection(file, section)) {
        const double number = text::upper(key).starts_with('C') ? text::number(key.substr(1)).value_or(0) : 0;
        if (number >= 1 && number <= std::min(count, 32767.0))
            lines.emplace(int(number), value);
    }
    ViewFile result{.name = files::readIni(file, section, "Name", "")};
    for (const auto& [number, line] : lines) {
        if (!line.empty())
            result.rows.emplace_back(ColumnRow::read(line)).number = number;
    }
    return result;
}

void ViewFile::write(const Suite& suite, int view) const
{
    files::IniEntries entries{{"Columns", std::to_string(rows.size())}, {"Name", name}};
    for (int number = 0; const ColumnRow& row : rows)
        entries.emplace_back("C" + std::to_string(++number), row.line());
    files::writeIni(path(suite, view), section, entries);
}

Task<void> ViewFile::download(Suite& suite, std::string id, int view)
{
    const std::string content = fromServerCopy(co_await fetchFromServer(suite, text::lower(id) + ".txt"));
    if (!isView(content))
        throw Error(errors::server, "The server has no View with the ID \"" + id + "\".");
    files::save(path(suite, view), content);
}

Task<void> ViewFile::upload(Suite& suite, std::string id, int view)
{
    co_await storeOnServer(suite, text::lower(id) + ".txt", serverCopy(files::read(path(suite, view))));
}
