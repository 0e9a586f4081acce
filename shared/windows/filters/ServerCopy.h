#pragma once
// Texts that users keep on the maker's server, below "data/". A name that isn't safe in a path is an error.

#include <string>

#include "platform/events/Task.h"

class Suite;

/// An error unless the server has the text afterwards.
Task<void> storeOnServer(Suite& suite, std::string name, std::string content);
/// Empty when the server has nothing of that name.
Task<std::string> fetchFromServer(Suite& suite, std::string name);

// A user's copy of a file of code filters.

Task<void> storeFilters(Suite& suite, std::string userId, std::string content);
Task<std::string> fetchFilters(Suite& suite, std::string userId);
