#include "shared/windows/alerts/frmTextFile.h"

#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "platform/files/Files.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"

namespace {

/// The lines of `content` under this heading, which replaces the one that they may begin with.
std::vector<std::string> headed(const std::string& header, std::string_view content, files::EmptyLines empty)
{
    const auto read = files::linesIn(content, empty);
    std::vector<std::string> lines(read.begin(), read.end());
    if (header.empty())
        return lines;
    if (!lines.empty() && lines.front().starts_with(frmTextFile::remark))
        lines.erase(lines.begin());
    lines.insert(lines.begin(), header);
    return lines;
}

}

frmTextFile::frmTextFile(Suite& suite) : m_suite(suite)
{
    setCaption("Text File");
}

void frmTextFile::onLoad()
{
    txtFile = new QPlainTextEdit;
    txtFile->setTabChangesFocus(true);
    txtFile->setMinimumWidth(26 * txtFile->fontMetrics().height());
    auto* cmdSave = desktop::newButton("Save", [this] { m_tasks.start(tellingErrors(m_suite, "", save())); });
    auto* cmdCancel = desktop::newButton("Cancel", [this] { hide(); });
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addWidget(txtFile);
    layout->addLayout(desktop::buttonRow({cmdSave, cmdCancel}));

    setCancelButton(cmdCancel);
    txtFile->setFocus();
}

void frmTextFile::LoadFile(std::string path, std::string header)
{
    const std::string content = files::exists(path) ? files::read(path) : std::string();
    m_path = std::move(path);
    m_header = std::move(header);
    std::string shown;
    for (const std::string& line : headed(m_header, content, files::EmptyLines::keep))
        shown += line + "\n";
    txtFile->setPlainText(desktop::qt(shown));
    txtFile->moveCursor(QTextCursor::End);
}

Task<void> frmTextFile::save()
{
    const auto empty = m_header.empty() ? files::EmptyLines::keep : files::EmptyLines::skip;
    files::saveLines(m_path, headed(m_header, desktop::utf8(txtFile->toPlainText()), empty));
    OKClicked = true;
    hide();
    co_return;
}
