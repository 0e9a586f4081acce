#include "scanner/scans/frmScanner.h"

#include <QLabel>
#include <QLineEdit>

#include "platform/desktop/Controls.h"
#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "scanner/loop/Progress.h"
#include "scanner/scans/RowChoices.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/filters/DocumentDialogs.h"

using desktop::qt;
using desktop::rowOf;

namespace scanner {

namespace {

struct Box {
    std::string_view key;
    std::string_view usual;
    int longest;                         // characters
    double TechParams::*bound = nullptr; // null for a period
};

constexpr Box parameterBoxes[] = {
    {"i12EMA", "12", 2},
    {"i26EMA", "26", 2},
    {"i9EMA", "9", 2},
    {"iRSI", "14", 2},
    {"i5EMA", "5", 3},
    {"i20EMA", "20", 3},
    {"txtRSI1", "25", 2, &TechParams::txtRSI1},
    {"txtRSI2", "70", 2, &TechParams::txtRSI2},
    {"iK", "14", 3},
    {"iD", "3", 3},
    {"txtSK1", "20", 2, &TechParams::txtSK1},
    {"txtSK2", "80", 2, &TechParams::txtSK2},
};

constexpr desktop::Color yellow = desktop::rgb(255, 255, 0);
constexpr desktop::Color lightYellow = desktop::rgb(255, 255, 128);
constexpr desktop::Color toolTipYellow = desktop::rgb(255, 255, 225);

/// Sets a control's background, with black letters in the dark look too.
void tint(QWidget* control, desktop::Color color)
{
    QPalette colors = control->palette();
    colors.setColor(QPalette::Base, desktop::toQColor(color));
    colors.setColor(QPalette::Button, desktop::toQColor(color));
    colors.setColor(QPalette::Text, Qt::black);
    colors.setColor(QPalette::ButtonText, Qt::black);
    control->setPalette(colors);
}

/// The chosen position. A list that could not be filled stands on the newest row.
int positionIn(const QComboBox* rows)
{
    return std::max(rows->currentIndex(), 0);
}

desktop::FileQuestion scanFile(std::string title)
{
    return {.title = std::move(title), .description = "Scan SQL (*.ss)", .pattern = "*.ss"};
}

}

frmScanner::frmScanner(Scans& scans) : m_scans(scans), m_suite(scans.suite)
{
    setCaption("Scanner - Brackmoor");
    setFrame({.resizable = false});
    layOut();
}

void frmScanner::Initialize()
{
    for (const BarFrame& frame : databaseFrames)
        if (m_suite.config.useYahoo || !isIntraday(frame.interval))
            cboChart->addItem(qt(frame.caption() + " Chart"));
    chkUpdateData->Selected(true);
    boxes->onChange = [this] { choices->relabel(*boxes); };
    desktop::on(cboChart, &QComboBox::currentIndexChanged, [this] { chartChanged(); });
    chartChanged();
    centerOnScreen();
}

void frmScanner::onUnload()
{
    for (events::Tasks* tasks : {&m_filling, &m_scanning, &m_tasks})
        tasks->stop();
}

// --- Controls

void frmScanner::layOut()
{
    for (QComboBox* list : {cboChart, cboFrom, cboTo}) {
        tint(list, yellow);
        list->setMinimumContentsLength(list == cboChart ? 12 : 16);
        list->setMaxVisibleItems(31);
    }
    for (const Box& box : parameterBoxes)
        boxes->box(box.key).setMaxLength(box.longest);
    // Fifteen rows at their own height would push the buttons off a laptop's screen.
    for (QWidget* choice : choices->findChildren<QCheckBox*>())
        choice->setFixedHeight(choice->fontMetrics().height() + 2);
    chkUseLastScannedParameters->setToolTip(qt("Last Set Parameters"));
    chkUseStandardTechnicalParameters->setToolTip(qt("Parameters that you build Excel with"));
    chkUpdateData->setToolTip(qt("if not selected then Scan will perform on last updated data"));
    chkUseLastScannedParameters->MouseEntryBackground = lightYellow;
    chkUseStandardTechnicalParameters->MouseEntryBackground = lightYellow;
    chkUpdateData->MouseEntryBackground = yellow;
    chkUseLastScannedParameters->onClick = [this] { useLastParameters(); };
    chkUseStandardTechnicalParameters->onClick = [this] { useBuildParameters(); };
    auto* cmdUnSelectAll = desktop::newButton("UnSelect All", [this] { choices->select(""); });

    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->setSpacing(6);
    layout->addLayout(rowOf({desktop::inBold(new QLabel(qt("Scan:"))), cboChart, nullptr,
                             desktop::inBold(new QLabel(qt("Between:"))), cboFrom, cboTo}));
    layout->addLayout(rowOf({desktop::inBold(new QLabel(qt("With Following Technical Parameters & Crosses"))), nullptr,
                             chkUseLastScannedParameters, chkUseStandardTechnicalParameters}));
    layout->addWidget(boxes);
    layout->addWidget(choices);
    layout->addLayout(rowOf({desktop::inBold(new QLabel(qt("Scan SQL:"))),
                             new QLabel(qt("Example: (2.High < 3.High & 1.SK > 80 & 1.Close > MaxHigh(2, 10)). ")),
                             nullptr, cmdUnSelectAll}));
    layout->addLayout(expressionRow());
    layout->addLayout(buttons());
}

QLayout* frmScanner::expressionRow()
{
    QFont code(QStringLiteral("Courier New"), 10);
    code.setStyleHint(QFont::Monospace);
    txtScanScript->setFont(code);
    txtScanScript->setTabChangesFocus(true);
    txtScanScript->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
    txtScanScript->setFixedHeight(84);
    tint(txtScanScript, toolTipYellow);

    auto* column = new QVBoxLayout;
    column->setSpacing(3);
    const auto add = [&](const char* letter, const char* toolTip, Task<void> (frmScanner::*command)()) {
        auto* button =
            desktop::newButton(letter, [=, this] { m_tasks.start(tellingErrors(m_suite, "", (this->*command)())); });
        button->setToolTip(qt(toolTip));
        button->setFixedSize(30, 26);
        column->addWidget(button);
    };
    add("O", "Open File", &frmScanner::openFile);
    add("S", "Save File", &frmScanner::saveFile);
    add("V", "Verify Script", &frmScanner::verify);
    QHBoxLayout* row = rowOf({txtScanScript});
    row->addLayout(column);
    return row;
}

QLayout* frmScanner::buttons()
{
    auto* cmdHelp = desktop::newButton("&Help", [this] {
        m_suite.common.PostServerLog("Help - Brackmoor Help", 3);
        const std::string page = m_suite.config.WebUrl() + "help/scanscript.htm";
        m_tasks.start(m_suite.common.ShowWebPage(page, "Brackmoor Help", 8000, 16000));
    });
    auto* cmdCancel = desktop::newButton("&Cancel", [this] { unload(); });
    setDefaultButton(cmdOK);
    setCancelButton(cmdCancel);
    desktop::on(cmdOK, &QPushButton::clicked, [this] { m_scanning.startIfIdle(start()); });
    QHBoxLayout* row = rowOf({chkUpdateData});
    row->addLayout(desktop::buttonRow({cmdHelp, desktop::inBold(cmdOK), cmdCancel}), 1);
    return row;
}

const BarFrame& frmScanner::chart() const
{
    return databaseFrames[cboChart->currentIndex()];
}

std::string frmScanner::expression() const
{
    return text::replace(desktop::utf8(txtScanScript->toPlainText()), "\n", "\r\n");
}

void frmScanner::expression(std::string_view text)
{
    txtScanScript->setPlainText(qt(text::replace(text, "\r\n", "\n")));
}

// --- Settings

std::string frmScanner::ScannerKey() const
{
    return "Scanner" + std::to_string(cboChart->currentIndex());
}

std::string frmScanner::stored(std::string_view key, std::string_view missing) const
{
    return m_suite.common.ReadIniValue(key, ScannerKey(), m_suite.config.CSettingsIni(), missing);
}

void frmScanner::chartChanged()
{
    m_filling.stop();
    cboFrom->clear();
    cboTo->clear();
    SetLastScannedValues();
    if (chkUseStandardTechnicalParameters->Selected())
        useBuildParameters();
    m_filling.start(fillRowLists());
}

Task<void> frmScanner::fillRowLists()
{
    cmdOK->setEnabled(false);
    const std::string failure = co_await updateRows();
    selectStoredRows();
    cmdOK->setEnabled(true);
    if (!failure.empty()) {
        co_await events::nextTurn(); // The dialog shows first.
        co_await m_suite.tell(failure);
    }
}

/// Returns what went wrong. An old file still has rows to choose from.
Task<std::string> frmScanner::updateRows()
{
    dfile index(m_suite, leadingIndex);
    std::string failure;
    if (const std::optional<Error> error = co_await errorOf(index.Update(chart().interval)))
        failure = error->description() + " (1)";
    try {
        nameRows(rowChoices(m_suite, index, chart().interval));
    } catch (const Error& error) {
        failure = error.description() + " (2)";
    }
    co_return failure;
}

/// Puts names into the row lists. The chosen positions stay, since row 1 is always the newest; without a price file,
/// the old names stay too.
void frmScanner::nameRows(const std::vector<std::string>& choices)
{
    if (choices.empty())
        return;
    for (QComboBox* list : {cboFrom, cboTo}) {
        for (int row = 0; row < std::ssize(choices); ++row) {
            if (row == list->count())
                list->addItem({});
            list->setItemText(row, qt(choices[std::size_t(row)]));
        }
        while (list->count() > std::ssize(choices))
            list->removeItem(list->count() - 1);
    }
}

/// The dialog may have been open for hours, so its row lists are brought up to date.
Task<void> frmScanner::followRows()
{
    co_await updateRows(); // The scan meets the same error, and tells the user.
}

void frmScanner::onActivate()
{
    m_filling.startIfIdle(followRows());
}

void frmScanner::SetLastScannedValues()
{
    for (const Box& box : parameterBoxes)
        boxes->box(box.key).setText(qt(stored(box.key, box.usual)));
    choices->select(stored("iNotifications", "|4|5|6|7"));
    expression(text::replace(stored("ScanScript", ""), "^nl", "\n"));
    selectStoredRows();
}

void frmScanner::selectStoredRows()
{
    const auto select = [](QComboBox* list, double position) {
        if (position >= 0 && position < list->count())
            list->setCurrentIndex(int(position));
    };
    select(cboFrom, text::number(stored("iScanFrom", "0")).value_or(-1));
    for (double position : {5.0, 10.0, text::number(stored("iScanTo", "0")).value_or(-1)})
        select(cboTo, position); // the last that the list has
}

void frmScanner::useBuildParameters()
{
    const bool on = chkUseStandardTechnicalParameters->Selected();
    if (on)
        chkUseLastScannedParameters->Selected(false);
    files::IniEntries bounds; // the typed ones stay, since the caches don't depend on them
    for (const Box& box : parameterBoxes)
        if (box.bound)
            bounds.emplace_back(box.key, boxes->typed(box.key));
    boxes->useBuildParameters(m_suite, on);
    boxes->setEntries(bounds);
}

void frmScanner::useLastParameters()
{
    if (chkUseLastScannedParameters->Selected()) {
        chkUseStandardTechnicalParameters->Selected(false);
        SetLastScannedValues();
    }
    boxes->useBuildParameters(m_suite, false);
}

void frmScanner::storeSettings() const
{
    const std::string chart = std::to_string(cboChart->currentIndex());
    const std::string to = std::to_string(positionIn(cboTo));
    files::IniEntries entries = boxes->entries();
    entries.insert(entries.begin(), {"ScanTo", to});
    entries.insert(entries.end(), {{"iNotifications", choices->selected()},
                                   {"iScanIndex", chart},
                                   {"iScanFrom", std::to_string(positionIn(cboFrom))},
                                   {"iScanTo", to},
                                   {"ScanScript", text::replace(expression(), "\r\n", "^nl")}});
    m_suite.common.WriteIniValue("iScanIndex", chart, "Scanner", m_suite.config.CSettingsIni());
    m_suite.common.WriteIniValues(entries, ScannerKey(), m_suite.config.CSettingsIni());
}

// --- The scan

Task<bool> frmScanner::ValidateParameters()
{
    if (!co_await boxes->validate(m_suite))
        co_return false;
    for (const std::string indicator : {"RSI", "SK"}) {
        double least = 0;
        for (const std::string& key : {"txt" + indicator + "1", "txt" + indicator + "2"}) {
            const std::optional<double> bound = text::number(boxes->typed(key));
            if (!bound || *bound < least || *bound > 100) {
                co_await m_suite.tell("Please enter proper numeric value in " + indicator + " Range");
                boxes->box(key).setFocus();
                co_return false;
            }
            least = *bound;
        }
    }
    co_return true;
}

/// A text that is no number is an error.
TechParams frmScanner::parameters() const
{
    TechParams tp(m_suite);
    for (const Box& box : parameterBoxes) {
        const double value = text::strictNumber(boxes->typed(box.key));
        if (box.bound)
            tp.*box.bound = value;
        else
            tp.set(box.key, text::fromNumber(value));
    }
    tp.iMinutes = chart().interval;
    tp.iFrom = std::min(positionIn(cboFrom), positionIn(cboTo)) + 1;
    tp.iTo = std::max(positionIn(cboFrom), positionIn(cboTo)) + 1;
    tp.Notifications = choices->selected();
    return tp;
}

Task<void> frmScanner::start()
{
    if (!co_await ValidateParameters())
        co_return;
    if (chkUpdateData->Selected() || !isIntraday(chart().interval)) {
        const Outcome named =
            co_await withProgress("Scanning Indicators....", [this](const Show&) { return followRows(); });
        if (!named.done)
            co_return; // The user stopped it.
    }
    m_suite.common.PostServerLog("Scanner - Indicator Scanner", 3);
    storeSettings();
    setState(desktop::WindowState::minimized);

    std::optional<std::string> failure;
    try {
        using Files = IndicatorScan::MinuteFiles;
        const TechParams tp = parameters();
        const ScanQuestion question{tp, rewriteScan(expression(), tp), ScannerKey()};
        if (co_await m_scans.ScanOxa2(question, chkUpdateData->Selected() ? Files::update : Files::asTheyAre))
            co_return;
    } catch (const Error& error) {
        failure = error.description();
    }
    if (failure)
        co_await m_scans.tellError(*failure, 0);
    toFront(); // for the mistake to be put right
}

// --- The expression

Task<void> frmScanner::openFile()
{
    const std::string path = co_await desktop::ShowFileDialog(this, scanFile("Open File"));
    if (!path.empty())
        expression(files::read(path));
}

Task<void> frmScanner::saveFile()
{
    const std::string path = co_await askWhereToSave(m_suite, this, scanFile("Save File"), ".ss");
    if (!path.empty())
        files::save(path, expression() + "\r\n");
}

Task<void> frmScanner::verify()
{
    constexpr int rows = 60;
    const Scripts& scripts = m_scans.sibling.scripts;
    dfile index(m_suite, leadingIndex);
    co_await index.Update(interval::daily);
    CRows table(scripts.market());
    table.os = scripts.find(leadingIndex);
    table.tp.SetBuildParameters();
    table.LoadFile(index.FilePathDOxa(), rows);

    TechParams named(m_suite);
    for (std::string_view key : {"i5EMA", "i20EMA"})
        named.set(key, boxes->typed(key));
    const std::string rewritten = rewriteScan(expression(), named);
    std::string message = "Scan SQL is verified. No Errors";
    try {
        if (!rewritten.empty())
            holdsFor(ScanScript(rewritten), table);
    } catch (const Error& error) {
        message = rewritten + "\nError in Scan SQL\n" +
                  text::replace(text::replace(error.description(), "Plus", "+"), "Minus", "-");
    }
    co_await m_suite.tell(message);
}

}
