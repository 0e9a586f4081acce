#pragma once
// fire/Call.txt: the notices that wait for the notifier, one a line. Programs append to it while the notifier takes it
// away; both hold the file's lock meanwhile, so each line is taken exactly once and whole.

#include <string>
#include <string_view>
#include <vector>

/// Appends one line of these fields. A "|" in a field becomes "/", a line break a blank.
void AppendCall(const std::string& path, const std::vector<std::string_view>& fields);

/// Takes the lines, oldest first, and removes the file. When it can't be read or removed that is an error, and it
/// stays.
std::vector<std::string> TakeCalls(const std::string& path);
