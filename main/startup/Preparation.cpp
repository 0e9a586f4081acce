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

struct Check {
    std::string name;
    std::string address;
    std::string query;
};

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
    std::vector<Check> checks;
    checks.push_back({"1", config.WebUrl() + "help.htm", ""});
    checks.push_back({"2", config.aspUrl() + "st.php", ""});
    checks.push_back({"G", config.setting(defaults::GooglePrices), "q=CIPLA&i=120&p=1d"});
    for (const Check& check : checks) {
        ++step;
        std::string name = "brackmoor connectivity " + check.name;
        config.PostLog("Checking for " + name);
        showStatus("Checking for " + name);
        co_await suite.common.WaitSeconds(1);
        co_await suite.request.GetText(check.address, check.query, 60);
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
