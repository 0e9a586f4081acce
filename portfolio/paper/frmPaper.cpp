#include "portfolio/paper/frmPaper.h"

#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "portfolio/positions/frmPosition.h"
#include "shared/settings/Suite.h"
#include "shared/stock/OutsideQuotes.h"

namespace portfolio {

using namespace std::chrono_literals;

namespace {

constexpr std::string_view stamp = "dd-MMM-YYYY hh:mm:ss";

}

frmPaper::frmPaper(Session& session)
    : ListWindow(session, "frmPaper"), Timer1(m_suite.clock, [this] { startRefresh([this] { return tick(); }); })
{
    setCaption("Paper Trades");
}

void frmPaper::LoadMe()
{
    showEachDay([this] { fillFromCache(); });
}

void frmPaper::onLoad()
{
    m_tools.fillWindow();
    statusBar().addPanel({.stretches = true});
    menus().add(m_tasks, fileMenu());
    addStockHandling([this] { return UpdateUsingYahoo(); });
    placeAtFirst(18'500, 7000);
    m_tools.loadLayout();
}

desktop::MenuLines frmPaper::fileMenu()
{
    const auto postUrl = [this] { return run([this] { return registerUrl(listedNames(), "paper.txt"); }); };
    return {
        {0, "mnuFile", "&File"},
        {1, "mnuNew", "New", does(&frmPaper::NewPaperTrade)},
        {1, "mnuEdit", "Edit", does(&frmPaper::editTrade)},
        {1, "mnnuDelete", "Delete", does(&frmPaper::deleteTrades)},
        {1, "", "-"},
        {1, "mnuGroupByName", "Group By Name", "Ctrl+G", does(&frmPaper::toggleGroupByName), ticked(m_groupByName)},
        {1, "", "-"},
        {1, "mnuRefresh", "Refresh", "Ctrl+R", [this] { startRefresh([this] { return UpdateUsingYahoo(); }); }},
        {1, "", "-"},
        {1, "mnuRefreshStart", "Refresh - Start", [this] { Timer1.start(30s); }, ticked(Timer1)},
        {1, "mnuRefrestStop", "Refresh - Stop", [this] { Timer1.stop(); }},
        {1, "", "-"},
        {1, "mnuRegisterUrl", "Register - Url", postUrl},
        {1, "", "-"},
        {1, "mnuFontAndColors", "Font && Colors", [this] { return m_tools.editColors(); }},
        {1, "", "-"},
        {1, "mnuExit", "E&xit", [this] { unload(); }},
    };
}

// --- Rows

void frmPaper::FillList()
{
    std::vector<Position> positions;
    for (trade& stored : m_groupByName ? database().GetConsolidatedPaperList() : database().GetPaperList())
        positions.emplace_back(std::move(stored));
    // Sorts the list at the end of this function, when the rows have their quotes.
    desktop::ListView::Filling filling(*lv);
    m_trades.show(std::move(positions), today());
    showQuotes();
}

void frmPaper::showQuotes()
{
    for (Position& position : m_trades.positions()) {
        const auto quote = m_quotes.find(position.iname);
        if (quote == m_quotes.end())
            continue;
        position.setQuote(quote->second);
        if (position.GainPerc() > 0 && position.dayGainPerc() > position.GainPerc())
            position.mark = Position::Mark::blue; // The trade has come into gain today.
    }
    lv->refresh();
}

void frmPaper::fillFromCache()
{
    m_quotes = m_session.quotes.cached(QuoteCache::paper);
    FillList();
    showTime(stamp, m_session.quotes.cachedAt(QuoteCache::paper));
}

void frmPaper::toggleGroupByName()
{
    m_groupByName = !m_groupByName;
    fillFromCache();
}

Task<void> frmPaper::UpdateUsingYahoo()
{
    std::optional<Quotes> quotes = co_await fetchQuotes(listedNames(), QuoteCache::paper);
    if (!quotes)
        co_return;
    m_quotes = std::move(*quotes);
    showQuotes();
    showTime(stamp, m_session.quotes.cachedAt(QuoteCache::paper));
}

Task<void> frmPaper::UpdateUsingTickSource()
{
    co_await m_trades.updateEach(m_session.sibling.scripts, quotes::indexOrRediff,
                                 [this](std::string_view step) { StatusText(step); });
    StatusText("Last Refreshed: " + text::format(m_suite.marketTime.now(), "hh:mm:ss"));
}

Task<void> frmPaper::tick()
{
    if (co_await isMarketOpen(Timer1, "Refresh"))
        co_await UpdateUsingYahoo();
}

// --- Commands

Task<void> frmPaper::NewPaperTrade()
{
    const std::optional<trade> position = co_await askPosition(m_suite, this, newTrade(m_suite, "", 0));
    if (!position)
        co_return;
    const std::int64_t id = database().UpdatePaperTrade(*position);
    FillList();
    m_trades.select(id);
}

Task<void> frmPaper::editTrade()
{
    if (m_groupByName)
        co_return co_await m_suite.tell("Please remove consolidated mode and try again.");
    if (!m_trades.current())
        co_return co_await m_suite.tell("Please select the stock from list");
    trade read = database().GetPaperTrade(m_trades.current()->iD);
    if (const auto quote = m_quotes.find(read.iname); quote != m_quotes.end())
        read.LTP = quote->second.price;
    const std::optional<trade> edited = co_await askPosition(m_suite, this, read);
    if (!edited)
        co_return;
    const bool stored = database().editPaperTrade(read, *edited);
    FillList();
    m_trades.select(read.iD);
    if (!stored)
        co_await m_suite.tell(changedMeanwhile);
}

Task<void> frmPaper::deleteTrades()
{
    const bool byName = m_groupByName;
    const Names names = selectedNames();
    const Ids ids = m_trades.selectedIds();
    if (names.empty())
        co_return;
    if (byName && !co_await m_suite.confirm("It's in Group By mode. This will delete all " + text::join(names, ", ") +
                                            " trades from Box\nAre you sure you want to continue?"))
        co_return;
    if (!co_await m_suite.confirm("Are you sure you want to delete selected trades?", Suite::Enter::no) ||
        !co_await m_suite.common.ShowMsgBox(
            "Please select Commit to save the changes Or Rollback to revert the changes", Common::twoButtons, "Commit",
            "Rollback"))
        co_return;
    if (byName)
        database().deletePaperTrades(names);
    else
        database().deletePaperTrades(ids);
    FillList();
}

}
