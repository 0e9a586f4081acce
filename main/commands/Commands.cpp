#include "main/commands/Commands.h"

#include "main/commands/Lines.h"
#include "main/commands/Menus.h"
#include "main/handover/SaveFiles.h"
#include "main/hooks/Hooks.h"
#include "main/launcher/Charts.h"
#include "platform/desktop/Clipboard.h"
#include "shared/stock/Script.h"

namespace {

void copyStockList(Program& program)
{
    std::string names;
    for (const Script* stock : program.watch().rows())
        names += stock->iName + "\r\n";
    desktop::copyText(names);
}

}

void plugInCommands(Program& program)
{
    plugInHandOver(program);
    plugInCharts(program);
    plugInChartMenus(program);

    Hooks& hooks = program.hooks;
    for (auto menu : {fileLines, themeMenu, dbMenu, intraMenu, scanMenu, smartAlertsLines, historyMenu, linksMenu,
                      feedMenu, feederMenu, adminMenu, admin2Menu, helpMenu})
        hooks.menus.add(menu(program));
    hooks.menus.add({
        {1, "mnuCopyStockList", "Copy - Stock List", [&] { copyStockList(program); }},
        {1, "mnuDownLoadBhavCopyForMetaStock", "Download NSE BhavCopy....", starts(program, BrackmoorB::BhavCopy)},
    });

    hooks.words["SCANWENDLE"] = [&] { return ScanWendle(program); };
    hooks.words["OPENMESSAGES"] = [&] { return BrackmoorB::Messenger(program); };
    hooks.listKeys.push_back({'E', desktop::keys::ctrl, [&] { program.watch().runMenu("mnuEQLocalData"); }});
}

std::string joined(std::string_view address, std::string_view path)
{
    while (address.ends_with('/'))
        address.remove_suffix(1);
    return std::string(address) + "/" + std::string(path);
}
