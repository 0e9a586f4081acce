#include "scanner/trackers/frmCallTracker.h"

#include <QPushButton>

#include "platform/desktop/Dialogs.h"
#include "platform/desktop/Menu.h"
#include "scanner/trackers/CallRefresh.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"
#include "shared/stock/Scripts.h"
#include "shared/stock/language/Formulas.h"
#include "shared/windows/filters/frmSQLFilters.h"
#include "shared/windows/list/ColumnProfile.h"
#include "shared/windows/list/ColumnWidths.h"

namespace scanner {

namespace {

enum { priceColumn = 1, changeColumn, firstCallColumn };
constexpr int views = 4;
constexpr std::string_view lastView = "CTLASTVIEW";
const std::string title = "Call Tracker - Brackmoor";

}

frmCallTracker::frmCallTracker(start::Sibling& sibling)
    : TrackerWindow(sibling, "frmCallTracker"), Timer1(m_suite.clock, [this] {
          if (m_group)
              startWork(refresh(*m_group));
      })
{
    setCaption(title);
    // This window is its program's only one that takes formulas, and the editor's checks must agree with it.
    m_scripts.market().formulas->rewriteWith(formatCallFilter);
}

void frmCallTracker::onLoad()
{
    chooseColors();
    m_tools.onColorsChanged = [this] {
        chooseColors();
        lv->refresh();
    };
    LoadColumns();
    m_tools.loadLayout(Columns::restoreWidths);
    m_tools.onColumnsChosen = [this] { saveView(); };
    lv->computeCells<Script>(std::bind_front(&frmCallTracker::paint, this));
    lv->onKeyDown = [this](desktop::Key& key) { listKey(key); };
    addMenus();
    addPanels({{}});

    auto* cmdFiltersRemove = new QPushButton(QStringLiteral("Remove Filters"), body()); // for Esc
    cmdFiltersRemove->hide();
    setCancelButton(cmdFiltersRemove);
    desktop::on(cmdFiltersRemove, &QPushButton::clicked, [this] { removeFilter(); });

    const std::string stored = m_suite.common.ReadIniValue(lastView, "Settings", m_suite.config.CSettingsIni(), "1");
    for (int number = 1; number <= views; ++number)
        if (stored == std::to_string(number))
            chooseView(number);
}

void frmCallTracker::onUnload()
{
    Timer1.stop();
    if (m_editor)
        m_editor->unload();
    TrackerWindow::onUnload();
}

void frmCallTracker::LoadColumns()
{
    m_tools.addColumns({{"Name", 1500}, {"Price", 1100}, {"Change%", 800}});
    for (const CallColumn& column : callColumns()) {
        const std::string header(column.header);
        m_tools.addColumns({{.key = "k" + header, .width = column.call ? 2000.0 : 800.0, .caption = header}});
        m_sources.push_back({&column, false});
        if (!column.age)
            continue;
        m_tools.addColumns({{.key = "k" + header + "r", .width = 800, .caption = column.ageHeader()}});
        m_sources.push_back({&column, true});
    }
    widenColumns(*lv);
}

/// A background in the main settings has precedence over the theme's. The theme's figures are legible on its own
/// background only.
void frmCallTracker::chooseColors()
{
    desktop::ListLook look = lv->look();
    if (const auto stored = text::number(m_suite.common.ReadIniValue("BackColor", "Settings")))
        look.backColor = desktop::Color(std::clamp<double>(*stored, 0, desktop::white));
    m_colors = onWhite;
    if (look.backColor != desktop::white && look.backColor == m_tools.colors().BackColor)
        m_colors = m_tools.colors();
    else
        look.textColor = desktop::toQColor(look.backColor).lightness() < 128 ? desktop::white : desktop::black;
    look.gridLines = look.backColor == desktop::white;
    lv->setLook(look);
}

void frmCallTracker::addMenus()
{
    const auto refreshLine = [this](int group, const std::string& name) -> desktop::MenuLine {
        return {1, "mnuRefresh" + name + "Only", "Refresh - " + name + " Only",
                [=, this] { startWork(refresh(group)); }, whileIdle([=, this] { return m_group == group; })};
    };
    const auto named = [this](std::string begin, std::string without) -> desktop::MenuState {
        return {.caption = [=, this] { return m_view > 0 ? begin + viewName() : without; }};
    };
    // clang-format off
    menus().add(m_tasks, {
        {0, "mnuFile", "&File"},
        refreshLine(favorites, "Favorites"),
        refreshLine(futures, "Futures"),
        refreshLine(nifty, "Nifty"),
        {1, "", "-"},
        {1, "mnuStartAuto", "Start - Auto Refresh", [this] { return startAutoRefresh(); },
            {.checked = [this] { return Timer1.enabled(); }}},
        {1, "mnuStopAutoRefresh", "Stop - Auto Refresh", [this] { Timer1.stop(); }},
        {1, "", "-"},
        {1, "mnuExit", "E&xit", [this] { unload(); }},
        {0, "mnuColumns", "Columns"},
    });
    for (int number = 1; number <= views; ++number) {
        const std::string digit = std::to_string(number);
        menus().add(m_tasks, {{1, "mnuView" + digit, "View " + digit + "\t" + digit, [=, this] { chooseView(number); },
            {.checked = [=, this] { return m_view == number; }}}});
    }
    menus().add(m_tasks, {
        {1, "", "-"},
        {1, "mnuViewSettings", "Settings", [this] { return m_tools.chooseColumns("CT" + viewName()); },
            named("Settings - ", "Settings- View 1")},
        {1, "mnuSaveSettings", "Save", [this] { saveView(); }, named("Save Settings - ", "Save - Settings")},
        {0, "mnuFilters", "Filters"},
        {1, "mnuFiltersRemove", "Remove", "Ctrl+R", [this] { removeFilter(); }},
        {1, "mnuSQLFilters", "SQL - Filters", "F9", [this] { openFilterEditor(); }},
    });
    // clang-format on
    addStockMenus(Shortcuts::firstIntervals);
}

void frmCallTracker::listKey(desktop::Key& key)
{
    if (key.shift == 0 && key.code >= '1' && key.code < '1' + views && lv->count() > 0) {
        key.handled = true;
        OpenView(key.code - '0');
    } else if (key.is(desktop::keys::slash) && lv->count() < m_scripts.Count()) {
        key.handled = true;
        openFilterEditor();
    }
    m_tools.listKey(key);
}

// --- Rows

void frmCallTracker::paint(const Script& stock, int column, desktop::Cell& cell) const
{
    if (column == 0 || (m_computing && stock.i5Call.empty()))
        return;
    if (column == priceColumn)
        return cell.set(stock.Price, text::Pattern::decimals2);

    static constexpr CallColumn change{"Change%", nullptr, &ScriptFields::dChangePerc};
    const auto [source, isAge] =
        column == changeColumn ? Source{&change, false} : m_sources[std::size_t(column - firstCallColumn)];
    cell.color = source->isRed(stock) ? m_colors.RedColor : m_colors.GreenColor;
    if (isAge) {
        cell.set(stock.*source->age, text::Pattern::whole);
    } else if (source->call) {
        cell.set(stock.*source->call);
    } else {
        cell.set(stock.*source->value, text::Pattern::decimals2);
        cell.append(source->header.ends_with('%') ? "%" : "");
    }
}

Task<void> frmCallTracker::refresh(int group)
{
    if (co_await isOfPastDay())
        co_return Timer1.stop();
    const auto isMember = [flag = m_groups[group].flag](const Script& stock) { return stock.*flag; };
    m_group = group;
    m_computing = true;
    m_scripts.LoadFiles(); // The records lose the calls of the last refresh.
    {
        desktop::ListView::Filling filling(*lv);
        lv->clear();
        for (const Script& stock : m_scripts)
            if (isMember(stock))
                addRow(stock, m_colors.RedColor);
    }

    CallRefresh calls(m_scripts, m_prices);
    const auto show = [this](const std::string& text) {
        ShowMessage(text);
        lv->refresh();
    };
    const std::optional<Error> error = co_await errorOf(calls.run(isMember, show));
    if (error)
        m_scripts.LoadFiles();
    m_computing = false;
    ApplyFilter();
    widenColumns(*lv);
    if (error)
        ShowMessage(error->description());
    else if (calls.outdated().count() > 0)
        ShowMessage("Old prices: the update of " + calls.outdated().summary());
    else if (calls.missedLivePrices())
        ShowMessage("Old prices: the live ones didn't come.");
    else if (!isFiltered())
        ShowMessage(m_suite.config.WebUrl());
    showTime();
}

void frmCallTracker::showTime()
{
    if (m_group)
        ShowMessage(m_prices.time(), statusBar().panelCount(), "Last Refreshed Time");
}

Task<void> frmCallTracker::startAutoRefresh()
{
    constexpr double shortest = 5, longest = 32767;
    const std::string request = "Please enter Refresh Interval 5 Or more";
    const std::optional<std::string> answer = co_await desktop::inputBox(this, {request, "Brackmoor"});
    const int minutes = text::wholeInt(std::clamp(text::leadingNumber(answer.value_or("")), 0.0, longest));
    if (minutes >= shortest)
        Timer1.start(std::chrono::minutes(minutes));
    else
        co_await m_suite.tell(request);
}

// --- The filter

void frmCallTracker::ApplyFilter()
{
    const auto filter = isFiltered() ? m_scripts.market().formulas->compile(FilterScript) : nullptr;
    desktop::ListView::Filling filling(*lv);
    for (const Script& stock : m_scripts) {
        const bool hasFigures = !stock.i5Call.empty();
        const bool holds = hasFigures && (!filter || language::isMetBy(stock, *filter));
        desktop::ListRow* row = lv->find(stock.iName);
        if (holds && !row)
            addRow(stock, m_colors.RedColor);
        else if (!holds && row)
            lv->remove(*row);
    }
    sortAgain();
    lv->refresh();
    showFilteredCount();
}

void frmCallTracker::removeFilter()
{
    FilterScript.clear();
    ApplyFilter();
}

void frmCallTracker::openFilterEditor()
{
    if (!m_editor)
        m_editor = desktop::makeWindow<frmSQLFilters>(m_suite);
    m_editor->Initialize({.AddFreeScript = [this](std::string code) { FilterScript = std::move(code); },
                          .ApplyFilter = [this] { ApplyFilter(); },
                          .window = this,
                          .RemoveAllFilters = [this] { removeFilter(); }},
                         m_scripts);
    m_editor->toFront();
}

// --- Views

std::string frmCallTracker::viewName() const
{
    return m_view > 0 ? "View " + std::to_string(m_view) : "";
}

void frmCallTracker::chooseView(int number)
{
    if (number == m_view)
        return;
    OpenView(number);
    m_suite.common.StoreChoice(lastView, std::to_string(number), "Settings", m_suite.config.CSettingsIni());
}

void frmCallTracker::OpenView(int number)
{
    m_view = number;
    ApplyColumnProfile(m_suite, {"CT" + viewName(), m_suite.config.CSettingsIni()}, *lv);
    lv->setFocus();
    setCaption(title + " - " + viewName());
}

void frmCallTracker::saveView() const
{
    // The sections get no mark "Set", which in this file means a stock with parameters of its own.
    const std::string file = m_suite.config.CSettingsIni();
    files::writeIni(file, "CT" + viewName(), profileEntries(*lv));
    files::IniEntries window{{"WindowState", std::to_string(int(state()))}};
    if (state() != desktop::WindowState::minimized)
        window.insert(window.end(), {{"Height", text::fromNumber(Height())}, {"Width", text::fromNumber(Width())}});
    files::writeIni(file, "CT", window);
}

}
