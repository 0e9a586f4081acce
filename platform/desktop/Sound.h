#pragma once

#include <string>

namespace desktop {

/// Starts a wave file and returns at once; sounds that overlap are all heard. Without the file, or without anything
/// that could sound, it is silent and no error.
void playSound(const std::string& path);

}
