#include "portfolio/download/frmDownloadFile.h"

#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>

#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"

namespace portfolio {

using namespace std::chrono_literals;

frmDownloadFile::frmDownloadFile(Suite& suite) : m_suite(suite), m_client(suite.clock)
{
    setCaption("Download Internet File");
}

void frmDownloadFile::onLoad()
{
    txtUrl = new QLineEdit(desktop::qt(m_suite.config.WebUrl() + "in99/JexExcel.zip"));
    txtUrl->setMinimumWidth(26 * txtUrl->fontMetrics().height());
    txtSaveAs = new QLineEdit(desktop::qt(m_suite.config.fireDir() + "JexExcel.zip"));
    lblStatus = new QLabel(QStringLiteral("Status..."));
    lblStatus->setWordWrap(true);
    lblStatus->setAlignment(Qt::AlignTop);
    lblStatus->setMinimumHeight(3 * lblStatus->fontMetrics().lineSpacing());
    auto* cmdDownload = desktop::newButton("&Download", [this] {
        m_tasks.start(DownloadInternetFile(desktop::utf8(txtUrl->text()), desktop::utf8(txtSaveAs->text())));
    });
    auto* cmdCancel = desktop::newButton("&Cancel", [this] {
        if (!m_tasks.idle())
            showStatus("Status...");
        m_tasks.stop();
    });

    auto* form = new QFormLayout;
    form->addRow(QStringLiteral("Url:"), txtUrl);
    form->addRow(QStringLiteral("SaveAs:"), txtSaveAs);
    form->addRow(QStringLiteral("Status:"), lblStatus);
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addLayout(form);
    layout->addLayout(desktop::buttonRow({cmdDownload, cmdCancel}));
}

void frmDownloadFile::showStatus(std::string_view status)
{
    lblStatus->setText(desktop::qt(status));
}

Task<void> frmDownloadFile::DownloadInternetFile(std::string url, std::string path)
{
    auto showWaiting = [this] { showStatus("State 1: " + text::format(m_suite.clock.now(), "dd-MMM-YYYY hh:mm:ss")); };
    events::Timer waiting(m_suite.clock, showWaiting);
    waiting.start(1s);
    showWaiting();

    http::Request request(url);
    request.limit = 10min;
    request.mostBytes = http::largestFile;
    try {
        const http::Reply reply = co_await m_client.download(std::move(request), path);
        if (reply.status != 200)
            throw Error(errors::server, "The server answered " + std::to_string(reply.status) + ".");
        const std::optional<double> length = text::number(reply.header("Content-Length"));
        showStatus("File Size: " + (length ? text::fixed(*length / 1024000, 1) : "") + " Mbytes\nLast Modified: " +
                   reply.header("Last-Modified") + "\nBinary Data Size: " + text::fromNumber(files::size(path)));
    } catch (const Error& error) {
        showStatus("Download failed: " + error.description());
    }
}

}
