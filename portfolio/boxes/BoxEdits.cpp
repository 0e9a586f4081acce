// The commands of the portfolio window that change trades and boxes. Each keeps the ids or names that it works on
// before its first question, since the lists may be filled anew while the question is open.

#include "platform/desktop/Strings.h"
#include "portfolio/boxes/frmBox.h"
#include "portfolio/boxes/frmBoxList.h"
#include "portfolio/paper/frmPaper.h"
#include "portfolio/positions/frmPosition.h"
#include "portfolio/store/Names.h"
#include "shared/settings/Suite.h"

namespace portfolio {

namespace {

constexpr int shortestBoxName = 6, longestBoxName = 60;
constexpr auto careful = Suite::Enter::no;

}

// --- Trades

Task<void> frmBox::newPositionLikeCurrent()
{
    const Position* current = m_trades.current();
    return current ? NewPosition(current->iname, current->LTP) : NewPosition("", 0);
}

Task<void> frmBox::NewPosition(std::string name, double price)
{
    const std::int64_t pid = m_groups.currentBox();
    std::optional<trade> position = co_await askPosition(m_suite, this, newTrade(m_suite, name, price));
    if (!position)
        co_return;
    if (position->status == trade::paper) {
        database().UpdatePaperTrade(*position);
        if (m_paper)
            m_paper->FillList();
        StatusText(position->iname + " added to Paper Trades");
    } else {
        position->Pid = pid;
        database().addPosition(*position);
    }
    m_suite.common.WriteIniValue("Box.Account", position->account, "Settings");
    LoadAccountsMenu();
    refreshLists();
}

Task<void> frmBox::editTrade()
{
    if (m_groupByName || m_rowsAreGrouped)
        co_return co_await m_suite.tell("Please remove consolidated mode and try again.");
    const trade read = database().GetTrade(currentTrade().iD);
    const std::optional<trade> edited = co_await askPosition(m_suite, this, read);
    const bool refused = edited && !database().editTrade(read, *edited);
    LoadAccountsMenu();
    refreshLists();
    m_trades.select(read.iD);
    if (refused)
        co_await m_suite.tell(changedMeanwhile);
}

Task<void> frmBox::deleteTrades()
{
    if (m_groups.view() != ViewBy::names)
        co_return co_await m_suite.tell("Please View By Name and try again");
    if (!isOnName())
        co_return co_await m_suite.tell("Please select the stock name and try again");
    const Ids ids = m_trades.selectedIds();
    if (!co_await m_suite.confirm(
            "Are you sure you want to delete selected trades for " + m_groups.currentText() + " ?", careful))
        co_return;
    database().deleteTrades(ids);
    refreshLists();
}

Task<void> frmBox::moveIn()
{
    const bool grouped = m_rowsAreGrouped;
    const Ids ids = m_trades.selectedIds();
    const Names names = selectedNames();
    const std::int64_t from = m_groups.isOnGroup() ? m_groups.currentBox() : -1; // "ALL" is no box
    if (grouped && !co_await m_suite.confirm("Are you sure you want to move all selected stocks from this Box?"))
        co_return;
    if (ids.empty())
        co_return co_await m_suite.tell("Please select stock to move.");

    frmBoxList picker;
    picker.LoadList(database().boxes());
    co_await picker.showDialog(this);
    const std::optional<BoxEntry> to = picker.picked();
    if (!to || !co_await m_suite.confirm("Are you sure you want to move selected stocks in " + to->name))
        co_return;
    const int moved = grouped ? database().moveTrades(names, from, to->pid) : database().moveTrades(ids, to->pid);
    refreshLists();
    if (moved == 0)
        co_await m_suite.tell(grouped && from < 0 ? "Nothing was moved. Please select the Box to move from."
                                                  : "Nothing was moved.");
}

Task<void> frmBox::renameStock()
{
    const std::string old = m_tools.stock();
    if (old.empty())
        co_return co_await m_suite.tell("Please select the stock from list");
    const std::string name = co_await ask("Update for " + old, old);
    if (name.empty() ||
        !co_await m_suite.confirm("Are you sure you want to change name for " + old + " to " + name + "?"))
        co_return;
    database().renameStock(old, name);
    if (text::equalNoCase(m_filters.stock, old))
        m_filters.stock = name;
    refreshLists();
    StatusText("Name chnages to " + name);
}

// --- Boxes

Task<std::string> frmBox::askBoxName(std::string prompt, std::string proposal)
{
    co_return desktop::utf8(desktop::qt(co_await ask(prompt, proposal)).toUpper().left(longestBoxName));
}

Task<void> frmBox::newBox()
{
    const std::string name = co_await askBoxName("Enter Box Name (60 Characters)", "");
    if (name.empty())
        co_return;
    if (characters(name) < shortestBoxName)
        co_return co_await m_suite.tell("Please enter Name more than 5 characters");
    database().addBox(name);
    PopulateBoxList();
}

Task<void> frmBox::editBoxName()
{
    const std::int64_t pid = m_groups.currentBox();
    if (pid <= 0)
        co_return;
    const std::string old = m_groups.currentText();
    const std::string name = co_await askBoxName("Edit Box Name (60 Characters)", old);
    if (name.empty() || !co_await m_suite.confirm("Are you sure you want to rename " + old + " to " + name + "?"))
        co_return;
    database().renameBox(pid, name);
    PopulateBoxList();
}

Task<void> frmBox::deleteBox()
{
    const std::int64_t pid = m_groups.currentBox();
    if (pid <= 0)
        co_return;
    const bool holdsTrades = database().holdsTrades(pid);
    if (holdsTrades && !co_await m_suite.confirm("There are stocks into this Box. \n"
                                                 "This action will delete all trades under this Box.\n"
                                                 "Are you sure you want to continue?"))
        co_return;
    const std::string question = "Are you sure you want to delete selected Box?";
    if (!co_await m_suite.confirm(question, careful) ||
        !co_await m_suite.confirm("Please Confirm Again. " + question, careful))
        co_return;
    database().deleteBox(pid);
    rebuildBoxList();
}

}
