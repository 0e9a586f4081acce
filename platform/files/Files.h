#pragma once
// Files as the suite keeps them: read as UTF-8 or Windows-1252, written as UTF-8 with CR LF, and replaced in one step,
// so that a reader in another program never sees half a file. Paths are UTF-8 with "/"; names are found without regard
// to case.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/text/Dates.h"

namespace files {

/// The path as it is on disk when a name differs only in case; else `path` itself.
std::string find(const std::string& path);

bool exists(const std::string& path); // a regular file
bool folderExists(const std::string& path);
std::int64_t size(const std::string& path); // 0 when missing
std::optional<Moment> changed(const std::string& path);

/// The whole file as text; a missing or unreadable file is an error, or an empty text for `readOrEmpty`.
std::string read(const std::string& path);
std::string readOrEmpty(const std::string& path);
std::string readBytes(const std::string& path);

/// The lines without their ends. Files of the suite are read in two ways: most stop at the first empty line.
enum class EmptyLines { stop, skip, keep };
std::vector<std::string> lines(const std::string& path, EmptyLines empty);
std::vector<std::string_view> linesIn(std::string_view text, EmptyLines empty); // views into `text`

/// Replaces the file in one step: written beside it, then renamed into place. The text's bytes are written as they are.
void replace(const std::string& path, std::string_view text);
/// The same, each line ended by CR LF.
void replaceLines(const std::string& path, const std::vector<std::string>& lines);
/// Replaces the file only if it still holds `before`, which is empty for a missing file. False when somebody else has
/// changed it meanwhile.
bool replaceUnchanged(const std::string& path, std::string_view before, std::string_view text);
/// As `replace` and `replaceLines`, for what the user made and can't fetch again: the new file is on the disk before it
/// takes the place of the old one, so a power cut leaves one of them whole. Waits for the disk, so don't use it for
/// caches or in loops.
void save(const std::string& path, std::string_view text);
void saveLines(const std::string& path, const std::vector<std::string>& lines);
/// Nobody but its owner may read the file from now on; replacing keeps that. A missing file is made, empty.
void makePrivate(const std::string& path);
void append(const std::string& path, std::string_view text);
void copy(const std::string& from, const std::string& to); // replaces `to` in one step
void move(const std::string& from, const std::string& to);
bool remove(const std::string& path); // a regular file; false when it was not there

void makeFolder(const std::string& path); // with its parents

/// Regular files directly in a folder whose names match a pattern with `*` and `?`, in any case; sorted.
std::vector<std::string> list(const std::string& folder, std::string_view pattern = "*");
/// Deletes the files that `list` finds; links are neither followed nor deleted. Returns how many.
int removeMatching(const std::string& folder, std::string_view pattern);

/// The one guard for names from outside (a stock, a command, a server's reply) before they become part of a path:
/// an error when the name is empty, is "." or "..", or holds a separator or a control character.
const std::string& safeName(const std::string& name);
bool isSafeName(std::string_view name);

}
