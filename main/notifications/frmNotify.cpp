#include "main/notifications/frmNotify.h"

#include <QScreen>

#include "main/notifications/Notifications.h"
#include "platform/desktop/Clipboard.h"
#include "platform/desktop/Foreground.h"
#include "platform/desktop/Menu.h"
#include "shared/settings/Suite.h"

using desktop::ListRow;
namespace keys = desktop::keys;

namespace {

constexpr const char* section = "frmNotify";
constexpr int nameColumn = 0;
constexpr int textColumn = 1;
constexpr double scrollBarRoom = 350; // twips

struct ChartKey {
    int code;
    int shift;
    std::string_view tag;
};
constexpr ChartKey chartKeys[] = {
    {keys::enter, 0, "B2"},  {'B', keys::ctrl, "B2"},  {'X', keys::ctrl, "ED"},
    {'Y', keys::ctrl, "EW"}, {'E', keys::ctrl, "E15"},
};

/// A row keeps the colour that it was made with, which may be that of another theme.
bool legible(desktop::Color text, const GridColors& colors)
{
    constexpr int leastContrast = 60; // of 255
    auto gray = [](desktop::Color color) { return qGray(desktop::toQColor(color).rgb()); };
    return text == colors.GreenColor || text == colors.RedColor ||
           std::abs(gray(text) - gray(colors.BackColor)) >= leastContrast;
}

}

frmNotify::frmNotify(Suite& suite, Notifications& notifications, StockActions actions)
    : m_suite(suite), m_notifications(notifications), m_actions(std::move(actions)),
      m_tools(suite, *this, *lv, section, HeaderRule::none)
{
    setCaption("Notifications - Brackmoor");
}

void frmNotify::onLoad()
{
    Width(6600);
    Height(6000);
    Left(desktop::twips(screen()->availableGeometry().right()) - Width() - scrollBarRoom); // clear of names and prices
    Top(1500);
    m_tools.fillWindow();
    m_tools.addColumns({{"Name", 0}, {"Notifications", 6000, desktop::Align::left}});
    m_tools.loadLayout(Columns::keep);
    m_tools.onColorsChanged = [this] { m_notifications.Colors = m_tools.colors(); };
    m_tools.onColorsChanged();
    addMenus();

    lv->computeCells<int>([this](int place, int column, desktop::Cell& cell) {
        const NoteRow& note = m_notifications.notes().row(place);
        cell.set(column == nameColumn ? note.name : note.text);
        const bool colored = note.color != NoteRow::listColor && legible(note.color, m_tools.colors());
        cell.color = colored ? note.color : desktop::noColor;
    });
    lv->onKeyDown = [this](desktop::Key& key) { listKey(key); };
    lv->onRightClick = [this] { menus().popup("mnuFile"); };
    lv->onDoubleClick = [this](ListRow& row, int) {
        const ListRow* below = rowBelow(row);
        act(below && !below->text().empty() ? "B2" : "E15");
    };
    listNewRows();
}

void frmNotify::addMenus()
{
    const desktop::MenuLine separator{1, "", "-"};
    // Without a key it isn't stored.
    auto option = [this](const char* name, const char* caption, bool& on, const char* key = nullptr,
                         const char* in = nullptr) {
        auto toggle = [this, &on, key, in] {
            on = !on;
            if (key)
                m_suite.common.StoreChoice(key, on ? "True" : "False", in);
        };
        return desktop::MenuLine(1, name, caption, toggle, {.checked = [&on] { return on; }});
    };

    menus().add(m_tasks, {
                             {0, "mnuFile", "File"},
                             {1, "mnuSave", "Save", "Ctrl+S", [this] { m_notifications.save(); }},
                             separator,
                             {1, "mnuExport2Excel", "Export to Excel",
                              [this] { return m_tools.exportToExcel("Notifications"); }},
                             separator,
                         });
    const desktop::MenuLines actions = BuildRightClickMenu(m_actions, [this] { return m_tools.stock(); });
    menus().add(m_tasks, {actions.begin() + 1, actions.end()});

    Notifications& options = m_notifications;
    menus().add(m_tasks,
                {
                    {0, "mnuSettings", "Settings"},
                    {1, "mnuOnTop", "Window - Top", [this] { setTopMost(true); }},
                    {1, "mnuNOTop", "Window - No Top", [this] { setTopMost(false); }},
                    separator,
                    {1, "mnuClear", "Window - Clear", [this] { m_notifications.clear(); }},
                    separator,
                    option("mnuHideAdditionalNotifications", "Hide - Additional Notifications", options.HideAdditional,
                           "HideAdditionalNotifications", "Settings"),
                    option("mnuAddBlankRowInBetween", "Add Blank Row InBetween", options.BlankRow, "BlankRow", section),
                    separator,
                    option("mnuNotificationsStop", "Stop - Notifications", options.StopNotifications),
                    option("mnuStopAlerts", "Stop - Alerts", options.StopAlerts),
                    separator,
                    {1, "mnuFontAndColors", "Font && Colors", [this] { return m_tools.editColors(); }},
                    separator,
                    {1, "mnuSaveSettings", "Save Settings", [this] { saveSettings(); }},
                });
}

void frmNotify::onResize()
{
    lv->setColumnWidth(textColumn, desktop::twips(body()->width()) - scrollBarRoom);
}

// --- Rows

void frmNotify::showNewRows()
{
    if (!std::exchange(m_listingSoon, true))
        m_tasks.start(listSoon());
}

Task<void> frmNotify::listSoon()
{
    co_await events::nextTurn();
    m_listingSoon = false;
    load();
    listNewRows();
    desktop::showWithoutKeyboard(*this);
}

void frmNotify::listNewRows()
{
    const int added = m_notifications.notes().count() - lv->count();
    if (added == 0)
        return;
    const ListRow* current = lv->current();
    for (int row = 0; row < added; ++row)
        lv->add("", "", &m_places.emplace_back(lv->count()));
    if (current)
        lv->setCurrent(lv->row(current->index() + added)); // The selection stays with its note.
    lv->scrollIntoView(lv->row(0));
}

void frmNotify::listAnew()
{
    lv->clear();
    m_places.clear();
    if (isLoaded())
        listNewRows();
}

const ListRow* frmNotify::rowBelow(const ListRow& row) const
{
    return row.index() + 1 < lv->count() ? &lv->row(row.index() + 1) : nullptr;
}

void frmNotify::listKey(desktop::Key& key)
{
    if (key.is(keys::escape)) {
        key.handled = true;
        return unload();
    }
    const ListRow* row = lv->current();
    if (key.is('C', keys::ctrl)) {
        key.handled = true;
        if (!row || row->text(textColumn).empty())
            return;
        const ListRow* below = rowBelow(*row);
        desktop::copyText(below ? row->text(textColumn) + "\r\n" + below->text(textColumn) : "");
    }
    for (const ChartKey& chart : chartKeys) {
        if (key.is(chart.code, chart.shift)) {
            key.handled = true;
            act(chart.tag);
        }
    }
}

void frmNotify::act(std::string_view tag)
{
    m_tasks.start(m_actions.RightClick(m_tools.stock(), tag));
}

// --- Closing

void frmNotify::saveSettings()
{
    m_tools.saveLayout();
    // The window comes up by itself, and must never cover the whole screen then.
    m_suite.common.WriteIniValue("WindowState", "0", section, m_suite.config.ColIniFile());
}

desktop::Closing frmNotify::onClose(desktop::ClosedBy)
{
    m_notifications.save();
    events::guarded([this] { saveSettings(); });
    return m_ending ? desktop::Closing::unload : desktop::Closing::hide;
}

void frmNotify::saveAndUnload()
{
    m_ending = true;
    unload();
}
