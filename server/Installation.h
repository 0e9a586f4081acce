#pragma once
// What the suite needs around its programs to run on a local server.

#include <cstdint>
#include <string>

namespace server {

class Market;

/// Points every address of a settings file at the server of that base address.
void pointSettings(const std::string& iniFile, const std::string& url);
/// Lets the installation take packages that were signed with this key.
void trustPackages(const std::string& iniFile, const std::string& publicKey);

/// Lays out a folder that the suite runs from, but for its programs: its folders, the marker that the main program
/// looks for, the year and month files, which no server page hands out, settings that point at the server, and samples
/// of the files that the Admin2 menu reads. What else the folder holds stays.
void makeInstallation(const std::string& folder, const std::string& url, const Market& market, std::int64_t day);

}
