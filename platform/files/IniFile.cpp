#include "platform/files/IniFile.h"

#include <algorithm>
#include <ctime>
#include <deque>
#include <memory>
#include <mutex>
#include <unordered_map>
#include <unordered_set>

#include <sys/stat.h>

#include "platform/files/Files.h"
#include "platform/files/Replacement.h"
#include "platform/text/Error.h"
#include "platform/text/Text.h"

namespace files {

namespace {

std::string_view trim(std::string_view text)
{
    const std::size_t begin = std::min(text.find_first_not_of(" \t"), text.size());
    return text.substr(begin, text.find_last_not_of(" \t") + 1 - begin);
}

struct Line {
    std::string_view text; // as it stands in the file
    std::string_view key;  // empty for comments and whatever else isn't ours
    std::string_view value;
};

struct Section {
    std::string_view name;
    std::vector<Line> lines; // the first one is its "[name]"
};

/// An ini file's lines. Everything that isn't changed goes back as it came.
class Document
{
public:
    explicit Document(std::string text) : m_text(std::move(text))
    {
        for (const std::string_view line : linesIn(std::string_view(m_text), EmptyLines::keep))
            read(line);
    }
    Document(const Document&) = delete;

    const std::vector<Section>& sections() const { return m_sections; }

    /// Nothing when there is no such key. In files changed by hand, the first of several counts.
    std::optional<std::string_view> value(std::string_view section, std::string_view key) const
    {
        section = trim(section);
        key = trim(key);
        for (const Section& s : m_sections) {
            if (!isNamed(s, section))
                continue;
            for (const Line& line : s.lines) {
                if (isEntry(line, key))
                    return line.value;
            }
        }
        return std::nullopt;
    }

    void set(std::string_view section, std::string_view key, std::string_view value)
    {
        section = trim(section);
        key = trim(key);
        Section* last = nullptr;
        for (Section& s : m_sections) {
            if (!isNamed(s, section))
                continue;
            last = &s;
            for (Line& line : s.lines) {
                if (isEntry(line, key)) {
                    line = entry(keep(std::string(line.key) + "=" + quote(value)));
                    return;
                }
            }
        }
        if (!last) {
            read(keep("[" + std::string(section) + "]"));
            last = &m_sections.back();
        }
        // The new key goes before the empty lines at the section's end.
        auto at = last->lines.end();
        while (trim((at - 1)->text).empty())
            --at;
        last->lines.insert(at, entry(keep(std::string(key) + "=" + quote(value))));
    }

    void remove(std::string_view section, std::string_view key)
    {
        section = trim(section);
        key = trim(key);
        for (Section& s : m_sections) {
            if (isNamed(s, section))
                std::erase_if(s.lines, [&](const Line& line) { return isEntry(line, key); });
        }
    }

    void remove(std::string_view section)
    {
        std::erase_if(m_sections, [name = trim(section)](const Section& s) { return isNamed(s, name); });
    }

    std::string text() const
    {
        std::string result;
        result.reserve(m_text.size() + 1000);
        const auto add = [&](const std::vector<Line>& lines) {
            for (const Line& line : lines)
                result.append(line.text).append("\r\n");
        };
        add(m_before);
        for (const Section& section : m_sections)
            add(section.lines);
        return result;
    }

private:
    static bool isNamed(const Section& section, std::string_view name) { return text::equalNoCase(section.name, name); }

    static bool isEntry(const Line& line, std::string_view key)
    {
        return !line.key.empty() && text::equalNoCase(line.key, key);
    }

    void read(std::string_view text)
    {
        const std::string_view trimmed = trim(text);
        const std::size_t end = trimmed.rfind(']');
        if (trimmed.starts_with('[') && end != std::string_view::npos)
            m_sections.push_back({trim(trimmed.substr(1, end - 1)), {{text}}});
        else
            (m_sections.empty() ? m_before : m_sections.back().lines).push_back(entry(text));
    }

    static Line entry(std::string_view text)
    {
        const std::size_t equals = text.find('=');
        if (equals == std::string_view::npos || trim(text).starts_with(';'))
            return {text};
        std::string_view value = trim(text.substr(equals + 1));
        if (isQuoted(value))
            value = value.substr(1, value.size() - 2);
        return {text, trim(text.substr(0, equals)), value};
    }

    static bool isQuoted(std::string_view value)
    {
        return value.size() >= 2 && value.starts_with('"') && value.ends_with('"');
    }

    /// Reading drops the blanks around a value, and then a pair of quotes. A value that has either is written with
    /// another pair.
    static std::string quote(std::string_view value)
    {
        // One value in another encoding would make the whole file unreadable as UTF-8.
        std::string result = text::isUtf8(value) ? std::string(value) : text::fromWindows1252(value);
        result = text::onOneLine(text::replace(result, "\r\n", " "));
        return isQuoted(result) || trim(result).size() != result.size() ? '"' + result + '"' : result;
    }

    std::string_view keep(std::string text) { return m_added.emplace_back(std::move(text)); }

    std::string m_text;
    std::deque<std::string> m_added;
    std::vector<Line> m_before; // before the first section
    std::vector<Section> m_sections;
};

constexpr std::int64_t nanoseconds(const timespec& time)
{
    return time.tv_sec * 1'000'000'000 + time.tv_nsec;
}

/// A parsed file, good for as long as the same file lies there unchanged.
///
/// The file is kept open: else the system could give its inode number to the file that replaces it. And since file
/// times advance in steps of some milliseconds, a file that had just been changed when it was read is read again: the
/// next change may bear the same time. The time is that of the status (ctim), which no program can set back.
class CachedFile
{
public:
    explicit CachedFile(const std::string& path) : m_file(openToRead(path))
    {
        if (!m_file)
            return;
        timespec now;
        clock_gettime(CLOCK_REALTIME, &now);
        fstat(m_file.number(), &m_status);
        m_settled = std::abs(nanoseconds(now) - nanoseconds(m_status.st_ctim)) > 20'000'000;
        m_document = std::make_unique<Document>(text::decode(readBytes(m_file, path)));
    }

    bool isCurrent(const std::string& path) const
    {
        struct stat status;
        return m_settled && (stat(path.c_str(), &status) == 0 || stat(find(path).c_str(), &status) == 0) &&
               status.st_ino == m_status.st_ino && status.st_dev == m_status.st_dev &&
               status.st_size == m_status.st_size && nanoseconds(status.st_ctim) == nanoseconds(m_status.st_ctim);
    }

    const Document* document() const { return m_document.get(); }

private:
    Descriptor m_file;
    struct stat m_status = {};
    bool m_settled = false;
    std::unique_ptr<Document> m_document;
};

/// Calls `use` with the file as it is now; an empty one when it is missing or unreadable.
template <class Use>
auto withDocument(const std::string& path, Use use)
{
    static std::mutex mutex;
    static std::unordered_map<std::string, CachedFile> cache;
    static const Document missing{std::string()};

    const std::lock_guard lock(mutex);
    auto found = cache.find(path);
    if (found == cache.end() || !found->second.isCurrent(path)) {
        if (cache.size() > 50)
            cache.clear();
        found = cache.insert_or_assign(path, CachedFile(path)).first;
    }
    const Document* document = found->second.document();
    return use(document ? *document : missing);
}

template <class Change>
void change(const std::string& path, Change change)
{
    Replacement replacement(path);
    Document document(exists(replacement.path()) ? read(replacement.path()) : std::string());
    change(document);
    replacement.commit(document.text(), Replacement::Flush::yes);
}

/// Throws for names that would read back as something else.
void check(std::string_view section, std::string_view key)
{
    const std::string_view name = trim(key);
    if (name.empty() || name.starts_with('[') || name.starts_with(';') || text::contains(name, "=") ||
        !text::isUtf8(name) || !text::isUtf8(section) || section.find_first_of("\r\n") != section.npos ||
        name.find_first_of("\r\n") != name.npos)
        throw Error(errors::invalidArgument,
                    "\"" + std::string(key.substr(0, 60)) + "\" can't be the name of a setting");
}

}

std::optional<std::string> readIni(const std::string& path, std::string_view section, std::string_view key)
{
    return withDocument(path, [&](const Document& document) -> std::optional<std::string> {
        const auto value = document.value(section, key);
        return value ? std::optional<std::string>(*value) : std::nullopt;
    });
}

std::string readIni(const std::string& path, std::string_view section, std::string_view key, std::string_view missing)
{
    auto value = readIni(path, section, key);
    return value ? std::move(*value) : std::string(missing);
}

IniEntries iniSection(const std::string& path, std::string_view section)
{
    return withDocument(path, [&](const Document& document) {
        IniEntries entries;
        std::unordered_set<std::string_view, text::NoCaseHash, text::NoCaseEqual> keys;
        for (const Section& s : document.sections()) {
            if (!text::equalNoCase(s.name, trim(section)))
                continue;
            for (const Line& line : s.lines) {
                if (!line.key.empty() && keys.insert(line.key).second)
                    entries.emplace_back(line.key, line.value);
            }
        }
        return entries;
    });
}

std::vector<std::string> iniSections(const std::string& path)
{
    return withDocument(path, [](const Document& document) {
        std::vector<std::string> names;
        for (const Section& section : document.sections()) {
            const auto isSame = [&](const std::string& name) { return text::equalNoCase(name, section.name); };
            if (std::none_of(names.begin(), names.end(), isSame))
                names.emplace_back(section.name);
        }
        return names;
    });
}

bool writeIni(const std::string& path, std::string_view section, std::string_view key, std::string_view value)
{
    return writeIni(path, section, {{std::string(key), std::string(value)}});
}

bool writeIni(const std::string& path, std::string_view section, const IniEntries& entries)
{
    for (const auto& [key, value] : entries)
        check(section, key);
    const bool same = withDocument(path, [&](const Document& document) {
        return std::all_of(entries.begin(), entries.end(),
                           [&](auto& entry) { return document.value(section, entry.first) == entry.second; });
    });
    if (same)
        return false;
    change(path, [&](Document& document) {
        for (const auto& [key, value] : entries)
            document.set(section, key, value);
    });
    return true;
}

void removeIniKey(const std::string& path, std::string_view section, std::string_view key)
{
    if (readIni(path, section, key))
        change(path, [&](Document& document) { document.remove(section, key); });
}

void removeIniSection(const std::string& path, std::string_view section)
{
    if (exists(path))
        change(path, [&](Document& document) { document.remove(section); });
}

}
