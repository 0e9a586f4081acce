#pragma once

#include <cstdlib>

#include "platform/files/Files.h"

/// The pages, files and folders that the running test had the desktop open, oldest first. They arrive a moment later.
inline std::vector<std::string> opened()
{
    const std::string noted = std::getenv("XDG_RUNTIME_DIR") + std::string("/opened.txt");
    return files::exists(noted) ? files::lines(noted, files::EmptyLines::skip) : std::vector<std::string>();
}
