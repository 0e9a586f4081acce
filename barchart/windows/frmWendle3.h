#pragma once
// The window around a chart: the headline above it, the status bar below, its menus and keys. Menus.cpp has the menus
// and what they do.

#include <memory>
#include <string>

#include "barchart/alerts/Proposals.h"
#include "barchart/drawing/BarChart.h"
#include "platform/desktop/MenuLine.h"
#include "platform/desktop/Window.h"

class Suite;

namespace barchart {

class Headline;
struct Program;

class frmWendle3 : public desktop::Window
{
public:
    explicit frmWendle3(Program& program);
    ~frmWendle3() override;

    /// Shows an opened chart in place of the present one.
    void showChart(std::shared_ptr<Chart> chart);
    const std::shared_ptr<Chart>& chart() const { return m_chart; }
    /// Makes the window as wide as the chart needs, in the middle of the screen.
    void fitToChart();
    Point screenSize() const; // twips

    /// The window of a stock list: its close box only hides it.
    bool InList = false;

    /// Also takes the keys that a stock list passes on.
    void KeyDown(desktop::Key& key);

    enum Panel { message = 1, barMenu, excelMenu, intervalName, averageVolume, trendLines, stockList, price };
    desktop::Control<BarChart> BarChart1{*this};
    desktop::Control<Headline> headline{*this};

protected:
    void onLoad() override;
    desktop::Closing onClose(desktop::ClosedBy by) override;
    void onUnload() override;
    void onKeyDown(desktop::Key& key) override { KeyDown(key); }

private:
    void showFigures();
    void showNotice();
    Task<void> showBriefly(std::string text);
    std::string warning() const; // what is wrong with the prices; empty when all is well
    Task<void> followDay();
    Task<bool> reopen();
    void releaseChart();
    void escape();
    std::string name() const;

    // Menus.cpp
    void addMenus();
    desktop::MenuLines stockLists();
    desktop::MenuLines chartLines();
    desktop::MenuLines lineMenu();
    desktop::MenuLine groundLine(std::string_view name, std::string_view caption, Color color);
    desktop::MenuLine widthLine(std::string_view name, int pixels);
    void addPanels();
    void SetBackColor(Color color);
    void paintGround(Color color);
    void toggleMode(BarChart::Mode mode);
    void removeLines(DrawnLine::Kind kind);
    void openStockList(int listType);
    void levelClicked(const Level& level);
    Task<bool> AddAlert(Proposal proposal);
    Task<void> propose(Proposal proposal);
    Task<void> confirmDeleteAlert(double price);
    Task<void> confirmDeleteAllAlerts();
    Task<void> TradeBookTran(std::string trade);

    Program& m_program;
    Suite& m_suite;
    std::shared_ptr<Chart> m_chart;
    std::string m_warning;  // as it was last shown
    events::Timer m_escape; // runs while a second Esc would close the window
    events::Tasks m_tasks;
};

}
