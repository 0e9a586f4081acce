#include "barchart/windows/frmWendle3.h"

#include <QScreen>
#include <QVBoxLayout>
#include <algorithm>
#include <cmath>

#include "barchart/Program.h"
#include "barchart/windows/Headline.h"
#include "barchart/windows/frmStockList.h"
#include "platform/desktop/Clipboard.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Script.h"

using namespace std::chrono_literals;
namespace keys = desktop::keys;

namespace barchart {

namespace {

// Twips. In a narrower window the status bar would cut a bar's readout.
constexpr double leastWidth = 15600;
constexpr double usualHeight = 9600;
constexpr double screenMargin = 150;
constexpr double titleHeight = 600;

constexpr int shiftKey = 16;

}

frmWendle3::frmWendle3(Program& program)
    : m_program(program), m_suite(program.suite), m_escape(m_suite.clock, [this] {
          m_escape.stop();
          showNotice();
      })
{
}

frmWendle3::~frmWendle3()
{
    releaseChart();
}

void frmWendle3::onLoad()
{
    headline = new Headline;
    BarChart1 = new BarChart;
    auto* rows = new QVBoxLayout(body());
    rows->setContentsMargins(0, 0, 0, 0);
    rows->setSpacing(0);
    rows->addWidget(headline);
    rows->addWidget(BarChart1, 1);
    addMenus();
    addPanels();

    const auto setting = [this](std::string_view key) { return m_suite.common.ReadIniValue(key, "Settings"); };
    const double ground = text::number(setting("BarBackColor")).value_or(colors::white);
    paintGround(ground >= 0 && ground <= colors::white ? Color(ground) : colors::white);
    BarChart1->LineWidth(setting("trendLineWidth") == "2" ? 2 : 1);
    if (const std::string mode = setting("trendLineH"); mode == "0" || mode == "1")
        BarChart1->trendLineH = mode == "0" ? BarChart::Mode::trendLines : BarChart::Mode::horizontalLines;

    headline->onMenu = BarChart1->onPopup = [this] { menus().popup("mnuRightClick"); };
    BarChart1->onBarClick = [this] { menus().popup("mnuAddLine"); };
    BarChart1->onBarDetails = [this](const std::string& readout) { ShowMessage(readout); };
    BarChart1->onLevelClick = [this](const Level& level) { levelClicked(level); };
    BarChart1->onScaleClick = [this](double price) { m_tasks.start(propose(atGannPrice(*m_chart, price))); };
    BarChart1->onAlertHandle = [this](const DrawnLine& line) { m_tasks.start(propose(atLine(*m_chart, line))); };
    fitToChart();
    m_tasks.start(m_program.sibling.fillEachDay([this] { return reopen(); }));
    m_tasks.start(followDay());
}

Task<bool> frmWendle3::reopen()
{
    const std::shared_ptr<Chart> before = m_chart;
    if (!before)
        co_return false; // The chart is being opened, perhaps with the old day's files.
    const std::shared_ptr<Chart> chart = m_program.newChart(before->name(), before->interval());
    co_await chart->OpenChart();
    while (chart->updateFailure() && !isIntraday(chart->interval())) {
        if (!chart->isTicking())
            co_return false; // The old chart still has the day that the new one lacks.
        co_await events::pause(m_suite.clock, 1s);
    }
    if (m_chart != before)
        co_return true; // A stock list has put another chart into the window, and opens it anew by itself.
    chart->takeChoices(*before);
    showChart(chart);
    co_return true;
}

desktop::Closing frmWendle3::onClose(desktop::ClosedBy by)
{
    return InList && by == desktop::ClosedBy::user ? desktop::Closing::hide : desktop::Closing::unload;
}

void frmWendle3::onUnload()
{
    m_tasks.stop();
    releaseChart();
}

// --- The chart

std::string frmWendle3::name() const
{
    return m_chart ? m_chart->name() : "";
}

void frmWendle3::releaseChart()
{
    if (m_chart)
        m_chart->onChange = [](Chart::Change) {};
}

void frmWendle3::showChart(std::shared_ptr<Chart> chart)
{
    load();
    if (chart != m_chart) {
        releaseChart();
        m_chart = std::move(chart);
        BarChart1->setChart(m_chart);
        m_chart->onChange = [this](Chart::Change change) {
            BarChart1->chartChanged(change);
            showFigures();
        };
        m_chart->Resize(); // The chart may have waited in a list while its alerts changed.
    }
    showNotice();
}

/// Runs also for a chart that asks for no prices: when its day has passed, the window must say so.
Task<void> frmWendle3::followDay()
{
    for (;;) {
        co_await events::pause(m_suite.clock, 10s);
        co_await m_suite.marketTime.confirm();
        // The readout of a bar takes a warning's place only while the mouse is there.
        const std::string now = warning();
        if (now != m_warning || (!now.empty() && !BarChart1->underMouse()))
            showNotice();
    }
}

void frmWendle3::showFigures()
{
    const Script& record = m_chart->record();
    // A stock that hasn't traded today stands at its last close.
    const double last = record.Price > 0 || m_chart->bars().empty() ? record.Price : m_chart->bars().back().close;
    const std::string priceLabel = name() + " - " + text::fixed(last, 2);
    setCaption(m_chart->caption());
    headline->setContent({priceLabel, changesOf(record), signalsOf(record), record.inBan});
    statusBar().setText(intervalName, intervalText(m_chart->interval()));
    statusBar().setText(averageVolume, "AV: " + text::fromNumber(std::nearbyint(m_chart->averageVolume())));
    statusBar().setText(price, priceLabel);
    if (m_warning != warning())
        showNotice();
}

std::string frmWendle3::warning() const
{
    if (!m_chart)
        return "";
    if (const std::string old = m_chart->oldNotice(); !old.empty())
        return old;
    if (m_chart->updateFailure() && !m_chart->bars().empty())
        return "The bars could not be updated: these are the stored ones";
    return m_chart->isSilent() ? "No new prices come: these are the last ones" : "";
}

void frmWendle3::showNotice()
{
    m_warning = warning();
    if (!m_warning.empty())
        ShowMessage(m_warning);
    else if (m_chart && m_chart->bars().empty())
        ShowMessage("This stock has no prices yet");
    else
        ShowMessage("Click a bar to draw a line, a price to set an alert");
    statusBar().setPanelToolTip(message,
                                m_chart && m_chart->updateFailure() ? m_chart->updateFailure()->description() : "");
}

Task<void> frmWendle3::showBriefly(std::string text)
{
    ShowMessage(text);
    co_await events::pause(m_suite.clock, 5s);
    if (statusBar().text(message) == text)
        showNotice();
}

Point frmWendle3::screenSize() const
{
    const QRect room = screen()->availableGeometry();
    return {desktop::twips(room.width()), desktop::twips(room.height())};
}

void frmWendle3::fitToChart()
{
    if (state() != desktop::WindowState::normal)
        return;
    const Point room = screenSize();
    const double needed = m_chart ? BarChart1->geometryOfChart().naturalWidth() + desktop::twipsPerPixel : 0;
    Width(std::min(std::max(needed, leastWidth), room.x - screenMargin));
    Height(std::min(std::max(usualHeight, room.y * 0.7), room.y - titleHeight));
    centerOnScreen();
}

// --- Keys

void frmWendle3::KeyDown(desktop::Key& key)
{
    constexpr int listKeys[] = {keys::down, keys::up, keys::tab, shiftKey, 'D', 'U'};
    if (key.code == keys::escape) {
        escape();
    } else if (!m_chart) {
        return;
    } else if (m_suite.config.AdminUser && (key.code == keys::f1 || key.code == keys::f1 + 1)) {
        const char* trade = key.code == keys::f1 ? ":  BUY  " : ":  SELL  ";
        desktop::copyText(text::format(m_suite.clock.now(), "hh:mmAMPM") + trade + name());
    } else if (m_program.stockList && std::ranges::count(listKeys, key.code) > 0) {
        m_program.stockList->comeToFront();
    } else if (key.is('L', keys::ctrl)) {
        openStockList(0);
    } else if (key.is('X', keys::ctrl)) {
        m_chart->HideIndicatorLines(!m_chart->hidesIndicatorLines());
    } else {
        return m_chart->KeyDown(key.code);
    }
    key.handled = true;
}

void frmWendle3::escape()
{
    if (m_escape.enabled())
        return unload();
    ShowMessage("Press Esc again you exit");
    m_escape.start(3s);
}

}
