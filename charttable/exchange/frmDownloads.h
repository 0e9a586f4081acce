#pragma once
// Downloads and converts the exchange's files of a day. Administrators import them too, and work on ranges of days.

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>

#include "charttable/exchange/GetBhavCopies.h"
#include "platform/desktop/Ink.h"
#include "platform/desktop/Window.h"

namespace charttable {

class frmDownloads : public desktop::Window
{
public:
    explicit frmDownloads(Suite& suite);

    bool working() const { return !m_tasks.idle(); }

    QCheckBox* chkBhavcopy = new QCheckBox(QStringLiteral("NSE Cash"));
    QCheckBox* chkBhavcopyNFO = new QCheckBox(QStringLiteral("NSE F&&O"));
    QCheckBox* chkInMetaStock = new QCheckBox(QStringLiteral("Convert In Metastock Format"));
    QLineEdit* txtFolder = new QLineEdit;
    QComboBox* cboDate = new QComboBox;
    QCheckBox* chkClose = new QCheckBox(QStringLiteral("Close Window After Successful Download"));
    desktop::InkLabel* lblStatus = new desktop::InkLabel;
    QPushButton* cmdDownload = new QPushButton(QStringLiteral("Download"));
    QPushButton* cmdImport = new QPushButton(QStringLiteral("Import"));
    QLineEdit* txtFromDate = new QLineEdit;
    QLineEdit* txtToDate = new QLineEdit;
    QPushButton* cmdDownLoadRange = new QPushButton(QStringLiteral("NSE"));
    QPushButton* cmdBSEBhavCopy = new QPushButton(QStringLiteral("Import BSE"));

protected:
    void onLoad() override;
    void onUnload() override { m_tasks.stop(); }
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    /// Whether the day's file was there.
    using DayWork = Task<bool> (frmDownloads::*)(std::int64_t day, std::string folder);

    void layOut();
    void showStatus(std::string_view text);
    std::string folder() const; // with "/" at its end

    Task<void> download();
    Task<void> downloadFiles(std::string date, int& step);
    Task<void> importDay();
    Task<void> range(std::string doing, DayWork work);
    Task<bool> DownloadDay(std::int64_t day, std::string folder);
    Task<bool> importBseDay(std::int64_t day, std::string folder);

    Suite& m_suite;
    GetBhavCopies m_copies;
    int m_unanswered = 0; // days of a range without an answer, in a row
    events::Tasks m_tasks;
};

}
