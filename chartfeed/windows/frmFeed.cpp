#include "chartfeed/windows/frmFeed.h"

#include <QBoxLayout>
#include <QLabel>
#include <QRadioButton>
#include <QScopeGuard>

#include "chartfeed/feeds/Commands.h"
#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Ink.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "platform/desktop/Strings.h"
#include "shared/settings/TellingErrors.h"
#include "shared/windows/start/Sibling.h"

using desktop::ListRow;
using desktop::qt;

namespace chartfeed {

namespace {

constexpr int columnWidth = 220; // pixels, of the buttons

desktop::Color colorOf(Tone tone)
{
    if (tone == Tone::running)
        return desktop::rgb(0, 0, 255);
    return tone == Tone::error ? desktop::rgb(255, 0, 0) : desktop::noColor;
}

}

// --- Opening

frmFeed::frmFeed(start::Sibling& sibling, const Kind& kind)
    : session(sibling.suite, sibling.scripts, kind), m_sibling(sibling),
      m_tools(sibling.suite, *this, *lv, NameList::colorsOf, HeaderRule::none)
{
    lv->setParent(body());
}

Task<void> frmFeed::open(start::Sibling& sibling, const Kind& kind)
{
    const auto window = desktop::makeWindow<frmFeed>(sibling, kind);
    QScopeGuard halfLoaded([&] { // after an error, or when this task is ended
        if (window) {
            window->m_feeds.reset();
            window->unload();
        }
    });
    co_await window->LoadMe();
    halfLoaded.dismiss();
    window->toFront();
}

Task<void> frmFeed::LoadMe()
{
    const auto loading = session.suite.common.ShowLoading("Loading - Brackmoor AmiBroker");
    load();
    if (session.is(Feed::snapshot))
        m_feedList.read(session.config);
    {
        const desktop::ListView::Filling filling(*lv);
        for (const Script& record : session.scripts)
            if (!session.is(Feed::snapshot) || m_feedList.contains(record.iName))
                lv->add(record.iName, record.iName);
    }
    co_await m_feeds->LoadMe(loading.get());
    for (QWidget* control : m_needBroker)
        control->setEnabled(session.ABConnected);
}

void frmFeed::onLoad()
{
    setCaption(session.kind.caption);
    Width(7200);
    Height(7500);
    centerOnScreen();
    setUpList();

    auto* column = new QVBoxLayout;
    column->setSpacing(8);
    column->addStrut(columnWidth);
    addControls(*column);
    auto* sides = new QHBoxLayout(body());
    sides->setContentsMargins(12, 12, 12, 12);
    sides->setSpacing(12);
    sides->addWidget(lv, 1);
    sides->addLayout(column);

    statusBar().addPanel({.stretches = true});
    session.status.showBy([this](const std::string& text) {
        statusBar().setText(1, text);
        statusBar().setPanelToolTip(1, text); // An error is longer than the bar.
    });
    menus().add(m_tasks, fileMenu());
    if (session.is(Feed::snapshot))
        menus().add(m_tasks, listMenus());
    menus().add(m_tasks, m_tools.rightClickMenu(m_sibling.actions));
}

void frmFeed::setUpList()
{
    lv->setCheckBoxes(session.is(Feed::minute));
    lv->onDoubleClick = [this](ListRow&, int) { openStock(); };
    if (session.is(Feed::snapshot)) {
        m_tools.onColorsChanged = [this] { lv->markOnClick(m_tools.colors().BlueColor, desktop::noColor); };
        m_tools.onColorsChanged();
    }
    if (!session.is(Feed::minute))
        lv->onHeaderClick = [this](int column) {
            lv->sort(column, desktop::SortOrder::ascending, desktop::SortBy::text);
            lv->stopSorting(); // Stocks that are added later go to the end.
        };

    session.listed = [this](Listed which) {
        return lv->names([which](const ListRow& row) { return which == Listed::all || row.checked(); });
    };
    session.markFilled = [this](const std::string& name, bool filled) {
        if (ListRow* row = lv->find(name); row && !NameList::isMarked(*row))
            row->setRowColor(filled ? desktop::noColor : grey);
    };
}

// --- The controls

void frmFeed::addControls(QBoxLayout& column)
{
    if (session.is(Feed::snapshot)) {
        auto* row = new QHBoxLayout;
        addButton(*row, "Add", [this] { offerAdding(); });
        addButton(*row, "Remove", [this] { menus().popup("mnuRemoveStocks"); });
        column.addLayout(row);
        column.addSpacing(12);
    }
    if (session.is(Feed::day)) {
        column.addWidget(new QLabel(QStringLiteral("Minimum Day Interval")));
    } else {
        addButton(column, session.cmdStartFeed, &Feeds::clickStartFeed);
        addLabel(column, session.lblfeedingnow);
    }
    addButton(column, session.cmdBackFillAll, &Feeds::clickBackFillAll);
    if (session.is(Feed::minute)) {
        addButton(column, session.cmdStartAutoBackFill, &Feeds::clickAutoBackFill);
        addChoice(column);
    }
    if (!session.is(Feed::day))
        addLabel(column, session.lblfeelingnow);

    column.addStretch();
    m_needBroker.push_back(addButton(column, "Open In Amibroker", [this] { openStock(); }));
    if (session.is(Feed::minute))
        addButton(column, "Try SnapFeed", [this] { m_tasks.start(trySnapFeed()); });
    auto* row = new QHBoxLayout;
    addButton(*row, "Menu", [this] { menus().popup("mnuFile"); });
    addButton(*row, "E&xit", [this] { unload(); });
    column.addLayout(row);
}

QPushButton* frmFeed::addButton(QBoxLayout& layout, std::string_view caption, std::function<void()> click)
{
    auto* button = desktop::newButton(caption, std::move(click));
    layout.addWidget(button);
    return button;
}

void frmFeed::addButton(QBoxLayout& layout, Button& state, Task<void> (Feeds::*click)())
{
    QPushButton* button = addButton(layout, "", [this, click] { run((*m_feeds.*click)()); });
    state.caption.showBy([button](const std::string& caption) { button->setText(qt(caption)); });
    state.enabled.showBy([button](bool enabled) { button->setEnabled(enabled); });
}

void frmFeed::addLabel(QBoxLayout& layout, Label& state)
{
    auto* label = new desktop::InkLabel;
    label->setWordWrap(true);
    label->setAlignment(Qt::AlignHCenter | Qt::AlignTop);
    // Room for an error, also while hidden: no button moves away from under the mouse.
    label->setFixedSize(columnWidth, 3 * label->fontMetrics().lineSpacing());
    QSizePolicy policy = label->sizePolicy();
    policy.setRetainSizeWhenHidden(true);
    label->setSizePolicy(policy);
    label->setParent(body());
    layout.addWidget(label);

    state.caption.showBy([label](const std::string& caption) { label->setText(qt(caption)); });
    state.visible.showBy([label](bool visible) { label->setVisible(visible); });
    state.tone.showBy([label](Tone tone) { label->setInk(colorOf(tone)); });
}

void frmFeed::addChoice(QBoxLayout& layout)
{
    auto* optALL = new QRadioButton(QStringLiteral("ALL"));
    auto* optChecked = new QRadioButton(QStringLiteral("Checked"));
    optALL->setChecked(true);
    desktop::on(optChecked, &QRadioButton::toggled,
                [this](bool on) { session.toBackfill = on ? Listed::checked : Listed::all; });
    auto* row = new QHBoxLayout;
    for (QRadioButton* option : {optALL, optChecked}) {
        row->addWidget(option, 0, Qt::AlignCenter);
        m_needBroker.push_back(option);
    }
    layout.addLayout(row);
}

void frmFeed::openStock()
{
    run(OpenStock(session, m_feeds->backfill, m_tools.stock()));
}

// --- Closing

Task<void> frmFeed::trySnapFeed()
{
    if (!co_await session.suite.confirm("This will close this window and open another for SnapFeed.\n"
                                        "SnapFeed will feed all Brackmoor Stocks Simultaneously\n\n"
                                        "Are you sure you want to try SnapFeed?"))
        co_return;
    session.log("Try SnapFeed", 4);
    m_asksToClose = true; // The other window's loading is a task of this one.
    body()->setEnabled(false);
    session.scripts.LoadFiles();
    const std::optional<Error> error = co_await errorOf(open(m_sibling, frmfennick3));
    m_asksToClose = false;
    body()->setEnabled(true);
    co_await (error ? session.suite.tell(error->description()) : closeFeed());
}

desktop::Closing frmFeed::onClose(desktop::ClosedBy by)
{
    if (!m_feeds && by == desktop::ClosedBy::program)
        return desktop::Closing::unload;
    if (m_feeds && !m_asksToClose)
        m_tasks.start(closeFeed());
    return desktop::Closing::refuse;
}

Task<void> frmFeed::closeFeed()
{
    if (!session.is(Feed::minute) && m_feeds->isFeeding() && !session.suite.marketTime.dataIsOld()) {
        m_asksToClose = true;
        const bool closes = co_await session.suite.confirm("Feed is running. Are you sure you want to close the feed?");
        m_asksToClose = false;
        if (!closes)
            co_return;
    }
    body()->setEnabled(false);
    m_asksToClose = true;
    session.ShowMessage("Closing...");
    co_await m_feeds->backfill.importDone();
    m_feeds.reset();
    session.ShowMessage("Closing..."); // The pass may have had a word meanwhile.
    session.log("Exit", 4);
    co_await session.suite.common.WaitSeconds(session.kind.closingSeconds);
    unload();
}

}
