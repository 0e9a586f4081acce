#pragma once

#include <string>

#include "platform/events/Task.h"
#include "shared/settings/windows/ColorSettings.h"

class Suite;

/// Writes the shown columns, as they are at the call, into a new file of fire/exports and opens it with the user's
/// spreadsheet. Tells the user what went wrong, or where the file is when nothing opens it. `colors` are the list's.
Task<void> ExportToExcel(Suite& suite, const desktop::ListView& list, std::string title, GridColors colors = {});
