#include "scanner/database/Commands.h"

#include "scanner/database/Build.h"
#include "scanner/database/Update.h"
#include "scanner/database/frmBuildOxa.h"
#include "scanner/database/frmSettingsB.h"
#include "scanner/loop/Progress.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

namespace scanner {

namespace {

const std::string sure = "Are you sure you want to continue?";
const std::string building = "Building Charts....";

/// True without a question when the ini file has no time under that key.
Task<bool> confirmAgain(Suite& suite, std::string_view key, std::string text)
{
    const std::int64_t last = DBIni(suite).number(key);
    if (last == 0)
        co_return true;
    const std::string when = text::format(Configuration::GetDate(last), "DD-MMM-YYYY hh:mm AMPM");
    co_return co_await suite.confirm(text + when + "\n" + sure);
}

Task<void> tellError(Suite& suite, std::string_view work, std::string error, std::string_view fullStop)
{
    suite.common.PostServerLog("zorv - " + std::string(work) + " - Error - " + error, 3);
    return suite.tell("Following Error occured during database update\n" + error +
                      "\n\nPlease try again Or Contact Author" + std::string(fullStop));
}

Task<void> tellBuildError(Suite& suite, const Build& build, const std::string& error)
{
    return tellError(suite, "BuildOxa", error + " (" + std::to_string(build.step()) + ")", ".");
}

/// An error without stocks, since work on none would look like work done.
void requireStocks(const Scripts& scripts)
{
    if (scripts.Count() == 0)
        throw Error(errors::fileNotFound, "There are no stocks. Please use 'Update Files' in Brackmoor.");
}

bool looksUpToDate(Suite& suite)
{
    const dfile index(suite, leadingIndex);
    const std::int64_t newest = DBIni(suite).number(barFrame(interval::daily).ending);
    return newest == suite.config.DOxa123Date1 && newest == dfile::LastUpdated(index.FilePathDOxa());
}

}

Task<void> DBSETTINGS(Suite& suite)
{
    frmSettingsB dialog(suite);
    co_await dialog.showDialog();
}

Task<void> UpdateDB(Suite& suite, Scripts& scripts)
{
    requireStocks(scripts);
    if (DBIni(suite).number(DBIni::confirmed) == 0)
        co_await DBSETTINGS(suite);
    if (!co_await confirmAgain(suite, DBIni::lastUpdated, "DB Updated on "))
        co_return;
    if (looksUpToDate(suite) && !co_await suite.confirm("Looks like DB is upto date. " + sure))
        co_return;

    Update update(suite, scripts);
    const Outcome outcome =
        co_await withProgress("Checking Db Versions.........", [&](Show show) { return update.run(show); });
    if (outcome.error)
        co_await tellError(suite, "UpdateDB", *outcome.error + " UDB(" + std::to_string(update.step()) + ")", "");
    else if (outcome.done)
        co_await tellFailures(suite, "DB updated", update.failures());
}

Task<void> DeleteDBAndTell(Suite& suite, std::string name)
{
    dfile(suite, name).DeleteDB();
    co_await suite.tell("DB Files for " + name + " has been deleted successfully");
}

Task<void> BuildOxa(Suite& suite, Scripts& scripts)
{
    requireStocks(scripts);
    if (!co_await confirmAgain(suite, DBIni::lastBuilt, "Last you build your Standard Chart on "))
        co_return;
    suite.common.PostServerLog("zorv - BuildOxa - Start", 3);

    Build build(suite, scripts);
    frmBuildOxa dialog(suite);
    co_await dialog.showDialog();
    if (!dialog.OKClicked)
        co_return;
    build.parameters = dialog.parameters();
    build.force = dialog.chkForce->Selected();
    if (build.force && build.parameters.AreBuildParams() &&
        !co_await suite.confirm("Are you sure to Force Build? Use this option only when Author suggested."))
        co_return;

    const Outcome outcome = co_await withProgress(building, [&](Show show) { return build.all(show); });
    if (outcome.error) {
        co_await tellBuildError(suite, build, *outcome.error);
    } else if (outcome.done && build.deletedCache()) {
        suite.common.PostServerLog("zorv - BuildOxa - End - ChartFile Deleted", 3);
        co_await suite.tell("Standard Charts Build Successfully but few Chart File deleted becaue their data file was "
                            "missing.\n\nPlease Update DB and Build Standard Chart again.");
    } else if (outcome.done) {
        suite.common.PostServerLog("zorv - BuildOxa - End", 3);
        co_await suite.tell("Charts Build Successfully !!!");
    }
}

Task<void> BuildOxa2(Suite& suite, Scripts& scripts, int number)
{
    requireStocks(scripts);
    Build build(suite, scripts);
    const auto* found = std::ranges::find(databaseFrames, number, &BarFrame::number);
    const BarFrame* frame = found == std::end(databaseFrames) ? nullptr : found;
    if (frame && DBIni(suite).builds(*frame) && !build.wants(*frame))
        co_return;

    // The windows of five builds stand above that of the update, and none covers another.
    constexpr int windowHeight = 1260;
    const int aboveBottom = usualHeight + (frame ? number : 1) * windowHeight;
    const Outcome outcome = co_await withProgress(
        building, [&](Show show) { return build.one(frame, show); }, aboveBottom);
    if (outcome.error)
        co_await tellBuildError(suite, build, *outcome.error);
}

}
