#include "extension/status/frmFilesStatus.h"

#include "extension/common/Server.h"
#include "platform/files/Files.h"
#include "shared/settings/Suite.h"

using namespace std::chrono_literals;
namespace keys = desktop::keys;

namespace extension {

namespace {

/// The row of each line; those between them part the groups.
constexpr int rowOfLine[] = {0, 1, 3, 4, 5, 7, 8, 9};
constexpr double largestDayNumber = 100000;

}

frmFilesStatus::frmFilesStatus(Suite& suite)
    : m_suite(suite), m_tools(suite, *this, *lv, "frmFilesStatus", HeaderRule::none),
      m_timer(suite.clock, [this] { refresh(AskedBy::timer); })
{
}

void frmFilesStatus::onLoad()
{
    using desktop::Align;
    setCaption(title);
    setTopMost(true);
    m_tools.useColorsOf("frmGoogle"); // It has no colours of its own.
    m_tools.fillWindow();
    m_tools.addColumns(
        {{"File", 2835.213}, {"Scripts", 1560.189, Align::left}, {"FileDate", 3284.788, Align::left, "File Date"}});
    while (lv->count() <= std::end(rowOfLine)[-1])
        lv->add("", "");
    Width(11190);
    Height(std::max(3135.0, desktop::twips(lv->rowHeight() * (lv->count() + 2))));
    m_tools.loadLayout();
}

Task<void> frmFilesStatus::LoadMe()
{
    load();
    co_await BrowseFile(AskedBy::user, m_suite.common.ShowLoading("Brackmoor:  Loading Files Status..."));
    if (m_suite.config.AdminUser)
        m_timer.start(10s);
}

void frmFilesStatus::onKeyDown(desktop::Key& key)
{
    if (key.is(keys::space) || key.is(keys::f1 + 4))
        refresh(AskedBy::user);
    else if (key.is(keys::escape) && !m_suite.config.AdminUser)
        unload();
    else
        return;
    key.handled = true;
}

void frmFilesStatus::refresh(AskedBy by)
{
    if (!m_busy)
        m_tasks.start(BrowseFile(by));
}

Task<void> frmFilesStatus::BrowseFile(AskedBy by, std::unique_ptr<LoadingWindow> loading)
{
    std::string failure;
    m_busy = true;
    try {
        const std::string reply = co_await fetchPage(m_suite, "fs.php", "", 60);
        showLines(reply);
        keepCopy(m_suite, "Files.txt", reply);
    } catch (const Error& error) {
        failure = error.description();
    }
    m_busy = false;
    loading.reset();
    const bool isKnown = std::exchange(m_failing, !failure.empty());
    if (m_failing && (by == AskedBy::user || !isKnown))
        co_await m_suite.tell("Error Receiving Files Update Status\n" + failure);
}

void frmFilesStatus::showLines(std::string_view reply)
{
    std::size_t count = 0;
    for (const std::string_view line : files::linesIn(reply, files::EmptyLines::skip)) {
        const std::vector<std::string_view> fields = text::split(line, fieldSeparator);
        const std::optional<double> time = fields.size() > 2 ? text::number(fields[2]) : std::nullopt;
        if (!time || count == std::size(rowOfLine))
            throw unreadableReply();
        desktop::ListRow& row = lv->row(rowOfLine[count++]);
        row.setText(2, text::format(Configuration::GetDate(text::whole(*time)),
                                    *time <= largestDayNumber ? "dddd dd-mmm-yyyy" : "dddd dd-mmm-yy hh:mmAMPM"));
        row.setText(0, fields[0]);
        row.setText(1, fields[1]);
    }
    if (count == 0)
        throw unreadableReply();
}

}
