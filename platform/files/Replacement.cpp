#include "platform/files/Replacement.h"

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstring>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/files/Files.h"
#include "platform/text/Error.h"

namespace files {

namespace {

constexpr int accessError = 75;

std::string followLinks(std::string path)
{
    for (int links = 0; links < 40; ++links) {
        char buffer[PATH_MAX];
        const ssize_t length = readlink(path.c_str(), buffer, sizeof buffer);
        if (length < 0)
            return path;
        const std::string_view target(buffer, static_cast<std::size_t>(length));
        path.resize(target.starts_with('/') ? 0 : path.rfind('/') + 1);
        path += target;
    }
    fail("write", path, ELOOP);
}

}

bool isSameFile(const Descriptor& file, const std::string& path)
{
    struct stat open, named;
    return fstat(file.number(), &open) == 0 && lstat(path.c_str(), &named) == 0 && open.st_ino == named.st_ino &&
           open.st_dev == named.st_dev;
}

Descriptor::~Descriptor()
{
    if (m_number >= 0)
        close(m_number);
}

void fail(std::string_view action, const std::string& path, int systemError)
{
    const bool missing = systemError == ENOENT || systemError == ENOTDIR;
    // Not strerror(): its texts follow the locale.
    const char* reason = strerrordesc_np(systemError);
    throw Error(missing ? errors::fileNotFound : accessError,
                "Can't " + std::string(action) + " " + path + ": " + (reason ? reason : "unknown error"));
}

void writeAll(const Descriptor& file, std::string_view bytes, const std::string& path)
{
    while (!bytes.empty()) {
        const ssize_t written = ::write(file.number(), bytes.data(), bytes.size());
        if (written < 0 && errno != EINTR)
            fail("write", path, errno);
        bytes.remove_prefix(static_cast<std::size_t>(std::max<ssize_t>(written, 0)));
    }
}

Replacement::Replacement(const std::string& path) : m_path(followLinks(find(path)))
{
    const std::size_t name = m_path.rfind('/') + 1;
    m_partial = m_path.substr(0, name) + "." + m_path.substr(name) + ".new";

    struct stat old;
    const bool exists = stat(m_path.c_str(), &old) == 0;
    if (exists && !S_ISREG(old.st_mode))
        fail("write", path, S_ISDIR(old.st_mode) ? EISDIR : EINVAL);
    // A rename needs no right to the file itself, but someone who protected it wants it kept. ENOENT is no refusal:
    // another program may just have removed the file.
    if (exists && access(m_path.c_str(), W_OK) != 0 && errno != ENOENT)
        fail("write", path, errno);

    const mode_t mode = exists ? (old.st_mode & 0777) | S_IWUSR : 0666; // A private file is never open to others.
    do {
        m_file = Descriptor(open(m_partial.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC | O_NOFOLLOW, mode));
        if (!m_file)
            fail("write", path, errno);
        while (flock(m_file.number(), LOCK_EX) != 0) {
            if (errno != EINTR)
                fail("write", path, errno);
        }
    } while (!isSameFile(m_file, m_partial));

    if (exists)
        fchmod(m_file.number(), old.st_mode & 0777);
}

Replacement::~Replacement()
{
    if (!m_committed)
        unlink(m_partial.c_str());
}

void Replacement::commit(std::string_view bytes, Flush flush)
{
    // A writer that died may have left more than we write.
    if (ftruncate(m_file.number(), 0) != 0)
        fail("write", m_path, errno);
    writeAll(m_file, bytes, m_path);
    // EINVAL: a file system that has no way to flush.
    if (flush == Flush::yes && fdatasync(m_file.number()) != 0 && errno != EINVAL)
        fail("write", m_path, errno);
    if (rename(m_partial.c_str(), m_path.c_str()) != 0)
        fail("write", m_path, errno);
    m_committed = true;
}

bool isPartial(std::string_view name)
{
    return name.starts_with('.') && name.ends_with(".new");
}

}
