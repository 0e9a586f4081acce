#pragma once
// Wave sounds. Without the file, or without anything that could sound, they are silent and no error.

#include <string>

#include "platform/events/Task.h"

namespace desktop {

/// Starts the sound and returns at once. One that is due while it still sounds begins anew.
void playSound(const std::string& path);

/// Returns when the sound has ended.
Task<void> playSoundToEnd(std::string path);

}
