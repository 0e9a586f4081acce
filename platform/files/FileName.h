#pragma once

#include <string>
#include <string_view>

namespace files {

/// The path without its folders.
inline std::string fileName(std::string_view path)
{
    return std::string(path.substr(path.rfind('/') + 1));
}

}
