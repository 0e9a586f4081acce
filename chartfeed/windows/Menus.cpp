// The feed window's pop-up menus, and the editing of the snapshot window's list.

#include "chartfeed/feeds/Commands.h"
#include "chartfeed/windows/frmFeed.h"
#include "chartfeed/windows/frmSelectList.h"
#include "platform/desktop/Menu.h"

using desktop::ListRow;
using desktop::MenuLine;
using desktop::MenuLines;

namespace chartfeed {

namespace {

constexpr int noticeSeconds = 20;

Task<void> showHelp(Session& session)
{
    co_await session.suite.common.ShowWebPage(session.config.WebUrl().append(session.kind.helpPage),
                                              "Brackmoor - AmiBroker Feed Help", 8000, 16000);
    session.log("Help", 5);
}

}

MenuLines frmFeed::fileMenu()
{
    const MenuLine separator{1, "", "-"};
    const desktop::MenuState connected{.enabled = [this] { return session.ABConnected; }};
    // An entry for the current stock. Without one it must not run: no name means all stocks.
    const auto ofStock = [this](std::string without, std::string ending) {
        return desktop::MenuState{.enabled = [this] { return session.ABConnected && lv->current(); },
                                  .caption =
                                      [=, this] {
                                          const std::string name = text::replace(m_tools.stock(), "&", "&&");
                                          return "Delete - " + (name.empty() ? without : name + " ") + ending;
                                      }};
    };
    const auto deleteCandles = [this](std::string name) {
        run(DeleteLastCandles(session, std::move(name), m_feeds->isFeeding()));
    };

    MenuLines lines{{0, "mnuFile", ""}};
    const auto add = [&](const MenuLines& group) {
        lines.insert(lines.end(), group.begin(), group.end());
        lines.push_back(separator);
    };
    if (session.is(Feed::minute)) {
        add({{1, "mnuRemoveLastCancle", "Delete - Last Candle", [=] { deleteCandles(""); }, connected}});
        add({{1, "mnuUncheckAll", "Uncheck - All", [this] { checkOnly(nullptr); }}});
        add({{1, "mnuCheckFavorites", "Check - Favorite Stocks", [this] { checkOnly(&Script::inFavorite); }},
             {1, "mnuCheckNifty", "Check - Nifty Stocks", [this] { checkOnly(&Script::inNifty); }}});
    } else {
        add({{1, "mnuRemoveLastCancle", "Delete - ALL Last Candles", [=] { deleteCandles(""); }, connected},
             {1, "mnuDeleteLastCandleStock", "Delete - Last Candle", [=, this] { deleteCandles(m_tools.stock()); },
              ofStock("", "Last Candle")}});
        add({{1, "mnuDeleteStock", "Delete - Stock In Amibroker",
              [this] { run(DeleteStock(session, m_tools.stock())); }, ofStock("Stock ", "In Amibroker")}});
    }
    if (session.is(Feed::snapshot))
        add({{1, "mnuUpdateClosePrice", "Adjust - Last Day High, Low && Close",
              [this] { run(UpdateClosePrices(session, Asking::first)); }, connected}});
    lines.push_back({1, "mnuHelp", "Help", [this] { return showHelp(session); }});
    return lines;
}

void frmFeed::checkOnly(Pick pick)
{
    for (ListRow& row : lv->rows())
        row.setChecked(pick && session.scripts.Exists(row.key()) && pick(session.scripts.Item(row.key())));
}

// --- The snapshot window's list

MenuLines frmFeed::listMenus()
{
    const auto addFavorites = [this] {
        session.scripts.LoadFiles(); // with those that the main program got meanwhile
        addAll(&Script::inFavorite, "All Favorite Stocks added");
    };
    return {
        {0, "mnuAddStocks", ""},
        {1, "mnuAddSelected", "Select && Add", [this] { run(SelectAndAdd()); }},
        {1, "", "-"},
        {1, "mnuAddAllStocks", "All Stocks",
         [this] { addAll([](const Script&) { return true; }, "All Scripts added"); }},
        {1, "", "-"},
        {1, "mnuAddNiftyStocksOnly", "All Nifty Stocks",
         [this] { addAll(&Script::inNifty, "All Nifty Stocks added"); }},
        {1, "", "-"},
        {1, "mnuAddFavoriteStocksOnly", "All My Favorites", addFavorites},
        {0, "mnuRemoveStocks", ""},
        {1, "mnuRemoveOnlySelected", "Selected Stocks", [this] { run(RemoveSelected()); }},
        {1, "", "-"},
        {1, "mnuRemoveAllStocks", "All Stocks", [this] { run(removeAll()); }},
    };
}

void frmFeed::offerAdding()
{
    if (session.scripts.Count() == lv->count())
        run(session.suite.tell("All stocks already added in list.", noticeSeconds));
    else
        menus().popup("mnuAddStocks");
}

void frmFeed::addAll(Pick pick, std::string_view done)
{
    const int before = lv->count();
    {
        const desktop::ListView::Filling filling(*lv);
        for (const Script& record : session.scripts)
            if (pick(record) && !lv->find(record.iName))
                lv->add(record.iName, record.iName);
    }
    if (lv->count() == before)
        return;
    session.ShowMessage(done);
    saveAndFillNew();
}

Task<void> frmFeed::SelectAndAdd()
{
    frmSelectList picker(session.suite);
    picker.LoadStockList(session.scripts, m_feedList);
    co_await picker.showDialog(this);
    if (picker.OKPressed)
        for (const std::string& name : picker.lv->names(NameList::isMarked))
            lv->add(name, name);
    if (lv->count() > 0 && *session.status == emptyListText)
        session.ShowMessage("Ready...");
    saveAndFillNew();
}

void frmFeed::saveAndFillNew()
{
    m_feedList.SaveFeedList(session.config, lv->names());
    if (session.cmdBackFillAll.running)
        run(m_feeds->backfill.fillNewStocks());
}

Task<void> frmFeed::RemoveSelected()
{
    if (!co_await session.suite.confirm("Are you sure you want to remove selected (Blue) stocks from List?"))
        co_return;
    const std::vector<std::string> marked = lv->names(NameList::isMarked);
    for (const std::string& name : marked) {
        session.LiveBarsByName.erase(name);
        lv->remove(*lv->find(name));
    }
    if (marked.empty())
        co_await session.suite.tell(
            "No Stocks selected to remove. Click on Stock name to select Or deselect if selected", noticeSeconds);
    else
        m_feedList.SaveFeedList(session.config, lv->names());
    session.ShowMessage("Ready...");
}

Task<void> frmFeed::removeAll()
{
    if (lv->count() > 0) {
        if (session.cmdBackFillAll.running || session.cmdStartFeed.running)
            co_return co_await session.suite.tell("Please stop the feed and try again");
        if (!co_await session.suite.confirm("Are you sure you want to remove all stocks from feed?"))
            co_return;
        lv->clear();
        session.LiveBarsByName.clear();
    }
    m_feedList.SaveFeedList(session.config, {});
    session.ShowMessage("All Scripts removed...");
}

}
