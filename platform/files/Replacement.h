#pragma once
// How a file is replaced in one step while other programs read and write it.

#include <string>
#include <string_view>
#include <utility>

namespace files {

/// An open file that closes itself.
class Descriptor
{
public:
    explicit Descriptor(int number = -1) : m_number(number) {}
    Descriptor(Descriptor&& other) noexcept : m_number(std::exchange(other.m_number, -1)) {}
    Descriptor& operator=(Descriptor&& other) noexcept
    {
        std::swap(m_number, other.m_number);
        return *this;
    }
    ~Descriptor();

    int number() const { return m_number; }
    explicit operator bool() const { return m_number >= 0; }

private:
    int m_number;
};

/// Whether the path still names the open file.
bool isSameFile(const Descriptor& file, const std::string& path);

/// Opens for reading, finding the name without regard to case. Only regular files open; else errno says why not.
Descriptor openToRead(const std::string& path);
std::string readBytes(const Descriptor& file, const std::string& path);
void writeAll(const Descriptor& file, std::string_view bytes, const std::string& path);

/// Replaces a file. From the making of this object until `commit`, nobody else replaces the same file.
///
/// The new content is written to ".NAME.new" beside the file and renamed into place. That file is also the lock: who
/// holds it writes, who waited for it finds that it became the file itself and starts again with a new one. So there is
/// never a lock file to clean up, the system frees the lock of a writer that died, and what such a writer left is
/// overwritten by the next.
class Replacement
{
public:
    explicit Replacement(const std::string& path);
    ~Replacement(); // without a commit, the file stays as it was

    const std::string& path() const { return m_path; }

    /// Whether the bytes are on the disk before the rename. If not, a power cut may leave an empty or half file; but
    /// waiting for the disk stalls the windows.
    enum class Flush { no, yes };
    void commit(std::string_view bytes, Flush flush);

private:
    std::string m_path; // with links followed: a link stays a link
    std::string m_partial;
    Descriptor m_file;
    bool m_committed = false;
};

/// Whether this is the name of such a ".NAME.new", which isn't yet a file of its own.
bool isPartial(std::string_view name);

[[noreturn]] void fail(std::string_view action, const std::string& path, int systemError);

}
