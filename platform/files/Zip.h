#pragma once
// Zip archives. They come from outside, so one is read and checked to its end before anything of it is written.

#include <string>
#include <string_view>
#include <vector>

namespace files {

struct ZipEntry {
    std::string name; // a relative path with "/"
    std::string bytes;
    bool executable = false;
};

/// The files of an archive. An error when it is no zip archive, is cut or damaged, unpacks to more than 512 MB, or
/// holds a link, a device or a name that would lead out of a folder.
std::vector<ZipEntry> readZip(std::string_view archive);

/// Writes all entries into the folder, or none. Files of the same names are replaced. Never writes through a link.
void unpack(const std::vector<ZipEntry>& entries, const std::string& folder);

/// An archive of these files, under their names as they are.
std::string zip(const std::vector<ZipEntry>& entries);

}
