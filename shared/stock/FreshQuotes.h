#pragma once

#include "platform/events/Task.h"

class Scripts;

/// As `Scripts::UpdateFromGoogle`, for those who pass the prices on: a reply that is missing, no feed or without prices
/// is an error, so that old prices don't pass for new.
Task<void> refreshQuotes(Scripts& scripts, bool PercRefresh);
