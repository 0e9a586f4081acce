#pragma once

#include <functional>
#include <source_location>

/// Lets events run until the condition holds, and then those that are due. When half a minute of real time passes first
/// the test has failed, and this returns false.
bool waitFor(const std::function<bool()>& condition, std::source_location caller = std::source_location::current());
