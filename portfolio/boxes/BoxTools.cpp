// The portfolio window's housekeeping, the windows that it opens, and its commands to and from the main program.

#include "platform/desktop/Dialogs.h"
#include "platform/programs/Programs.h"
#include "portfolio/boxes/frmBox.h"
#include "portfolio/imports/frmImportManager.h"
#include "portfolio/paper/frmPaper.h"
#include "portfolio/trackers/frmTracker.h"
#include "shared/settings/Suite.h"

namespace portfolio {

using namespace std::chrono_literals;

Task<void> frmBox::openDatabase()
{
    const std::string path = co_await desktop::ShowFileDialog(this, {.title = "Zerodha File",
                                                                     .description = "Database File *.mdb",
                                                                     .pattern = "*.mdb",
                                                                     .name = m_suite.root,
                                                                     .extension = "mdb"});
    if (path.empty())
        co_return;
    box::needPortfolio(path);
    box(path).check({}); // An error keeps a file that can't be listed out of the settings.
    m_suite.common.StoreChoice("boxDB", path, "Settings");
    m_refresh.stop();
    DatabaseFile = path;
    m_filters.account.reset();
    lvP->clear();
    clearTradeList();
    showDatabase();
}

Task<void> frmBox::openImportManager()
{
    if (m_groups.currentBox() <= 0)
        co_return co_await m_suite.tell("Please select Box to import...");
    const auto window = desktop::makeWindow<frmImportManager>(m_session);
    window->DatabaseFile = DatabaseFile;
    window->BoxID = m_groups.currentBox();
    window->BoxName = m_groups.currentText();
    window->onStored = [self = desktop::WindowRef<frmBox>(this)] {
        if (!self)
            return;
        self->LoadAccountsMenu();
        self->refreshLists();
    };
    window->show();
}

void frmBox::openTracker()
{
    const auto window = desktop::makeWindow<frmTracker>(m_session, Tracker::portfolio);
    window->DatabaseFile = DatabaseFile;
    window->LoadMe();
}

void frmBox::openPaperTrades()
{
    if (!m_paper)
        m_paper = desktop::makeWindow<frmPaper>(m_session);
    m_paper->DatabaseFile = DatabaseFile;
    m_paper->LoadMe();
}

Task<void> frmBox::trackFromHere()
{
    const std::optional<int> point = co_await askTrackPoint();
    if (!point)
        co_return;
    if (!m_groups.isOnGroup() && !co_await fetchPrices())
        co_return;
    if (m_groups.isOnGroup()) // The user may have chosen a group while the quotes came.
        co_return co_await m_suite.tell("Please select All and try again");
    saveInTracker(*point, listedNames(), Tracker::portfolio);
}

void frmBox::rebuildStocksTable()
{
    database().rebuildStocksTable();
    StatusText("Stocks table rebuilded...");
}

Task<void> frmBox::buildCalendar()
{
    const std::optional<Moment> from = text::date(co_await ask("Enter From Date in YYYY-MM-DD format", "2015-01-01"));
    const std::optional<Moment> to = text::date(co_await ask("Enter To Date in YYYY-MM-DD format", "2022-12-31"));
    if (from && to && *from <= *to)
        database().rebuildCalendar(text::days(*from), text::days(*to));
    else
        co_await m_suite.tell("Please enter proper dates");
    StatusText("Ready...");
}

// --- The main program

Task<void> frmBox::addAlert()
{
    const std::string name = currentTrade().iname;
    if (!m_suite.siblings)
        throw Error(programs::nobodyAnswered, "Brackmoor is not running.");
    const std::string price = lv->current()->text(lv->column("enLTP"));
    return m_suite.siblings->execute("Brackmoor|DDELink",
                                     Common::command({"ALERT", name, price, "Box - Alert", "", ""}), 60s);
}

Task<void> frmBox::serveCommands()
{
    programs::Topic& topic = m_suite.siblings->serve("DDELink");
    for (;;)
        co_await tellingErrors(m_suite, "", LinkExecute(co_await topic.next()));
}

// BUY|name|price
Task<void> frmBox::LinkExecute(std::string command)
{
    const std::vector<std::string_view> fields = text::split(command, "|");
    if (fields.empty() || fields[0] != "BUY")
        co_return;
    if (fields.size() < 3)
        throw Error(errors::outOfRange, "The command is incomplete.");
    toFront(); // Else the dialog opens behind the main window.
    co_await NewPosition(std::string(text::trim(fields[1])), text::leadingNumber(fields[2]));
}

}
