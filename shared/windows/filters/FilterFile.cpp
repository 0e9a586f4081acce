#include "shared/windows/filters/FilterFile.h"

#include <algorithm>

#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

namespace {

/// The text in a form that reads back as one field, also with the separator right behind it.
std::string asField(const std::string& text)
{
    std::string field = text::onOneLine(text);
    while (text::contains(field, filterSeparator))
        field = text::replace(field, filterSeparator, "~~");
    return field.ends_with('~') ? field + " " : field;
}

std::string recentKey(std::size_t number)
{
    return "SQLFile" + std::to_string(number);
}

struct OldFile {
    const char* name;
    bool encoded; // then a line is "name|code", else a code alone
};
constexpr OldFile oldFiles[] = {{"JexScripts2.txt", true}, {"FreeScripts.txt", false}, {"FreeScripts", false}};

CodeFilters readOldFile(const Suite& suite, const std::string& path, bool encoded)
{
    CodeFilters filters;
    for (const std::string& line : files::lines(path, files::EmptyLines::skip)) {
        if (text::trim(line).empty())
            continue;
        if (!encoded) {
            filters.push_back({"", line});
            continue;
        }
        const std::string plain = suite.common.DecodeText(line);
        const std::vector<std::string_view> fields = text::split(plain, "|");
        if (fields.size() < 2)
            throw Error(errors::outOfRange, "A filter without its code");
        filters.push_back({std::string(fields[0]), std::string(fields[1])});
    }
    return filters;
}

/// Adds the filters to a file. What that holds already stays as it is, readable or not.
void appendFilters(const std::string& path, const CodeFilters& filters)
{
    std::string content = files::exists(path) ? files::read(path) : std::string();
    if (!content.empty() && !content.ends_with('\n'))
        content += "\r\n";
    files::save(path, content + filterText(filters));
}

void backUp(const std::string& path)
{
    std::string backup = path + ".backup";
    for (int number = 2; files::exists(backup); ++number)
        backup = path + ".backup" + std::to_string(number);
    files::move(path, backup);
}

}

CodeFilters filtersIn(std::string_view content)
{
    CodeFilters filters;
    int number = 0;
    for (std::string_view line : files::linesIn(content, files::EmptyLines::keep)) {
        ++number;
        if (text::trim(line).empty())
            continue;
        const std::vector<std::string_view> fields = text::split(line, filterSeparator);
        if (fields.size() < 2)
            throw Error(errors::outOfRange,
                        "Line " + std::to_string(number) + " is no code filter: it has no \"~~~\".");
        filters.push_back({std::string(fields[0]), std::string(fields[1])});
    }
    return filters;
}

std::string filterText(const CodeFilters& filters)
{
    std::string content;
    for (const CodeFilter& filter : filters)
        content.append(asField(filter.name)).append(filterSeparator).append(asField(filter.code)).append("\r\n");
    return content;
}

std::string FormatThisScript(std::string_view formula)
{
    std::vector<std::string> lines;
    for (std::string_view line : text::split(formula, "\r\n")) {
        if (!text::trim(line).empty())
            lines.emplace_back(line);
    }
    return text::join(lines, " && ");
}

bool RestoreOldVersion(const Suite& suite)
{
    const std::string folder = suite.config.foxDir();
    const std::string target = suite.config.SQLFile();
    bool imported = false;
    try {
        if (const std::string lastVersion = folder + "JexScripts.jexscr"; files::exists(lastVersion)) {
            if (files::exists(target))
                backUp(target);
            files::move(lastVersion, target);
        }
        for (const OldFile& old : oldFiles) {
            const std::string path = folder + old.name;
            if (!files::exists(path))
                continue;
            if (const CodeFilters filters = readOldFile(suite, path, old.encoded); !filters.empty()) {
                appendFilters(target, filters);
                imported = true;
            }
            files::remove(path);
        }
    } catch (const Error&) {
        // The next opening tries again.
    }
    return imported;
}

void RecentFilterFiles::load()
{
    m_paths.clear();
    for (std::size_t number = 1; number <= most; ++number)
        AddFile(m_suite.common.ReadIniValue(recentKey(number), "Settings"));
}

void RecentFilterFiles::AddFile(const std::string& path)
{
    auto isIt = [&](const std::string& other) { return text::equalNoCase(other, path); };
    if (path.empty() || isIt(m_suite.config.SQLFile()) || std::ranges::any_of(m_paths, isIt))
        return;
    m_paths.push_back(path);
    if (m_paths.size() > most)
        m_paths.erase(m_paths.begin());
}

void RecentFilterFiles::save() const
{
    files::IniEntries entries;
    for (const std::string& path : m_paths)
        entries.emplace_back(recentKey(entries.size() + 1), path);
    m_suite.common.WriteIniValues(entries, "Settings");
}
