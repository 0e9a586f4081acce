#include "main/Program.h"

#include "main/alerts/AlertDesk.h"
#include "main/commands/Commands.h"
#include "main/favorites/Favorites.h"
#include "main/filters/Filters.h"
#include "main/formulas/FormulaTools.h"
#include "main/hooks/Hooks.h"
#include "main/levels/LevelWindows.h"
#include "main/maintenance/Maintenance.h"
#include "main/notifications/Notifications.h"
#include "main/notifications/NotifyDesk.h"
#include "main/refresh/CommandServer.h"
#include "main/refresh/LiveRefresh.h"
#include "main/replay/Replay.h"
#include "main/tradebook/TradeBook.h"
#include "main/upgrade/Upgrade.h"
#include "main/views/CustomView.h"
#include "main/world/frmWorld.h"
#include "platform/programs/Programs.h"
#include "shared/alerts/Alerts.h"
#include "shared/launch/StockActions.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

template <class Part, class... Arguments>
Part& Program::make(Arguments&&... arguments)
{
    auto part = std::make_shared<Part>(std::forward<Arguments>(arguments)...);
    m_parts.push_back(part);
    return *part;
}

Program::Parts::~Parts()
{
    while (!empty())
        pop_back();
}

// clang-format off
Program::Program(Suite& suite)
    : suite(suite)
    , siblings(suite.siblings ? *suite.siblings : make<programs::Programs>(suite.clock, suite.root, "Brackmoor"))
    , commands(siblings.serve("DDELink"))
    , hooks(make<Hooks>())
    , scripts(make<Scripts>(suite))
    , alerts(make<Alerts>(suite, scripts))
    , notifications(make<Notifications>(suite))
    , actions(make<StockActions>(suite, scripts))
    , refresh(make<LiveRefresh>(*this))
    , alertDesk(make<AlertDesk>(*this))
    , filters(make<Filters>(*this))
    , formulaTools(make<FormulaTools>(*this))
    , replay(make<Replay>(*this))
// clang-format on
{
    suite.siblings = &siblings;
    hooks.menus.add(refreshMenu(refresh));
    plugInCommands(*this);
    plugInFavorites(*this);
    plugInWorld(*this);
    plugInUpgrade(*this);
    plugInMaintenance(*this);
    plugInCustomView(*this);
    make<NotifyDesk>(*this);
    make<LevelWindows>(*this);
    make<TradeBook>(*this);
}

Program::~Program()
{
    refresh.stop(); // The refresh's steps belong to parts that end before it.
    if (m_parts.front().get() == &siblings)
        suite.siblings = nullptr;
}

void Program::detach(MarketWatch& window)
{
    if (m_watch == &window)
        m_watch = &m_noWindow;
}
