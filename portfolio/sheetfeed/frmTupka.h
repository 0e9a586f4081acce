#pragma once
// The window of the spreadsheet feed: chooses the workbook, and feeds it on a timer while the market is open.

#include <optional>

#include "platform/desktop/Window.h"
#include "portfolio/sheetfeed/SheetFeed.h"
#include "portfolio/sheetfeed/Template.h"
#include "shared/windows/start/Sibling.h"

class QLineEdit;
class QPushButton;
class QRadioButton;

namespace portfolio {

class frmTupka : public desktop::Window
{
public:
    frmTupka(start::Sibling& sibling, spreadsheet::Office& office);

    void LoadMe();
    /// Nothing is under way, though the timer may run.
    bool isIdle() const { return m_pass.idle() && m_tasks.idle(); }

protected:
    void onLoad() override;
    void onUnload() override { m_day.stop(); }

private:
    void addMenu();
    void setInterval(int seconds);
    SheetFeed::Mode mode() const;
    Task<void> chooseFile();

    /// Runs a command that needs the workbook to itself; while the feed is on, the user is told `refusal` instead.
    Task<void> whileStopped(Task<void> command, std::string refusal, int seconds = 0);
    /// Nothing, after a message, when no file is chosen.
    Task<std::optional<spreadsheet::Book>> OpenTupka();

    void startOrStop();
    Task<void> startFeed();
    void stopFeed(std::string_view status);
    void tick();
    /// Confirms the day after a sleep, and sets `RefreshON`.
    Task<void> followMarket();
    /// True from the open until the records have the closing prices, and while the time is in doubt.
    bool needsPrices() const;
    Task<void> fetchPrices();
    Task<void> timedPass();
    Task<void> FeedTupka2();
    Task<void> FeedAllViewSheet();
    Task<void> minutePassed();
    Task<bool> takeNewDay();

    Task<void> download(Template which);
    Task<void> killExcel();
    Task<void> showHelp();

    Suite& m_suite;
    Scripts& m_scripts;
    spreadsheet::Office& m_office;

    QLineEdit* txtFile = nullptr;
    QPushButton* cmdStartFeed = nullptr;
    QRadioButton* optFeedRowByRow = nullptr;

    std::optional<SheetFeed> m_feed;
    int m_failures = 0;          // failed passes in a row
    std::int64_t m_loadedOf = 0; // the day that has had its only pass before the bell
    bool m_busy = false;         // with a command of `whileStopped`
    events::Timer Timer1;
    events::Timer TimerCounter;
    events::Tasks m_pass;
    events::Tasks m_tasks;
    events::Tasks m_day;
};

}
