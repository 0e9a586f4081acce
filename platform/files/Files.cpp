#include "platform/files/Files.h"

#include <algorithm>
#include <cerrno>
#include <ctime>
#include <filesystem>
#include <memory>

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/files/Replacement.h"
#include "platform/text/Error.h"
#include "platform/text/Text.h"

namespace files {

namespace {

template <class Visit>
void eachEntry(const std::string& folder, Visit visit)
{
    const std::unique_ptr<DIR, int (*)(DIR*)> entries(opendir(folder.empty() ? "." : folder.c_str()), closedir);
    while (const dirent* entry = entries ? readdir(entries.get()) : nullptr)
        visit(*entry);
}

std::optional<struct stat> status(const std::string& path)
{
    struct stat result;
    if (stat(path.c_str(), &result) == 0 || stat(find(path).c_str(), &result) == 0)
        return result;
    return std::nullopt;
}

/// Where the character that starts at `at` ends.
std::size_t behindCharacter(std::string_view text, std::size_t at)
{
    do
        ++at;
    while (at < text.size() && (text[at] & 0xC0) == 0x80);
    return at;
}

bool matches(std::string_view name, std::string_view pattern)
{
    constexpr std::size_t none = std::string_view::npos;
    std::size_t n = 0, p = 0, star = none, starName = 0;
    while (n < name.size()) {
        if (p < pattern.size() && pattern[p] == '*') {
            star = p++;
            starName = n;
        } else if (p < pattern.size() && pattern[p] == '?') {
            n = behindCharacter(name, n);
            ++p;
        } else if (p < pattern.size() && text::equalNoCase(name.substr(n, 1), pattern.substr(p, 1))) {
            ++n;
            ++p;
        } else if (star != none) {
            p = star + 1; // let the last star take one more
            n = ++starName;
        } else {
            return false;
        }
    }
    return pattern.find_first_not_of('*', p) == none;
}

std::string textOf(const std::vector<std::string>& lines)
{
    std::string text;
    for (const std::string& line : lines)
        text.append(line).append("\r\n");
    return text;
}

}

std::string find(const std::string& path)
{
    struct stat ignored;
    if (lstat(path.c_str(), &ignored) == 0)
        return path;
    std::string found;
    for (std::size_t begin = 0; begin < path.size();) {
        const std::size_t end = std::min(path.find('/', begin), path.size());
        std::string name = path.substr(begin, end - begin);
        if (!name.empty() && lstat((found + name).c_str(), &ignored) != 0) {
            std::string best;
            eachEntry(found, [&](const dirent& entry) {
                if (text::equalNoCase(entry.d_name, name) && (best.empty() || entry.d_name < best))
                    best = entry.d_name;
            });
            if (best.empty())
                return found + path.substr(begin);
            name = best;
        }
        found += name;
        if (end < path.size())
            found += '/';
        begin = end + 1;
    }
    return found;
}

bool exists(const std::string& path)
{
    const auto found = status(path);
    return found && S_ISREG(found->st_mode);
}

bool folderExists(const std::string& path)
{
    const auto found = status(path);
    return found && S_ISDIR(found->st_mode);
}

std::int64_t size(const std::string& path)
{
    const auto found = status(path);
    return found && S_ISREG(found->st_mode) ? found->st_size : 0;
}

std::optional<Moment> changed(const std::string& path)
{
    const auto found = status(path);
    if (!found)
        return std::nullopt;
    std::tm local{};
    localtime_r(&found->st_mtim.tv_sec, &local);
    return Moment(std::chrono::seconds(found->st_mtim.tv_sec + local.tm_gmtoff) +
                  std::chrono::milliseconds(found->st_mtim.tv_nsec / 1'000'000));
}

Descriptor openToRead(const std::string& path)
{
    // Without O_NONBLOCK, a pipe of that name would hold the program until someone writes to it.
    constexpr int flags = O_RDONLY | O_CLOEXEC | O_NONBLOCK;
    Descriptor file(open(path.c_str(), flags));
    if (!file && errno == ENOENT)
        file = Descriptor(open(find(path).c_str(), flags));
    struct stat opened;
    if (!file || fstat(file.number(), &opened) != 0)
        return Descriptor();
    if (S_ISREG(opened.st_mode))
        return file;
    file = Descriptor();
    errno = S_ISDIR(opened.st_mode) ? EISDIR : EINVAL;
    return file;
}

std::string readBytes(const Descriptor& file, const std::string& path)
{
    std::string bytes;
    struct stat opened;
    if (fstat(file.number(), &opened) == 0)
        bytes.resize(static_cast<std::size_t>(opened.st_size) + 1); // one more, so that one call sees the end
    std::size_t length = 0;
    for (;;) {
        if (length == bytes.size())
            bytes.resize(length * 2 + 4096);
        const ssize_t count = ::read(file.number(), bytes.data() + length, bytes.size() - length);
        if (count == 0)
            break;
        if (count < 0 && errno != EINTR)
            fail("read", path, errno);
        length += static_cast<std::size_t>(std::max<ssize_t>(count, 0));
    }
    bytes.resize(length);
    return bytes;
}

std::string readBytes(const std::string& path)
{
    const Descriptor file = openToRead(path);
    if (!file)
        fail("read", path, errno);
    return readBytes(file, path);
}

std::string read(const std::string& path)
{
    std::string bytes = readBytes(path);
    if (bytes.starts_with('\xEF') || !text::isUtf8(bytes))
        return text::decode(bytes);
    return bytes; // Not copied: the data files have megabytes, and every program starts with them.
}

std::string readOrEmpty(const std::string& path)
{
    try {
        return read(path);
    } catch (const Error&) {
        return {};
    }
}

std::vector<std::string_view> linesIn(std::string_view text, EmptyLines empty)
{
    std::vector<std::string_view> result;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        if (line.ends_with('\r'))
            line.remove_suffix(1);
        if (line.empty() && empty == EmptyLines::stop)
            break;
        if (!line.empty() || empty == EmptyLines::keep)
            result.push_back(line);
    }
    return result;
}

std::vector<std::string> lines(const std::string& path, EmptyLines empty)
{
    const std::string text = read(path);
    const auto views = linesIn(std::string_view(text), empty);
    return {views.begin(), views.end()};
}

void replace(const std::string& path, std::string_view text)
{
    Replacement(path).commit(text, Replacement::Flush::no);
}

bool replaceUnchanged(const std::string& path, std::string_view before, std::string_view text)
{
    Replacement file(path);
    const std::string now = readOrEmpty(path);
    if (now == before && now != text)
        file.commit(text, Replacement::Flush::no);
    return now == before || now == text; // Another program may have written the same text.
}

void replaceLines(const std::string& path, const std::vector<std::string>& lines)
{
    replace(path, textOf(lines));
}

void save(const std::string& path, std::string_view text)
{
    Replacement(path).commit(text, Replacement::Flush::yes);
}

void saveLines(const std::string& path, const std::vector<std::string>& lines)
{
    save(path, textOf(lines));
}

void makePrivate(const std::string& path)
{
    const Descriptor file(open(find(path).c_str(), O_RDONLY | O_CREAT | O_CLOEXEC | O_NONBLOCK, 0600));
    struct stat opened;
    if (!file || fstat(file.number(), &opened) != 0)
        fail("protect", path, errno);
    if ((opened.st_mode & 077) != 0 && fchmod(file.number(), opened.st_mode & 0700) != 0)
        fail("protect", path, errno);
}

void append(const std::string& path, std::string_view text)
{
    const Descriptor file(open(find(path).c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC | O_NONBLOCK, 0666));
    if (!file)
        fail("write", path, errno);
    writeAll(file, text, path); // In one call as a rule, so that lines of several programs don't mix.
}

void copy(const std::string& from, const std::string& to)
{
    replace(to, readBytes(from));
}

void move(const std::string& from, const std::string& to)
{
    const std::string source = find(from);
    std::string target = find(to);
    if (target == source)
        target = to; // only the case of its letters changes
    if (rename(source.c_str(), target.c_str()) == 0)
        return;
    if (errno != EXDEV)
        fail("move", from, errno);
    copy(source, target);
    remove(source);
}

bool remove(const std::string& path)
{
    const std::string found = find(path);
    struct stat status;
    if (lstat(found.c_str(), &status) != 0 || S_ISDIR(status.st_mode))
        return false;
    if (unlink(found.c_str()) == 0)
        return true;
    if (errno == ENOENT)
        return false;
    fail("delete", path, errno);
}

void makeFolder(const std::string& path)
{
    std::error_code error;
    std::filesystem::create_directories(find(path), error);
    if (error)
        fail("make the folder", path, error.value());
}

std::vector<std::string> list(const std::string& folder, std::string_view pattern)
{
    std::vector<std::string> names;
    const std::string found = find(folder);
    eachEntry(found, [&](const dirent& entry) {
        if (isPartial(entry.d_name) || !matches(entry.d_name, pattern))
            return;
        struct stat target;
        const bool regular = entry.d_type == DT_REG ||
                             ((entry.d_type == DT_LNK || entry.d_type == DT_UNKNOWN) &&
                              stat((found + "/" + entry.d_name).c_str(), &target) == 0 && S_ISREG(target.st_mode));
        if (regular)
            names.emplace_back(entry.d_name);
    });
    std::sort(names.begin(), names.end(), [](const std::string& a, const std::string& b) {
        const std::string lowerA = text::lower(a), lowerB = text::lower(b);
        return lowerA != lowerB ? lowerA < lowerB : a < b;
    });
    return names;
}

int removeMatching(const std::string& folder, std::string_view pattern)
{
    const std::string found = find(folder);
    int removed = 0;
    for (const std::string& name : list(found, pattern)) {
        const std::string path = found + "/" + name;
        struct stat status;
        if (lstat(path.c_str(), &status) == 0 && S_ISREG(status.st_mode) && unlink(path.c_str()) == 0)
            ++removed;
    }
    return removed;
}

bool isSafeName(std::string_view name)
{
    return !name.empty() && name != "." && name != ".." && std::none_of(name.begin(), name.end(), [](char c) {
        const auto byte = static_cast<unsigned char>(c);
        return c == '/' || c == '\\' || byte < 0x20 || byte == 0x7F;
    });
}

const std::string& safeName(const std::string& name)
{
    if (!isSafeName(name))
        throw Error(errors::invalidArgument, "\"" + name.substr(0, 60) + "\" can't be the name of a file");
    return name;
}

}
