#include "main/views/CustomView.h"

#include <QScopeGuard>

#include "main/Program.h"
#include "main/filters/Filters.h"
#include "main/handover/SaveFiles.h"
#include "main/hooks/Hooks.h"
#include "main/replay/Replay.h"
#include "main/views/frmMiTupka.h"
#include "shared/settings/Suite.h"

namespace {

using OpenWindow = desktop::WindowRef<frmMiTupka>;

void open(Program& program, OpenWindow& open)
{
    if (open)
        return open->toFront();
    SaveFiles(program);
    program.watch().ShowMessage("Loading TUPKA...");
    const OpenWindow window = desktop::makeWindow<frmMiTupka>(program);
    QScopeGuard halfBuilt([&] { window->unload(); });
    window->OpenFirst();
    window->copyStatus();
    window->ApplyFilter();
    halfBuilt.dismiss();
    open = window;
    open->toFront();
    program.watch().ShowMessage("Ready...");
    program.suite.common.PostServerLog("TUPKA - File Open", 2);
}

}

void plugInCustomView(Program& program)
{
    Hooks& hooks = program.hooks;
    auto window = std::make_shared<OpenWindow>();
    hooks.menus.add({{1, "mnuMiTupka", "TUPKA", "Ctrl+X", [&program, window] { open(program, *window); }}});

    hooks.refresh.customView = [window](const RefreshResult& result) {
        if (frmMiTupka* view = window->get()) {
            view->Update();
            view->SetDailyWeeklyAdvances(result.dailyAdvances, result.weeklyAdvances);
        }
    };
    hooks.replyRead.add([window](std::string message) {
        if (frmMiTupka* view = window->get()) {
            view->RefreshListItems();
            if (!message.empty())
                view->ShowMessage(message);
        }
    });
    hooks.clockShown.add([window](std::string time) {
        if (frmMiTupka* view = window->get()) {
            view->SetPanTime(time);
            view->showOldPrices();
        }
    });
    program.filters.onRowsChanged = [window] {
        if (frmMiTupka* view = window->get())
            view->ApplyFilter();
    };

    // The records are another day's: a value that a column kept from the old ones would pass for today's.
    auto anew = [window](void (frmMiTupka::*fill)()) {
        return [window, fill] {
            if (frmMiTupka* view = window->get()) {
                (view->*fill)();
                view->copyStatus();
            }
        };
    };
    hooks.opened.add(anew(&frmMiTupka::LoadViewAgain));
    hooks.newFiles.add(anew(&frmMiTupka::LoadViewAgain));
    program.replay.onSwitched = anew(&frmMiTupka::startAnew);
}
