#include "main/startup/Preparation.h"

#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "shared/settings/Suite.h"

namespace {

constexpr std::string_view oldData[] = {"newdtessap", "newwtessap", "back2.txt",  "bakdtessap", "bakwtessap",
                                        "Sabrel.exe", "Lorrik.exe", "Sabrel.zip", "xUsers.txt"};

constexpr std::string_view oldSetups[] = {"Sabrel.exe", "Lorrik.exe", "Lorrik*.zip", "Sabrel.zip", "fox/hollet.exe"};

/// The programs lay beside the main one once. Today's have other names, without an ending.
constexpr std::string_view oldPrograms[] = {
    "BrackmoorB.exe", "BrackmoorC.exe", "BrackmoorOstryn.exe", "zorv.exe",   "pelmar.exe",
    "wendle.exe",     "oxa.exe",        "ostryn.exe",          "quenby.exe", "quistel.exe"};

template <std::size_t count>
void deleteAll(const std::string& folder, const std::string_view (&names)[count])
{
    for (std::string_view name : names)
        Common::DeleteFile(folder + std::string(name));
}

}

void PrepareFolders(Suite& suite)
{
    Configuration& config = suite.config;
    config.PostLog("Creating Folders");
    for (const std::string& folder : {config.foxDir(), config.fireDir(), config.DBDir(), config.DBIniDir()})
        files::makeFolder(folder);

    config.PostLog("Deleting Files in Any");
    deleteAll(config.fireDir(), oldData);
    deleteAll(suite.root, oldSetups);
    files::IniEntries settings{{"Simulating", "0"}, {"iSimulating", "0"}};
    if (suite.common.ReadIniValue("exeDeleted", "Settings") != "1") {
        deleteAll(suite.root, oldPrograms);
        settings.emplace_back("exeDeleted", "1");
    }
    suite.common.WriteIniValues(settings, "Settings");
}

namespace {

Task<void> askSite(Suite& suite)
{
    co_await suite.request.GetText(suite.config.WebUrl() + "help.htm", "", 60);
}

Task<void> askPages(Suite& suite)
{
    co_await suite.request.GetText(suite.config.aspUrl() + "st.php", "", 60);
}

Task<void> askFeed(Suite& suite)
{
    if (suite.config.Source1.empty()) // Only the start page knows where the feed is.
        co_await suite.config.Start();
    co_await suite.request.GetText(suite.config.Source1, "q=CIPLA&i=120&p=1d", 60);
}

struct Check {
    std::string_view name;
    Task<void> (*ask)(Suite&); // null: it only marks the end in the maker's log
};
constexpr Check checks[] = {{"1", askSite}, {"2", askPages}, {"G", askFeed}, {"G2", nullptr}};

Task<void> verify(Suite& suite, std::function<void(std::string_view)> showStatus, int& step)
{
    Configuration& config = suite.config;
    config.PostLog("Cheking Write Permissions");
    showStatus("checking for write permissions");
    co_await suite.common.WaitSeconds(1);
    files::replace(config.foxDir() + "check.txt", "Brackmoor can write here.\r\n");
    ++step;
    files::makeFolder(config.fireDir()); // The first start of an installation makes it only later.
    files::replace(config.fireDir() + "check.txt", "Brackmoor can write here.\r\n");
    config.PostLog("Pass: Write Permissions");

    showStatus("Checking for internet connection");
    co_await suite.common.WaitSeconds(1);
    if (!suite.common.IsConnected()) {
        co_await suite.common.ShowMsgBox("Internet is not connected");
        co_return;
    }
    for (const Check& check : checks) {
        ++step;
        std::string name = "brackmoor connectivity " + std::string(check.name);
        config.PostLog("Checking for " + name);
        showStatus("Checking for " + name);
        co_await suite.common.WaitSeconds(1);
        if (check.ask)
            co_await check.ask(suite);
        config.PostLog("Pass: " + name);
    }
}

}

Task<bool> VerifySystem(Suite& suite, std::function<void(std::string_view)> showStatus)
{
    int step = 1;
    std::string fault;
    try {
        co_await verify(suite, showStatus, step);
        co_return true;
    } catch (const Error& error) {
        fault = error.description() + " VerifySystem(" + std::to_string(step) + ")";
    }
    suite.config.PostLog(fault);
    co_await suite.common.ShowMsgBox("Error Verifying System\n" + fault);
    co_return false;
}
