#pragma once
// A folder of a test's own, gone with the test. It lies in memory where there is such a place and TMPDIR doesn't say
// otherwise: on a disk, each replaced file costs milliseconds.

#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>

#include <stdlib.h>
#include <unistd.h>

class TestFolder
{
public:
    TestFolder()
    {
        const char* const memory = "/dev/shm";
        const bool useMemory = !std::getenv("TMPDIR") && access(memory, W_OK) == 0;
        m_path = (useMemory ? memory : std::filesystem::temp_directory_path().string()) + "/suite-XXXXXX";
        if (!mkdtemp(m_path.data()))
            throw std::runtime_error("no temporary folder");
    }
    ~TestFolder()
    {
        std::error_code ignored;
        std::filesystem::remove_all(m_path, ignored);
    }
    TestFolder(const TestFolder&) = delete;

    const std::string& path() const { return m_path; }
    std::string operator/(const std::string& name) const { return m_path + "/" + name; }

private:
    std::string m_path;
};
