#pragma once
// Programs that come from the maker's server, as a zip archive with its Ed25519 signature beside it ("Sabrel.zip.sig",
// 64 bytes). Nothing of the installation is touched before the signature has been checked and the archive unpacked:
//
//     Package package = co_await Package::fetch(suite, {address, "x=y", 200});
//     if (package.holds("Lorrik.exe"))
//         co_await package.install({.program = "Lorrik.exe", .folder = suite.config.fireDir(), .ending = {"wendle"}});

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/events/Task.h"

class QTemporaryDir;
class Suite;

class Package
{
public:
    struct Source {
        std::string address;
        std::string query;
        int seconds = 60;
        bool useBackAddress = true;
    };
    /// Downloads, checks and unpacks into a folder that only this user can enter, and that goes with the object. NoPage
    /// when the archive didn't come; any other error says why it was refused.
    static Task<Package> fetch(Suite& suite, Source source);

    Package(Package&&) noexcept;
    ~Package();

    bool holds(std::string_view name) const;

    struct Installing {
        std::string program;               // the file that it must hold; it may be run afterwards
        std::string folder;                // ends in "/"
        std::vector<std::string> ending;   // programs of this installation
        std::vector<std::string> deleting; // paths
    };
    /// Ends the programs of `ending`, deletes the files of `deleting`, and moves the package's files into the folder.
    /// Starts nothing.
    Task<void> install(Installing how);

private:
    explicit Package(Suite& suite);
    std::string path(std::string_view name) const;

    Suite& m_suite;
    std::unique_ptr<QTemporaryDir> m_folder;
    std::vector<std::string> m_names;
};

/// What the user is told when an upgrade failed. `setup` is what to download instead: "setup", "complete setup".
std::string upgradeFailure(const Suite& suite, std::string_view setup = "setup");
