#include "scanner/scans/frmScanner2.h"

#include <QLabel>

#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "scanner/loop/StockLoop.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

using desktop::qt;

namespace scanner {

namespace {

/// The date number of the newest minute; 0 while there is none.
std::int64_t lastRefresh(const Scripts& scripts)
{
    dfile file(scripts.market().suite);
    const auto newest = [&](const std::string& name) {
        file.iname(name);
        return dfile::LastUpdated(file.FilePath1());
    };
    std::int64_t date = newest(leadingIndex);
    if (date == 0) // The index may not have been among the scanned stocks.
        for (const Script& stock : scripts)
            date = std::max(date, newest(stock.iName));
    return date;
}

}

frmScanner2::frmScanner2(const Scripts& scripts) : m_suite(scripts.market().suite), m_scripts(scripts)
{
    setCaption("Brackmoor Scanner - Intraday Trend");
    setFrame({.resizable = false, .taskbar = false});
    setTopMost(true);

    auto* note = new QLabel(qt("This Scanner may give you the stocks with current Intraday Trend based of 2 Min Bar "
                               "Chart. For confirmation of contineous trend you have to check for other technicals "
                               "using Excel Charts"));
    note->setWordWrap(true);
    note->setFixedWidth(420);
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addWidget(note);
    layout->addWidget(chkUpdateDB);
    layout->addLayout(desktop::okCancelRow(
        *this, [this] { m_tasks.start(confirm()); }, "Start Scanning", "&Close"));
}

Task<void> frmScanner2::confirm()
{
    const std::int64_t refreshed = lastRefresh(m_scripts);
    const std::string state = refreshed == 0 ? "There is no 1MIN data yet."
                                             : "1MIN data last refreshed on " +
                                                   text::format(Configuration::GetDate(refreshed), "MMM DD, hh:mmAMPM");
    OKClicked = co_await m_suite.confirm(
        "Intra Day trend Scanner scan 1MIN data to identify the trend.\n" + state +
        "\nAre you sure you want to continue?\n\nNote: If 1MIN data is missing or too old then tick \"Update DB Before "
        "Scan\".");
    if (OKClicked)
        m_suite.common.PostServerLog("Scanner - Intraday Scanner", 3);
    hide();
}

}
