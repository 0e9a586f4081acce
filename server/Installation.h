#pragma once

#include <string>

namespace server {

class SampleServer;

/// Lays out a folder that the suite runs from, but for its programs: its folders, the marker that the main program
/// looks for, the year and month files, which no server page hands out, and settings that point at the server. What the
/// folder holds already stays.
void makeInstallation(const std::string& folder, const SampleServer& server);

}
