#pragma once
// The pages under /control/: the clock and the faults, for people and for scripts.

#include <string_view>

#include "server/pages/Page.h"

namespace server {

class SampleServer;

Reply control(SampleServer& server, Site& site, std::string_view path, std::string_view query);

}
