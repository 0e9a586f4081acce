#pragma once
// What holds for every HTTP client of the suite.

#include <string>

#include "platform/http/Client.h"

class Configuration;
class Suite;

namespace requests {

/// A request to this address, with the suite's login if it is the maker's.
http::Request withLogin(const Configuration& config, std::string address, int seconds);

/// Adds the "Server" header, if the address is the maker's. An empty value is `Configuration::RequestHeader`.
void addServerHeader(http::Request& request, const Configuration& config, std::string value);

/// The query that asks the back address for this page.
std::string backQuery(const std::string& address, const std::string& query);

/// The refusal of a last try goes to the server's log, and for administrators with its text to the local one.
void logRefusal(Suite& suite, const std::string& page, const http::Reply& reply);

}
