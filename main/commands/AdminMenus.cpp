// The menus that only administrators see.

#include "main/commands/Lines.h"
#include "main/commands/Menus.h"
#include "main/handover/SaveFiles.h"
#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "shared/stock/Scripts.h"

using desktop::MenuLines;

namespace {

Task<void> trackCalls(Program& program)
{
    if (program.suite.config.RefreshON)
        SaveFiles(program);
    return BrackmoorB::CallTracker(program);
}

/// mc.txt is a saved page of Moneycontrol, whose stocks are told by their last price.
void learnMoneycontrolIds(Program& program)
{
    const std::string& folder = program.suite.root;
    std::vector<std::string> learnt;
    std::string id;
    for (const std::string& line : files::lines(folder + "mc.txt", files::EmptyLines::stop)) {
        const std::string_view value = text::piece(line, ':', 1);
        if (Common::ContainsText(line, "id:"))
            id = value;
        if (Common::ContainsText(line, "id:") || Common::ContainsText(line, "shortname:") ||
            !Common::ContainsText(line, "lastvalue:"))
            continue;
        const double price = text::leadingNumber(value);
        for (Script& stock : program.scripts) {
            if (price > 0 && stock.Price == price) {
                stock.MCId = id;
                learnt.push_back(stock.iName + "=" + id);
                break;
            }
        }
    }
    files::replaceLines(folder + "mc2.txt", learnt);
    program.watch().ShowMessage(std::to_string(learnt.size()) + " Moneycontrol ids written to mc2.txt");
}

}

MenuLines adminMenu(Program& program)
{
    return {
        {0, "mnuAdmin", "Admin", forAdministrators(program)},
        {1, "mnuDailyUpdate", "1.  Daily - Update", starts(program, BrackmoorB::DailyUpdate)},
        {1, "mnuEmailCompanion", "2.  Email - Compaigns", starts(program, BrackmoorB::EmailCompanion)},
        {1, "mnuEQLocalData", "3.  View - Local Data", forSelected(program, "EQDAY")},
        {1, "mnuNewFiles", "4.  Files Manager", starts(program, BrackmoorB::NewFiles)},
        placeFor("mnuDownloadAdminExe"),
    };
}

MenuLines admin2Menu(Program& program)
{
    return {
        {0, "mnuAdmin2", "Admin2", forAdministrators(program)},
        {1, "mnuSettingsTable", "Settings", starts(program, BrackmoorB::SettingsTable)},
        {1, "mnuUsers", "Users", starts(program, BrackmoorB::UsersTable)},
        {1, "mnuLog500", "Log - 500", starts(program, BrackmoorB::Log, "500")},
        {1, "frmQueryAnalyzer", "Query Analyzer", starts(program, BrackmoorB::QueryAnalyzer)},
        {1, "mnuAdminEQTable", "EQ Table", forSelected(program, "EQDAY")},
        separator(),
        placeFor("mnuAdminDeleteStockFromFiles123"),
        separator(),
        placeFor("mnuUnitTest"),
        {1, "mnuStartLogging", "Logging - ON", [&] { learnMoneycontrolIds(program); }},
        {1, "mnuExtraAdmin2", "Call - Tracker", [&] { return trackCalls(program); }},
        placeFor("mnuAdmin2GetPrices"),
    };
}
