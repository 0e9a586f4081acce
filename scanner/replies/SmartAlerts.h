#pragma once
// SAlerts.txt: the weekly signals of the futures stocks as alerts for the main program, one encoded line each.

#include <string>
#include <string_view>

#include "platform/events/Task.h"

class Configuration;
class Scripts;
class Suite;

namespace scanner {

/// Makes the alerts from the weekly caches, or from the price file where weeks have ended since. A stock without a
/// cache has no signal; when none has one, the file stays and no word is sent.
Task<void> SmartAlerts(Suite& suite, Scripts& scripts);

/// What `Common::DecodeText` reads. All lines have one length.
std::string EncodeText(const Configuration& config, std::string_view text);
std::string RandomDigits(int count);

}
