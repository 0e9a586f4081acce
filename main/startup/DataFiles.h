#pragma once
// The data files of the day in the fire folder: the daily and weekly file, the futures contracts, and the lists that
// come with them. The server has two editions: that of the last trading day's end, and from some minutes before the
// market opens that of the new day. `LocalFilesDate`, `LocalFilesVersion` and `LocalFilesKind` in the settings file
// tell which one is here.
//
// The daily and the weekly file are fetched beside those in use and looked over together before they take their place.
// A download that fails is an Error, and then everything is as it was. Each of the others, the list files, follows by
// itself: while it doesn't arrive, the old copy serves and it stays awaited.

#include <functional>
#include <string>
#include <string_view>

#include "platform/events/Task.h"

class Configuration;
class Error;
class Suite;

/// Replaces the data files by the new day's. What is shown of them is loaded again by the caller.
Task<void> UpdateNewFiles(Suite& suite);
/// Replaces them by those of the last trading day's end.
Task<void> UpdateEODFiles(Suite& suite);

/// Whether files that look up to date are fetched all the same.
enum class Fetch { whenOutdated, always };

/// After a start exchange: fetches the edition that the server has for this hour if it isn't here yet. Without a
/// successful exchange (`NetStarted`) the files stay as they are, which is an Error like a download that fails.
/// `showStatus` gets a short text before the download. True when the records must be loaded from other files than
/// before.
///
/// Files that are here but damaged are set aside first, so that no program loads them, and count as missing.
Task<bool> CheckAndUpdateFiles(Suite& suite, std::function<void(std::string_view)> showStatus,
                               Fetch fetch = Fetch::whenOutdated);

/// Of a failed download: whether the server or the connection may be at fault, not this computer's disk.
bool isServersFault(const Error& error);

/// Whether the edition that the server has for this hour is here, in whatever version. By what the last exchange said.
bool filesOfThisHourAreHere(const Suite& suite);

/// The list files that haven't followed the edition in use, as "Gann.txt, primes.txt"; empty when all have.
std::string awaitedListFiles(const Suite& suite);
/// Tries those again, with more patience than a start has. True when any of them arrived.
Task<bool> UpdateListFiles(Suite& suite);

/// The theme and the column profiles of a new installation, where they are missing. Without them the lists are plain,
/// which is no reason to go without data: this never fails, and waits only some seconds.
Task<void> DownloadLayoutFiles(Suite& suite);
/// The maker's column profiles and technical parameters in place of the user's. Both or, with an Error, none.
Task<void> DownloadFactoryLayouts(Suite& suite);

/// Whether a file of the fire folder is one of the data files.
bool isDataFile(const Configuration& config, std::string_view name);

/// The morning's edition of the last trading day, for the market simulation.
Task<void> DownloadBackupFiles(Suite& suite);
/// The new day's edition as side copies, for the market simulation.
Task<void> DownloadSimulationFiles(Suite& suite);
