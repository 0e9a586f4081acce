#pragma once
// The data files of the day in the fire folder: the daily and weekly file, the futures contracts, and the lists that
// come with them. The server has two editions: that of the last trading day's end, and from some minutes before the
// market opens that of the new day. `LocalFilesDate` and `LocalFilesVersion` tell which one is here.
//
// An edition is fetched whole beside the files in use and looked over before it takes their place. A download that
// fails is an Error, and then everything is as it was.

#include <functional>
#include <string_view>

#include "platform/events/Task.h"

class Configuration;
class Suite;

/// Replaces the data files by the new day's. What is shown of them is loaded again by the caller.
Task<void> UpdateNewFiles(Suite& suite);
/// Replaces them by those of the last trading day's end.
Task<void> UpdateEODFiles(Suite& suite);

/// Whether files that look up to date are fetched all the same.
enum class Fetch { whenOutdated, always };

/// After a start exchange: fetches the edition that the server has for this hour if it isn't here yet, and sets
/// `RequireFilesUpdate`, `RequireRefreshStart` and `RefreshON` for the rest of the day. Without a successful exchange
/// (`NetStarted`) the files stay as they are, which is an Error like a download that fails: then the switches say that
/// the new files are still to come. `showStatus` gets a short text before the download.
Task<void> CheckAndUpdateFiles(Suite& suite, std::function<void(std::string_view)> showStatus,
                               Fetch fetch = Fetch::whenOutdated);

/// The theme and the column profiles of a new installation, where they are missing. Without them the lists are plain,
/// which is no reason to go without data: this never fails.
Task<void> DownloadLayoutFiles(Suite& suite);
/// The maker's column profiles and technical parameters in place of the user's. Both or, with an Error, none.
Task<void> DownloadFactoryLayouts(Suite& suite);

/// Whether a file of the fire folder is one of them.
bool isDataFile(const Configuration& config, std::string_view name);

/// The morning's edition of the last trading day, for the market simulation.
Task<void> DownloadBackupFiles(Suite& suite);
/// The new day's edition as side copies, for the market simulation.
Task<void> DownloadSimulationFiles(Suite& suite);
