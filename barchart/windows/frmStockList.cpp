#include "barchart/windows/frmStockList.h"

#include <QScreen>
#include <QVBoxLayout>

#include "barchart/Program.h"
#include "barchart/windows/frmWendle3.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/ColorSettings.h"
#include "shared/settings/windows/Look.h"
#include "shared/stock/BarFrame.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/list/FormLayout.h"

using namespace std::chrono_literals;
namespace keys = desktop::keys;

namespace barchart {

namespace {

constexpr const char* layoutSection = "frmStockList";

// Twips. Until the user moves the list, it stands over the oldest bars, below the headline.
constexpr double firstLeft = 1200;
constexpr double firstTop = 2250;
constexpr double firstWidth = 3300;
constexpr double firstHeight = 6000;
constexpr double intervalListHeight = 2000;

std::string titleOf(int interval)
{
    return intervalText(interval) + " WENDLE";
}

}

void frmStockList::onLoad()
{
    setCaption("Stocks");
    setTopMost(true);
    Left(firstLeft);
    Top(firstTop);
    Width(firstWidth);
    Height(firstHeight);

    lb = new desktop::ListView;
    lb->addColumn({.key = "Name"});
    lb->setHeaderHidden(true);
    lb->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    const auto takeColors = [this] { ApplyColorSettings(m_program.suite, "frmGoogle", *lb); };
    takeColors();
    whenColorsChange(*lb, takeColors);
    auto* layout = new QVBoxLayout(body());
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(lb);

    lb->onCurrent = [this](desktop::ListRow& row) { choose(row.index()); };
    lb->onClick = [this](desktop::ListRow* row, int) {
        if (row && !m_shelf->isWaiting())
            choose(row->index());
    };
}

void frmStockList::onResize()
{
    lb->setColumnWidth(0, desktop::twips(body()->width()));
}

// --- Filling

void frmStockList::startOver()
{
    load();
    m_tasks.stop();
    m_loadingAll = false;
    m_keys.clear();
    lb->clear();
    m_shelf =
        std::make_unique<Shelf>([this](const Shelf::Key& key) { return m_program.newChart(key.name, key.interval); });
    m_shelf->onChosen = [this](std::shared_ptr<Chart> chart) { showChart(std::move(chart)); };
    m_shelf->onFailure = [this](const Shelf::Key& key, const std::string& description) { failed(key, description); };
    m_lastExit = m_program.suite.clock.elapsed();
}

void frmStockList::add(std::string_view caption, Shelf::Key key)
{
    lb->add(caption, caption);
    m_keys.push_back(std::move(key));
}

void frmStockList::LoadMe(int listType, frmWendle3& window)
{
    if (m_other) {
        if (m_other->chartWindow() == &window)
            m_other->m_window = nullptr;
        m_other->unload();
    }
    if (m_window && m_window.get() != &window)
        m_window->unload();
    m_window = &window;
    window.InList = true;
    const std::shared_ptr<Chart> chart = window.chart();
    const int interval = chart->interval();
    const bool isFirst = !m_shelf;
    startOver();
    setCaption(titleOf(interval));

    // The shown chart's record has newer prices than the files.
    const ScriptFields kept = chart->record();
    m_program.scripts.LoadFiles();
    if (Script* shown = m_program.scripts.find(chart->name()))
        static_cast<ScriptFields&>(*shown) = kept;
    m_shelf->adopt(chart);
    chart->Live(true);

    if (listType >= 0 && listType < int(std::size(listTypes))) {
        const auto member = listTypes[listType].member;
        const desktop::ListView::Filling filling(*lb);
        for (const Script& record : m_program.scripts) {
            if (!member || record.*member)
                add(record.iName, {record.iName, interval});
        }
    }
    if (isFirst)
        LoadFormLayout(m_program.suite, *this, *lb, layoutSection, Columns::keep);
    m_program.suite.common.PostServerLog(
        "BrackmoorC - StockList: " + std::to_string(listType) + " " + std::to_string(interval), 3);
    toFront();
    lb->setFocus();
    if (desktop::ListRow* row = lb->find(chart->name())) {
        lb->setCurrent(*row);
        lb->scrollIntoView(*row);
    }
}

void frmStockList::LoadMe3(const std::string& stock, frmStockList& owner)
{
    startOver();
    m_listsIntervals = true;
    m_other = &owner;
    setCaption(stock);
    for (const BarFrame& frame : chartFrames)
        add(titleOf(frame.interval), {stock, frame.interval});
}

void frmStockList::openIntervalList()
{
    if (!lb->current())
        return;
    m_other = desktop::makeWindow<frmStockList>(m_program);
    m_other->LoadMe3(lb->current()->text(), *this);
    m_other->Left(Left());
    m_other->Width(Width());
    m_other->Height(intervalListHeight);
    m_other->Top((desktop::twips(screen()->availableGeometry().height()) - intervalListHeight) / 2);
    m_other->setOwner(this);
    setEnabled(false);
    m_other->toFront();
    m_other->lb->setFocus();
}

void frmStockList::comeToFront()
{
    (m_other && !m_listsIntervals ? m_other.get() : this)->toFront();
}

// --- Walking

void frmStockList::choose(int row)
{
    const auto index = std::size_t(row);
    std::vector<Shelf::Key> keys{m_keys[index]};
    if (!m_listsIntervals && index + 1 < m_keys.size())
        keys.push_back(m_keys[index + 1]);
    if (!m_listsIntervals && index > 0)
        keys.push_back(m_keys[index - 1]);
    if (m_window)
        m_window->ShowMessage(keys[0].name + ":   Loading " + titleOf(keys[0].interval));
    m_shelf->choose(std::move(keys));
}

void frmStockList::showChart(std::shared_ptr<Chart> chart)
{
    if (!m_window) {
        m_window = desktop::makeWindow<frmWendle3>(m_program);
        m_window->InList = true;
    }
    m_window->showChart(std::move(chart));
    if (m_window->isVisible() && m_window->state() == desktop::WindowState::maximized)
        return;
    m_window->setAttribute(Qt::WA_ShowWithoutActivating);
    m_window->setState(desktop::WindowState::maximized);
    m_window->show();
    m_window->raise();
    toFront();
}

void frmStockList::failed(const Shelf::Key& key, const std::string& description)
{
    if (m_window)
        m_window->ShowMessage(key.name + ": no chart");
    if (m_loadingAll)
        ++m_failures;
    else
        m_tasks.start(m_program.suite.tell("Error Opening chart " + key.name + "\n" + description));
}

Task<void> frmStockList::loadAll()
{
    Suite& suite = m_program.suite;
    if (!co_await suite.confirm("Are you sure to Load All Charts?", Suite::Enter::no))
        co_return;
    m_loadingAll = true;
    m_failures = 0;
    bool offline = false;
    for (int row = 0; row < lb->count() && !offline; ++row) {
        co_await events::nextTurn();
        lb->setCurrent(lb->row(row));
        lb->scrollIntoView(lb->row(row));
        const std::size_t before = m_shelf->size() + std::size_t(m_failures);
        choose(row);
        co_await m_shelf->settled();
        const std::shared_ptr<Chart> chart = m_shelf->chosen();
        while (chart && chart->updateFailure() && chart->isTicking()) // The fresh bars may still be on their way.
            co_await events::pause(suite.clock, 100ms);
        offline = chart && chart->updateFailure() && chart->updateFailure()->cause() == UpdateError::Cause::network &&
                  m_shelf->size() + std::size_t(m_failures) > before;
    }
    m_loadingAll = false;
    if (offline)
        co_await suite.tell("The server doesn't answer. The other charts were not loaded.");
    else if (m_failures > 0)
        co_await suite.tell(std::to_string(m_failures) + " of the charts could not be opened.");
}

void frmStockList::onKeyDown(desktop::Key& key)
{
    const bool forChart = key.is('X', keys::ctrl) || key.code == keys::minus || key.code == keys::equals;
    if (!isEnabled()) {
        comeToFront();
    } else if (key.code == keys::escape) {
        exit();
    } else if (key.code == keys::enter && !m_listsIntervals) {
        openIntervalList();
    } else if (key.code == keys::f1 + 4) {
        if (!m_loadingAll)
            m_tasks.start(loadAll());
    } else if (m_window && (forChart || key.shift == keys::alt)) {
        m_window->KeyDown(key);
    } else {
        return;
    }
    key.handled = true;
}

// --- The end

/// Closes the list, but not in its first two seconds, nor for an Esc that is held down.
void frmStockList::exit()
{
    const events::milliseconds now = m_program.suite.clock.elapsed();
    if (now - std::exchange(m_lastExit, now) > 2s)
        unload();
}

void frmStockList::onUnload()
{
    m_tasks.stop();
    if (!m_listsIntervals) {
        SaveFormLayout(m_program.suite, *this, *lb, layoutSection);
        if (m_other) {
            m_other->m_other = nullptr;
            m_other->unload();
        }
    }
    if (m_window && (m_listsIntervals || !m_window->isVisible()))
        m_window->unload();
    if (m_window) {
        m_window->InList = false;
        m_window->chart()->Live(true);
    }
    m_shelf.reset();
    if (m_listsIntervals && m_other) {
        m_other->setEnabled(true);
        m_other->toFront();
        m_other->lb->setFocus();
    }
}

}
