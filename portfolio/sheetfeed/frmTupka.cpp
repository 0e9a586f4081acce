#include "portfolio/sheetfeed/frmTupka.h"

#include <algorithm>

#include <QDir>
#include <QLabel>
#include <QLineEdit>
#include <QRadioButton>

#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Dialogs.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "platform/desktop/Strings.h"
#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"
#include "shared/stock/Feed.h"
#include "shared/stock/PriceTime.h"
#include "shared/stock/Scripts.h"

namespace portfolio {

namespace {

using namespace std::chrono_literals;
using Setup = SheetFeed::Setup;
using Session = MarketTime::Session;

constexpr int failuresBorne = 3;

constexpr const char* ready = "ready...";
constexpr const char* stopFirst = "Please Stop Feed and try again";
constexpr const char* noViewSheet = "Unable to get View Sheet";
constexpr const char* noConfigSheet = "Config Sheet not found";
constexpr const char* noFormulas = "Data Configuration not found in Config Sheet";

}

frmTupka::frmTupka(start::Sibling& sibling, spreadsheet::Office& office)
    : m_suite(sibling.suite), m_scripts(sibling.scripts), m_office(office), Timer1(m_suite.clock, [this] { tick(); }),
      TimerCounter(m_suite.clock, [this] { m_tasks.start(minutePassed()); })
{
    m_day.start(sibling.fillEachDay([this] { return takeNewDay(); }));
    setCaption("Excel Feed - Brackmoor");
    setFrame({.resizable = false});
}

void frmTupka::LoadMe()
{
    load();
    txtFile->setText(desktop::qt(m_suite.common.ReadIniValue("ExcelFile", "Settings")));
    centerOnScreen();
    show();
}

void frmTupka::onLoad()
{
    txtFile = new QLineEdit;
    txtFile->setMinimumWidth(26 * txtFile->fontMetrics().height());
    auto* cmdExcel = desktop::newButton("...", [this] { m_tasks.start(chooseFile()); });
    cmdExcel->setFixedWidth(2 * cmdExcel->fontMetrics().height());
    auto* file = new QHBoxLayout;
    file->addWidget(new QLabel(QStringLiteral("Excel File:")));
    file->addWidget(txtFile);
    file->addWidget(cmdExcel);

    optFeedRowByRow = new QRadioButton(QStringLiteral("Feed - Row By Row"));
    auto* optFeedSnapShot = new QRadioButton(QStringLiteral("Feed - SnapShot"));
    const bool rowByRow = m_suite.common.ReadIniValue("ExcelFeedRowByRow", "Settings") == "1";
    (rowByRow ? optFeedRowByRow : optFeedSnapShot)->setChecked(true);
    cmdStartFeed = desktop::newButton("Start Feed", [this] { startOrStop(); });
    auto* cmdMenu = desktop::newButton("Menu", [this] { menus().popup("mnuFile"); });
    QHBoxLayout* commands = desktop::buttonRow({cmdStartFeed, cmdMenu});
    commands->insertWidget(0, optFeedRowByRow);
    commands->insertWidget(1, optFeedSnapShot);

    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addLayout(file);
    layout->addLayout(commands);
    statusBar().addPanel({.text = ready, .stretches = true});

    desktop::on(optFeedRowByRow, &QRadioButton::toggled,
                [this](bool on) { m_suite.common.StoreChoice("ExcelFeedRowByRow", on ? "1" : "0", "Settings"); });
    addMenu();

    const double seconds = text::leadingNumber(m_suite.common.ReadIniValue("ExcelFeedInterval", "Settings", {}, "20"));
    setInterval(seconds == 10 ? 10 : seconds == 20 ? 20 : 30);
    TimerCounter.start(1min);
}

void frmTupka::addMenu()
{
    auto downloads = [this](Template which) {
        return [=, this] { return whileStopped(download(which), stopFirst, 6); };
    };
    auto every = [this](int seconds) -> desktop::MenuLine {
        const std::string number = std::to_string(seconds);
        return {1,
                "mnuFeed" + number + "Seconds",
                "Feed - Every " + number + " Seconds",
                [=, this] { setInterval(seconds); },
                {.checked = [=, this] { return Timer1.interval() == std::chrono::seconds(seconds); }}};
    };
    auto feedAll = [this] {
        return whileStopped(FeedAllViewSheet(), "You have to Stop Feed before using this feature");
    };
    const desktop::MenuLines lines = {
        {0, "mnuFile", ""},
        {1, "mnuDownloadTemplate", "Download - Template", downloads(simpleTemplate)},
        {1, "mnuDownloadTemplate2", "Download - Template (Advanced)", downloads(advancedTemplate)},
        {1, "mnuSep1", "-"},
        {1, "mnuFeedAllViewSheet", "Feed All Excel Sheet Once", feedAll},
        {1, "mnuSep234", "-"},
        every(10),
        every(20),
        every(30),
        {1, "mnuSep44", "-"},
        {1, "mnuKillExcel", "Kill - All Excel Instances", [this] { return tellingErrors(m_suite, "", killExcel()); }},
        {1, "mnuSep55", "-"},
        {1, "mnuHelp", "Help", [this] { return showHelp(); }},
        {1, "mnuSep2", "-"},
        {1, "mnuExit", "Exit", [this] { unload(); }},
    };
    menus().add(m_tasks, lines);
}

void frmTupka::setInterval(int seconds)
{
    Timer1.setInterval(std::chrono::seconds(seconds));
    m_suite.common.StoreChoice("ExcelFeedInterval", std::to_string(seconds), "Settings");
}

SheetFeed::Mode frmTupka::mode() const
{
    return optFeedRowByRow->isChecked() ? SheetFeed::Mode::rowByRow : SheetFeed::Mode::snapshot;
}

Task<void> frmTupka::chooseFile()
{
    co_await desktop::ShowFileDialog(this, {.title = "Open...",
                                            .description = "Input Files (*.xls)",
                                            .pattern = "*.xls;*.xlsx;*.ods", // Calc saves as these too
                                            .extension = "xls",
                                            .box = txtFile});
    m_suite.common.StoreChoice("ExcelFile", desktop::utf8(txtFile->text()), "Settings");
}

// --- Feeding

Task<void> frmTupka::whileStopped(Task<void> command, std::string refusal, int seconds)
{
    if (Timer1.enabled())
        co_return co_await m_suite.tell(refusal, seconds);
    if (std::exchange(m_busy, true))
        co_return; // The status bar says what is under way.
    cmdStartFeed->setEnabled(false);
    const std::optional<Error> error = co_await errorOf(std::move(command));
    m_busy = false;
    cmdStartFeed->setEnabled(true);
    if (error) {
        ShowMessage(ready);
        co_await m_suite.tell(error->description());
    }
}

Task<std::optional<spreadsheet::Book>> frmTupka::OpenTupka()
{
    const std::string path = desktop::utf8(txtFile->text().trimmed());
    if (path.empty() || !files::exists(path)) {
        co_await m_suite.tell((path.empty() ? "" : path + "\nFile not found. ") +
                              "Please select file using ... Button");
        co_return std::nullopt;
    }
    ShowMessage("Checking if Opened");
    if (!co_await m_office.isOpen(files::find(path)))
        ShowMessage("Opening...");
    co_return co_await m_office.open(files::find(path));
}

void frmTupka::startOrStop()
{
    if (!Timer1.enabled())
        return m_tasks.start(whileStopped(startFeed(), ""));
    m_pass.stop();
    stopFeed("Feeding Stopped...");
}

Task<void> frmTupka::startFeed()
{
    const std::optional<spreadsheet::Book> book = co_await OpenTupka();
    if (!book)
        co_return;
    m_pass.stop();
    m_feed.emplace(m_scripts, *book);
    const Setup setup = co_await m_feed->SetViewSheet();
    if (setup == Setup::noViewSheet || setup == Setup::noConfigSheet) {
        ShowMessage("ready..");
        co_return co_await m_suite.tell(setup == Setup::noViewSheet ? noViewSheet : noConfigSheet);
    }
    m_failures = 0;
    m_loadedOf = 0;
    Timer1.setEnabled(true);
    cmdStartFeed->setText(QStringLiteral("Stop Feed"));
    tick();
}

void frmTupka::stopFeed(std::string_view status)
{
    Timer1.stop();
    cmdStartFeed->setText(QStringLiteral("Start Feed"));
    ShowMessage(status);
}

void frmTupka::tick()
{
    m_pass.startIfIdle(timedPass());
}

Task<void> frmTupka::followMarket()
{
    const MarketTime& time = m_suite.marketTime;
    co_await time.confirm();
    m_suite.config.RefreshON = !time.dataIsOld() && time.session() != Session::before && !time.closingPricesAreOut();
}

bool frmTupka::needsPrices() const
{
    const MarketTime& time = m_suite.marketTime;
    return m_suite.config.RefreshON || time.inDoubt() ||
           (time.session() == Session::after && !PriceTime(m_suite, m_scripts).isFinal());
}

Task<void> frmTupka::fetchPrices()
{
    const std::string feed = co_await m_scripts.GetDataString();
    if (hasPrices(feed))
        co_return m_scripts.applyFeed(feed, true);
    // Some hours after the close the feed is another day's. Read with this day's key it has no price; the evening's
    // files have the closing prices.
    const std::string saved = m_suite.common.ReadIniValue("SavedPricesTime", "Settings");
    if (text::leadingNumber(saved) < double(m_suite.marketTime.minuteOfClosingPrices()) || !m_scripts.LoadFiles())
        throw Error(errors::server, "The server sent no prices");
}

Task<void> frmTupka::timedPass()
{
    const MarketTime& time = m_suite.marketTime;
    co_await followMarket();
    const std::int64_t day = m_suite.config.Files123Date;
    if (time.dataIsOld())
        co_return ShowMessage(MarketTime::passingNotice(day));
    const bool isBefore = time.isBeforeBell();
    if (isBefore && std::exchange(m_loadedOf, day) == day)
        co_return;

    ShowMessage("Feeding...");
    std::string stale; // A failure here doesn't stop the feed: the next tick asks again.
    try {
        if (needsPrices())
            co_await fetchPrices();
    } catch (const Error& error) {
        stale = "No new prices: " + error.description();
    }
    try {
        co_await FeedTupka2();
    } catch (const Error& error) {
        ShowMessage("Feeding Error...");
        // After the close there is no further pass that could report the failure.
        if (++m_failures > failuresBorne || !m_suite.config.RefreshON) {
            stopFeed("Feeding Stopped...");
            m_tasks.start(m_suite.tell("Error Feeding Excel - " + error.description() +
                                       "\nStart the Feed again if you closed Excel Or Contact Author"));
        }
        co_return;
    }
    m_failures = 0;
    const bool goesOn = isBefore || needsPrices();
    const std::string trouble = m_feed->hasFormulas() ? stale : noFormulas;
    const std::string status = !trouble.empty() ? trouble
                               : isBefore       ? "The market is not open yet: the feed waits"
                               : goesOn         ? "Last: " + text::format(time.now(), "hh:mm:ss")
                                                : "Market Closed...";
    if (goesOn)
        ShowMessage(status);
    else
        stopFeed(status);
}

Task<void> frmTupka::FeedTupka2()
{
    if (co_await m_feed->followActiveSheet() == Setup::noConfigSheet)
        m_tasks.start(m_suite.tell("Config Sheet not found."));
    ShowMessage("Feeding Excel " + m_feed->viewSheet());
    co_await m_feed->write(mode());
}

Task<void> frmTupka::FeedAllViewSheet()
{
    const std::optional<spreadsheet::Book> book = co_await OpenTupka();
    if (!book)
        co_return;
    const std::int64_t day = m_suite.config.Files123Date;
    co_await followMarket();
    if (m_suite.marketTime.dataIsOld())
        throw Error(errors::invalidArgument, MarketTime::passingNotice(day));
    if (needsPrices())
        co_await fetchPrices();
    SheetFeed feed(m_scripts, *book);
    const std::vector<std::string> sheets = co_await feed.viewSheets();
    if (sheets.empty()) // LibreOffice also opens an empty or damaged file, as a sheet of text.
        throw Error(errors::invalidArgument, noViewSheet);
    for (const std::string& sheet : sheets) {
        co_await book->activate(sheet);
        ShowMessage("Feeding Excel " + sheet);
        if (const Setup setup = co_await feed.choose(sheet); setup == Setup::ready)
            co_await feed.write(mode());
        else
            co_await m_suite.tell(setup == Setup::noConfigSheet ? noConfigSheet : noFormulas);
    }
    if (day != m_suite.config.Files123Date)
        co_return co_await FeedAllViewSheet(); // The first sheets still have the figures of the day before.
    ShowMessage("Feed All Excel Sheet Done");
}

Task<void> frmTupka::minutePassed()
{
    const MarketTime& time = m_suite.marketTime;
    const bool wasOpen = m_suite.config.RefreshON;
    if (time.minute() % 5 == 0)
        co_await m_suite.config.SyncServerTime();
    co_await followMarket();
    if (time.dataIsOld())
        ShowMessage(MarketTime::passingNotice(m_suite.config.Files123Date));
    else if (wasOpen && !m_suite.config.RefreshON)
        ShowMessage("Market is Closed...");
}

/// Needs no more than this: a feed that is on writes the new day's figures with its next pass.
Task<bool> frmTupka::takeNewDay()
{
    if (!Timer1.enabled() && !m_busy)
        ShowMessage(ready);
    co_return true;
}

// --- The other commands

Task<void> frmTupka::download(Template which)
{
    ShowMessage(ready);
    if (!co_await m_suite.common.ShowMsgBox("Are you sure you want to download Sample Template Excel File?\n"
                                            "Download only if you don't have any existing template",
                                            Common::secondIsDefault, "Yes", "No"))
        co_return;
    std::string code = text::format(m_suite.clock.now(), "hhnnss");
    std::ranges::reverse(code);
    if (co_await desktop::inputBox(this, {"Enter Confirmation code " + code, "Tupka"}) != code)
        co_return co_await m_suite.tell("Invalid Code. Please try again");

    const std::string proposed = desktop::utf8(QDir::home().filePath(desktop::qt(which.name)));
    const std::string path = co_await desktop::ShowFileDialog(this, {.kind = desktop::FileDialog::save,
                                                                     .title = "Save As",
                                                                     .description = "Excel File (*.xls)",
                                                                     .pattern = "*.xls",
                                                                     .name = proposed,
                                                                     .extension = "xls"});
    if (path.empty())
        co_return;
    if (files::exists(path) &&
        !co_await m_suite.confirm(path + "\n\nFile already exists. Would you like to replace the existing file?"))
        co_return;

    ShowMessage("downloading...");
    if (!co_await downloadTemplate(m_suite, which, path))
        throw Error(errors::server, "Error downloading file. Please try again");
    txtFile->setText(desktop::qt(path));
    ShowMessage(ready);
}

// Runs outside `whileStopped`, since it is the way out when one of those commands waits for a spreadsheet that hangs.
Task<void> frmTupka::killExcel()
{
    if (Timer1.enabled())
        co_return co_await m_suite.tell(stopFirst, 6);
    if (co_await m_suite.confirm("You may lose your unsaved changes in Excel Files. Are you sure you want to continue?",
                                 Suite::Enter::no))
        co_await m_office.closeSpreadsheets();
}

Task<void> frmTupka::showHelp()
{
    m_suite.common.PostServerLog("Excel Feed » Help", 5);
    return m_suite.common.ShowWebPage(m_suite.config.WebUrl() + "/help/ExcelFeed.mht", "Brackmoor - Excel Feed Help",
                                      8000, 16000);
}

}
