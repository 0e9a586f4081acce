#pragma once
// The author's commands. What fails is an error, which its menu line tells.

#include <string>

#include "platform/events/Task.h"

class Program;

void plugInMaintenance(Program& program);

namespace maintenance {

// ServerFiles.cpp
/// The replies of both feed pages side by side, in the user's editor.
Task<void> compareFeeds(Program& program);
Task<void> deleteStockFromFiles(Program& program);
/// Puts the author's daily and weekly file in place of the user's: both, or none. The stock records stay as they are.
Task<void> downloadAuthorsFiles(Program& program);

// Tools.cpp
Task<void> downloadAdminTool(Program& program);
Task<void> downloadFeeder(Program& program);
/// Has the admin tool write the import files of the chart tables. `kind` is "DOXA" or "WOXA".
Task<void> generateImportFiles(Program& program, std::string kind);
/// Copies the files that install.txt lists into the folder "install".
Task<void> copyForInstall(Program& program);

// Export.cpp
Task<void> exportEndOfDay(Program& program);

}
