#pragma once

#include <string>

class Configuration;

/// What users are told in the days before a market holiday, and on it; empty on all others.
std::string holidayNotice(const Configuration& config);
