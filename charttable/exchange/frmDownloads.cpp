#include "charttable/exchange/frmDownloads.h"

#include <QEvent>
#include <QLabel>
#include <QStyle>

#include "charttable/exchange/DayFiles.h"
#include "platform/desktop/Controls.h"
#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"

using desktop::qt;
using desktop::utf8;

namespace charttable {

namespace {

constexpr desktop::Color blue = desktop::rgb(0, 0, 255), red = desktop::rgb(255, 0, 0);

constexpr std::string_view section = "Settings";

// A failure's message ends with these: by them the maker tells where it failed.
enum Step { cashDownload = 19, cashConversion = 23, fnoDownload = 28, fnoConversion = 32 };

std::string dayText(std::int64_t day, std::string_view pattern)
{
    return text::format(text::fromDays(day), pattern);
}

std::string missingLine(std::int64_t day)
{
    return dayText(day, "DD-MMM-YYYY, DDDD") + " File not exists";
}

std::int64_t dayOf(std::string_view text)
{
    return Configuration::GetDays(strictDate(text));
}

bool isNotPublished(const Error& error)
{
    const auto* noPage = dynamic_cast<const NoPage*>(&error);
    return noPage && noPage->status() == 404;
}

/// Knows only the holidays that fall on the same date every year.
bool IsHoliday(std::int64_t day)
{
    return Common::ContainsText("26-JAN, 14-APR, 15-AUG, 01-MAY, 02-OCT, 25-DEC", dayText(day, "DD-MMM"));
}

QHBoxLayout* line(std::initializer_list<QWidget*> controls, QWidget* stretching)
{
    auto* row = new QHBoxLayout;
    row->setContentsMargins({});
    row->setSpacing(10);
    for (QWidget* control : controls)
        row->addWidget(control, control == stretching);
    return row;
}

}

frmDownloads::frmDownloads(Suite& suite) : m_suite(suite), m_copies(suite)
{
    setCaption("Download NSE Bhavcopie's");
    setFrame({.resizable = false});
    setTopMost(true);
    layOut();
}

void frmDownloads::layOut()
{
    auto* Label1 = new QLabel(qt("In Folder:"));
    auto* Label2 = new QLabel(qt("For Date:"));
    auto* Image1 = new QLabel;
    auto* rangeRow = new QWidget;

    const int em = fontMetrics().height();
    Label2->setMinimumWidth(Label1->sizeHint().width());
    cboDate->setEditable(true);
    cboDate->setInsertPolicy(QComboBox::NoInsert);
    cboDate->setCompleter(nullptr);
    cboDate->setMaxVisibleItems(15);
    cboDate->setMinimumWidth(8 * em);
    Image1->setPixmap(style()->standardIcon(QStyle::SP_DriveNetIcon).pixmap(24, 24));
    lblStatus->setMinimumWidth(17 * em);

    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addLayout(line({chkBhavcopy, chkBhavcopyNFO, chkInMetaStock}, chkInMetaStock));
    layout->addLayout(line({Label1, txtFolder}, txtFolder));
    layout->addLayout(line({Label2, cboDate, chkClose}, chkClose));
    QHBoxLayout* dayRow = line({Image1, lblStatus}, lblStatus);
    dayRow->addLayout(desktop::buttonRow({cmdDownload, cmdImport}));
    layout->addLayout(dayRow);
    QHBoxLayout* days = line({txtFromDate, txtToDate}, nullptr);
    days->addLayout(desktop::buttonRow({cmdDownLoadRange, cmdBSEBhavCopy}));
    rangeRow->setLayout(days);
    layout->addWidget(rangeRow);

    const bool administrator = m_suite.config.AdminUser;
    cmdImport->setVisible(administrator);
    rangeRow->setVisible(administrator);
    cmdDownLoadRange->setEnabled(administrator);
}

void frmDownloads::onLoad()
{
    constexpr int daysBack = 20;
    const std::int64_t today = m_suite.marketTime.day();
    for (std::int64_t day = today; day >= today - daysBack; --day)
        if (!text::isWeekend(day))
            cboDate->addItem(qt(dayText(day, "dd MMM YYYY")));
    cboDate->setCurrentText(qt(dayText(m_suite.config.Files123Date, "dd MMM YYYY")));

    const Common& common = m_suite.common;
    const bool administrator = m_suite.config.AdminUser;
    const auto ticked = [&](std::string_view key) {
        return text::leadingNumber(common.ReadIniValue(key, section)) != 0;
    };
    txtFolder->setText(qt(common.ReadIniValue("InFolder", section, {}, m_suite.config.fireDir())));
    chkBhavcopy->setChecked(true);
    chkBhavcopyNFO->setChecked(administrator || ticked("InFnO"));
    chkInMetaStock->setChecked(!administrator && ticked("InMetaStock"));
    if (administrator)
        chkClose->setText(qt("Close After Successful Import"));

    if (!administrator) // who has four buttons, of which none is the obvious one
        setDefaultButton(cmdDownload);
    desktop::closeOnEscape(*this);
    desktop::on(cmdDownload, &QPushButton::clicked, [this] { m_tasks.start(download()); });
    desktop::on(cmdImport, &QPushButton::clicked, [this] { m_tasks.start(importDay()); });
    desktop::on(cmdDownLoadRange, &QPushButton::clicked, [this] {
        m_unanswered = 0;
        m_tasks.start(tellingErrors(m_suite, "", range("downloading ", &frmDownloads::DownloadDay)));
    });
    desktop::on(cmdBSEBhavCopy, &QPushButton::clicked, [this] {
        m_tasks.start(tellingErrors(m_suite, "", range("importing ", &frmDownloads::importBseDay)));
    });
    txtFromDate->installEventFilter(this);
    txtToDate->installEventFilter(this);
    centerOnScreen();
}

bool frmDownloads::eventFilter(QObject* object, QEvent* event)
{
    if (event->type() != QEvent::MouseButtonDblClick || (object != txtFromDate && object != txtToDate))
        return Window::eventFilter(object, event);
    if (object == txtFromDate)
        txtFromDate->setText(qt("01-JAN-2010"));
    else
        txtToDate->setText(qt(dayText(m_suite.marketTime.day(), "DD-MMM-YYYY")));
    return true;
}

void frmDownloads::showStatus(std::string_view text)
{
    lblStatus->setText(qt(text));
}

std::string frmDownloads::folder() const
{
    const std::string text = utf8(txtFolder->text());
    return text.ends_with('/') ? text : text + "/";
}

// --- One day

Task<void> frmDownloads::download()
{
    lblStatus->setInk(blue);
    if (!files::folderExists(utf8(txtFolder->text()))) {
        co_await m_suite.tell("Folder Not Exists\r\n" + utf8(txtFolder->text()));
        txtFolder->setFocus();
        co_return;
    }
    cmdDownload->setEnabled(false);
    cmdImport->setEnabled(false);
    txtFolder->setText(qt(folder()));
    m_suite.common.StoreChoices({{"InFolder", folder()},
                                 {"InFnO", chkBhavcopyNFO->isChecked() ? "1" : "0"},
                                 {"InMetaStock", chkInMetaStock->isChecked() ? "1" : "0"}},
                                section);
    const std::string date = utf8(cboDate->currentText()); // as it stood at the click: the user may type on meanwhile
    int step = 0;
    std::string failure;
    try {
        co_await downloadFiles(date, step);
    } catch (const Error& error) {
        if (isNotPublished(error))
            failure = std::string("The exchange has no ") + (step == fnoDownload ? "F&O" : "cash") + " files for " +
                      date + (dayOf(date) < m_suite.marketTime.day() ? "" : " yet") +
                      ".\r\nPlease choose an earlier date.";
        else
            failure = error.description() + "\r\nPlease try again " + std::to_string(step);
    }
    cmdDownload->setEnabled(true);
    cmdImport->setEnabled(true);
    if (failure.empty())
        co_return;
    lblStatus->setInk(red);
    showStatus("Error....");
    co_await m_suite.tell(failure);
}

Task<void> frmDownloads::downloadFiles(std::string date, int& step)
{
    const bool cash = chkBhavcopy->isChecked(), fno = chkBhavcopyNFO->isChecked(),
               convert = chkInMetaStock->isChecked();
    const std::string place = folder();
    if (!cash && !fno)
        co_return showStatus("Files failed to download");

    if (cash) {
        step = cashDownload;
        showStatus(""); // what the last click ended with doesn't hold for this one
        co_await m_copies.GetCashCopy(dayOf(date), place);
        if (convert) {
            step = cashConversion;
            showStatus("converting nse bhavcopy file...");
            co_await events::nextTurn();
            m_copies.ConvertCashToMetaStock(dayOf(date), place);
        }
    }
    if (fno) {
        step = fnoDownload;
        showStatus("downloading fno bhavcopy file...");
        co_await m_copies.GetFnOCopy(dayOf(date), place);
        if (convert) {
            step = fnoConversion;
            showStatus("converting fno bhavcopy file...");
            co_await events::nextTurn();
            m_copies.ConvertFnOToMetaStock(dayOf(date), place);
        }
    }
    showStatus("Download Process Completed....");
    std::string log = "File - Download - ";
    for (const bool ticked : {cash, fno, convert})
        log += ticked ? "Y - " : "N - ";
    m_suite.common.PostServerLog(log + date, 2);
    if (chkClose->isChecked() && !m_suite.config.AdminUser)
        unload();
}

Task<void> frmDownloads::importDay()
{
    constexpr const char* done = "NSE data imported successfully...";
    const std::string date = utf8(cboDate->currentText());
    const bool deleteFirst =
        co_await m_suite.common.ShowMsgBox("Do you want to delete the records if already exists for date " + date + "?",
                                           Common::secondIsDefault, "Yes, Delete", "Don't Delete");
    const GetBhavCopies::Steps steps{deleteFirst, chkBhavcopy->isChecked(), chkBhavcopyNFO->isChecked()};
    std::string failure;
    try {
        m_copies.importDay(dayOf(date), folder(), steps, [this](std::string_view text) { showStatus(text); });
    } catch (const Error& error) {
        failure = error.description() + "\r\nPlease try again";
        showStatus("");
    }
    if (!failure.empty())
        co_return co_await m_suite.tell(failure);
    if (!steps.cash && !steps.fno)
        co_return co_await m_suite.tell("Files not found. Please extract if downloaded");

    lblStatus->setInk(blue);
    showStatus(done);
    m_suite.common.PostServerLog("04. Admin - NSE Bhavcopy - Import - " + date, 3);
    co_await m_suite.tell(done);
    if (chkClose->isChecked())
        unload();
}

// --- A range of days

Task<void> frmDownloads::range(std::string doing, DayWork work)
{
    if (!files::folderExists(utf8(txtFolder->text())))
        co_return co_await m_suite.tell("Folder does not exists\r\n" + utf8(txtFolder->text()));
    const std::int64_t first = dayOf(utf8(txtFromDate->text())), last = dayOf(utf8(txtToDate->text()));
    const std::string place = folder();
    lblStatus->setInk(blue);
    int days = 0, missing = 0;
    for (std::int64_t day = first; day <= last; ++day) {
        if (text::isWeekend(day) || IsHoliday(day))
            continue;
        showStatus(doing + dayText(day, "DD-MMM-YYYY"));
        co_await events::nextTurn();
        ++days;
        if (!co_await (this->*work)(day, place))
            ++missing;
    }
    if (missing == 0)
        co_return showStatus("done...");
    lblStatus->setInk(red);
    showStatus(std::to_string(missing) + " of " + std::to_string(days) + (days == 1 ? " day" : " days") + " missing");
}

Task<bool> frmDownloads::DownloadDay(std::int64_t day, std::string folder)
{
    constexpr int deadAfter = 3; // unanswered days in a row; single ones also happen while the server is up
    try {
        co_await m_copies.GetCashCopy(day, std::move(folder));
        m_unanswered = 0;
        co_return true;
    } catch (const NoPage& error) {
        m_suite.common.WriteLog(missingLine(day));
        m_unanswered = error.status() == 0 ? m_unanswered + 1 : 0;
        if (m_unanswered >= deadAfter)
            throw;
    }
    co_await m_suite.common.WaitSeconds(5);
    co_return false;
}

Task<bool> frmDownloads::importBseDay(std::int64_t day, std::string folder)
{
    if (m_copies.ImportBSECashCopy(day, folder))
        co_return true;
    m_suite.common.WriteLog(missingLine(day));
    co_return false;
}

}
