#include "portfolio/boxes/frmBox.h"

#include <QGuiApplication>
#include <QHBoxLayout>
#include <filesystem>

#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "platform/programs/Programs.h"
#include "shared/settings/Suite.h"
#include "shared/windows/list/ColumnProfile.h"
#include "shared/windows/list/ColumnWidths.h"

namespace portfolio {

using desktop::Key;
using desktop::ListRow;
using desktop::ListView;
namespace keys = desktop::keys;

namespace {

constexpr const char* groupSection = "frmBox.lvP";
constexpr double widthStep = 20;
constexpr double narrowest = 300, widest = 30'000;

}

frmBox::frmBox(Session& session)
    : ListWindow(session, "frmBox"), Timer1(m_suite.clock, [this] { startRefresh([this] { return tick(); }); })
{
    setCaption("Brackmoor - Box");
}

void frmBox::LoadMe()
{
    showEachDay([this] {
        showDatabase();
        if (m_period)
            filterPeriod(*m_period); // "Today" is another day by now.
        else
            RefreshTradeList();
    });
    if (m_suite.siblings)
        m_link.start(serveCommands());
}

void frmBox::onLoad()
{
    auto* layout = new QHBoxLayout(body());
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(3);
    layout->addWidget(lvP);
    layout->addWidget(lv);

    const Common& common = m_suite.common;
    FilterDays = text::whole(text::number(common.ReadIniValue("filterDays", "Settings")).value_or(3));
    setGroupWidth(text::number(common.ReadIniValue("box.lvpWidth", "Settings")).value_or(6000));
    statusBar().addPanel({.width = m_groupWidth - 30});
    statusBar().addPanel({.stretches = true});
    for (const desktop::MenuLines& lines : {fileMenus(), viewMenus(), stockMenus(), toolsMenu(), rightClickMenu()})
        menus().add(m_tasks, lines);

    applyColors();
    m_tools.onColorsChanged = [this] {
        applyColors();
        PopulateBoxList();
    };
    handleGroupList();
    handleTradeList();
    placeAtFirst(22'000, 9000);
    m_tools.loadLayout();
    if (IsSaved(m_suite, {groupSection}))
        ApplyColumnProfile(m_suite, {groupSection}, *lvP);
}

void frmBox::onUnload()
{
    Timer1.stop();
    m_link.stop();
    // A tracker may keep this program running but can't take purchases, so the next start of the program does.
    if (m_suite.siblings)
        m_suite.siblings->leave();
    ListWindow::onUnload();
    SaveColumnProfile(m_suite, {groupSection}, *lvP);
}

void frmBox::onKeyDown(Key& key)
{
    if (key.is(keys::escape)) {
        key.handled = true;
        menus()("mnuFilterRemove").click();
    }
}

void frmBox::handleGroupList()
{
    const auto choose = does(&frmBox::chooseGroup);
    lvP->onCurrent = [this, choose](ListRow&) {
        m_chosenByPress = QGuiApplication::mouseButtons() != Qt::NoButton;
        m_tasks.start(choose());
    };
    lvP->onMouseDown = [this, choose](const ListRow* row) {
        if (!std::exchange(m_chosenByPress, false) && row)
            m_tasks.start(choose());
    };
    lvP->onKeyDown = [this](Key& key) {
        if (key.code == keys::space) {
            key.handled = true;
            startRefresh([this] { return UpdateUsingYahoo2(true); });
        }
    };
}

void frmBox::handleTradeList()
{
    lv->onRightClick = [this] { menus().popup("mnuRightClick"); };
    lv->onDoubleClick = [this](ListRow&, int) { m_tasks.start(does(&frmBox::doubleClick)()); };
    lv->onKeyDown = [this](Key& key) {
        if (key.code == keys::space) {
            key.handled = true;
            updateEquities();
        } else if ((key.is(keys::equals, keys::ctrl) || key.is(keys::minus, keys::ctrl)) && !lvP->isHidden()) {
            key.handled = true;
            setGroupWidth(m_groupWidth + (key.code == keys::equals ? widthStep : -widthStep));
        }
        m_tools.listKey(key);
    };
}

void frmBox::applyColors()
{
    lvP->setLook(lv->look());
}

void frmBox::setGroupWidth(double twips)
{
    m_groupWidth = std::clamp(twips, narrowest, widest);
    lvP->setFixedWidth(desktop::pixels(m_groupWidth));
    m_suite.common.WriteIniValue("box.lvpWidth", text::fromNumber(m_groupWidth), "Settings");
}

// --- Filling. A list is touched only once its rows were read, so an error leaves it as it was.

void frmBox::showDatabase()
{
    PopulateBoxList();
    LoadAccountsMenu();
    setCaption("Brackmoor - Box - " + std::filesystem::path(DatabaseFile).filename().string());
    const std::optional<Moment> stored = storedAt();
    if (holdsPricesOf(stored))
        showTime(stamp, stored);
    else
        StatusText("");
}

void frmBox::PopulateBoxList()
{
    m_groups.show(database().GetGroups(m_groups.view(), m_filters.condition(today()).also("status > 0")));
}

/// Fills the left list from scratch, which also removes the rows of groups that are gone.
void frmBox::rebuildBoxList()
{
    const ListRow* current = lvP->current();
    const std::string key = current ? current->key() : "";
    {
        ListView::Filling filling(*lvP);
        lvP->clear();
        PopulateBoxList();
    }
    if (!lvP->find(key))
        RefreshTradeList();
}

void frmBox::fillTradeList(bool byName)
{
    Condition where = m_filters.condition(today()).also(m_groups.condition());
    if (!m_filters.stock.empty() && !isOnName())
        where.also("t.iname = ?", {m_filters.stock});
    const bool grouped = byName && !isOnName();

    box db = database();
    std::vector<trade> trades = grouped ? db.GetConsolidatedList(where) : db.GetList(where);
    const ByName<PriceRange> HighLowPrices = db.GetMaxMinList();
    const Quotes lastQuotes = m_session.quotes.cached(QuoteCache::boxes);
    std::vector<Position> positions;
    positions.reserve(trades.size());
    for (trade& stored : trades) {
        Position& position = positions.emplace_back(std::move(stored));
        if (const auto range = HighLowPrices.find(position.iname); range != HighLowPrices.end())
            position.range = range->second;
        // The database has the day's change as a rounded percentage only; the quote that it came from has the amount.
        if (const auto found = lastQuotes.find(position.iname); found != lastQuotes.end()) {
            const Quote& quote = found->second;
            if (quote.price == position.LTP && quote.changePerc == position.ldcPerc)
                position.dayGain = position.quantity * quote.change;
        }
    }
    m_rowsAreGrouped = grouped;
    // First, since `show` may sort by the day's gain.
    findLastDay(positions, db.lastPriceDay(), m_suite.config);
    m_trades.show(std::move(positions), today());
    widenColumn(*lv, lv->column("enAccount"));
    showPannel();
}

void frmBox::clearTradeList()
{
    m_rowsAreGrouped = false;
    m_trades.show({}, today());
    showPannel();
}

void frmBox::refreshLists()
{
    PopulateBoxList();
    RefreshTradeList();
}

void frmBox::showPannel()
{
    statusBar().setText(2, summaryOf(m_trades.positions()));
}

void frmBox::SelectView(ViewBy view)
{
    m_groups.setView(view);
    clearTradeList();
    PopulateBoxList();
}

/// Groups the trades by name where single rows would be too many: for a year, and for "ALL" of any view but the boxes.
void frmBox::chooseGroup()
{
    const ViewBy view = m_groups.view();
    fillTradeList(m_groupByName || view == ViewBy::years || (view != ViewBy::boxes && !m_groups.isOnGroup()));
}

const Position& frmBox::currentTrade() const
{
    if (!m_trades.current())
        throw Error(errors::invalidArgument, "Please select the stock from list");
    return *m_trades.current();
}

}
