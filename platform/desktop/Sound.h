#pragma once

#include <string>

namespace desktop {

/// Starts a wave file and returns at once; one that still sounds begins anew. Without the file, or without anything
/// that could sound, it is silent and no error.
void playSound(const std::string& path);

}
