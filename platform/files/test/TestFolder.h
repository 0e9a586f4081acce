#pragma once
// A folder of a test's own, gone with the test.

#include <filesystem>
#include <string>

#include <stdlib.h>

class TestFolder
{
public:
    TestFolder()
    {
        m_path = (std::filesystem::temp_directory_path() / "suite-XXXXXX").string();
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
