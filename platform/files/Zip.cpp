#include "platform/files/Zip.h"

#include <algorithm>
#include <cerrno>
#include <map>
#include <memory>

#include <archive.h>
#include <archive_entry.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/files/Files.h"
#include "platform/files/Replacement.h"
#include "platform/text/Error.h"
#include "platform/text/Text.h"

namespace files {

namespace {

constexpr int invalidFormat = 321;
constexpr std::size_t mostBytes = 512 << 20;

using Archive = std::unique_ptr<archive, int (*)(archive*)>;

[[noreturn]] void refuse(const std::string& reason)
{
    throw Error(invalidFormat, "Can't unpack the archive: " + reason);
}

[[noreturn]] void refuse(const Archive& archive)
{
    const char* reason = archive_error_string(archive.get());
    refuse(reason ? reason : "it is damaged");
}

std::vector<std::string_view> steps(std::string_view name)
{
    std::vector<std::string_view> steps = text::split(name, "/");
    std::erase(steps, ".");
    if (steps.empty() || !std::ranges::all_of(steps, isSafeName))
        refuse("\"" + std::string(name.substr(0, 60)) + "\" is no name inside a folder");
    return steps;
}

std::string bytesOfEntry(const Archive& archive, std::size_t room)
{
    std::string bytes;
    char buffer[1 << 16];
    while (const la_ssize_t count = archive_read_data(archive.get(), buffer, sizeof buffer)) {
        if (count < 0)
            refuse(archive);
        bytes.append(buffer, static_cast<std::size_t>(count));
        if (bytes.size() > room)
            refuse("it is too large");
    }
    return bytes;
}

/// Writes files beside their places, and `commit` moves them there. What wasn't moved is removed with this object.
class Staged
{
public:
    Staged() = default;
    Staged(const Staged&) = delete;
    ~Staged()
    {
        for (const auto& [place, beside] : m_files)
            unlink(beside.c_str());
        for (auto folder = m_folders.rbegin(); folder != m_folders.rend(); ++folder)
            rmdir(folder->c_str());
    }

    void add(const ZipEntry& entry, std::string path)
    {
        const std::vector<std::string_view> names = steps(entry.name);
        struct stat there;
        for (const std::string_view& name : names) {
            const bool last = &name == &names.back();
            path = find(path + "/" + std::string(name));
            if (lstat(path.c_str(), &there) == 0) {
                if (last ? !S_ISREG(there.st_mode) : !S_ISDIR(there.st_mode))
                    refuse(path + " is in the way");
            } else if (!last) {
                makeFolder(path);
                m_folders.push_back(path);
            }
        }
        const std::size_t name = path.rfind('/') + 1;
        const std::string beside = path.substr(0, name) + "." + path.substr(name) + ".unpacked.new";
        unlink(beside.c_str());
        m_files[path] = beside;
        replace(beside, entry.bytes);
        if (entry.executable && chmod(beside.c_str(), 0755) != 0)
            fail("write", path, errno);
    }

    void commit()
    {
        for (const auto& [place, beside] : m_files)
            if (rename(beside.c_str(), place.c_str()) != 0)
                fail("write", place, errno);
        m_files.clear();
        m_folders.clear();
    }

private:
    std::map<std::string, std::string> m_files;
    std::vector<std::string> m_folders;
};

}

std::vector<ZipEntry> readZip(std::string_view bytes)
{
    const Archive archive(archive_read_new(), archive_read_free);
    // This reader goes by the directory at the archive's end, which is missing when the archive was cut.
    archive_read_support_format_zip_seekable(archive.get());
    if (archive_read_open_memory(archive.get(), bytes.data(), bytes.size()) != ARCHIVE_OK)
        refuse(archive);

    std::vector<ZipEntry> entries;
    std::size_t room = mostBytes;
    archive_entry* header = nullptr;
    for (int result; (result = archive_read_next_header(archive.get(), &header)) != ARCHIVE_EOF;) {
        const char* stored = result == ARCHIVE_OK ? archive_entry_pathname(header) : nullptr;
        if (!stored)
            refuse(archive);
        if (archive_entry_filetype(header) == AE_IFDIR)
            continue;
        const std::string name = text::replace(stored, "\\", "/");
        steps(name);
        if (archive_entry_filetype(header) != AE_IFREG)
            refuse("\"" + name + "\" is no plain file");
        entries.push_back({name, bytesOfEntry(archive, room), (archive_entry_perm(header) & S_IXUSR) != 0});
        room -= entries.back().bytes.size();
    }
    if (entries.empty())
        refuse("it holds no file");
    return entries;
}

void unpack(const std::vector<ZipEntry>& entries, const std::string& folder)
{
    if (!folderExists(folder))
        fail("unpack into", folder, ENOENT);
    Staged staged;
    for (const ZipEntry& entry : entries)
        staged.add(entry, folder);
    staged.commit();
}

std::string zip(const std::vector<ZipEntry>& entries)
{
    std::string bytes;
    const Archive archive(archive_write_new(), archive_write_free);
    const auto check = [&](bool worked) {
        if (!worked)
            throw Error(invalidFormat, "Can't write the archive");
    };
    const auto write = [](struct archive*, void* out, const void* data, std::size_t size) {
        static_cast<std::string*>(out)->append(static_cast<const char*>(data), size);
        return static_cast<la_ssize_t>(size);
    };
    archive_write_set_format_zip(archive.get());
    archive_write_set_bytes_in_last_block(archive.get(), 1);
    check(archive_write_open(archive.get(), &bytes, nullptr, write, nullptr) == ARCHIVE_OK);
    for (const ZipEntry& entry : entries) {
        const std::unique_ptr<archive_entry, void (*)(archive_entry*)> header(archive_entry_new(), archive_entry_free);
        archive_entry_set_pathname(header.get(), entry.name.c_str());
        archive_entry_set_mode(header.get(), AE_IFREG | (entry.executable ? 0755 : 0644));
        archive_entry_set_size(header.get(), std::ssize(entry.bytes));
        check(archive_write_header(archive.get(), header.get()) == ARCHIVE_OK);
        check(archive_write_data(archive.get(), entry.bytes.data(), entry.bytes.size()) == std::ssize(entry.bytes));
    }
    check(archive_write_close(archive.get()) == ARCHIVE_OK);
    return bytes;
}

}
