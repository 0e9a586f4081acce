#pragma once

#include <string>

#include "platform/events/Task.h"

namespace programs {

/// Has the desktop open a file with the program for its kind, which outlives this one. False when it found none.
Task<bool> openDocument(std::string path);

/// The same with a page, whose address must be http or https, and the user's browser.
Task<bool> openInBrowser(std::string address);

}
