#pragma once

#include <filesystem>
#include <map>
#include <string>

/// The price files of a database, each with the time of its last change.
inline std::map<std::string, std::filesystem::file_time_type> priceFiles(const std::string& folder)
{
    std::map<std::string, std::filesystem::file_time_type> found;
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
        for (const char* ending : {".doxa", ".woxa", ".15", ".5", ".2", ".1"})
            if (file.path().extension() == ending)
                found[file.path().string()] = file.last_write_time();
    return found;
}
