#include "scanner/scans/frmScanner2.h"

#include <QLabel>
#include <QPushButton>

#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "scanner/loop/StockLoop.h"
#include "shared/settings/Suite.h"

using desktop::qt;

namespace scanner {

frmScanner2::frmScanner2(Suite& suite) : m_suite(suite)
{
    setCaption("Brackmoor Scanner - Intraday Trend");
    setFrame({.resizable = false, .taskbar = false});
    setTopMost(true);

    auto* note = new QLabel(qt("This Scanner may give you the stocks with current Intraday Trend based of 2 Min Bar "
                               "Chart. For confirmation of contineous trend you have to check for other technicals "
                               "using Excel Charts"));
    note->setWordWrap(true);
    note->setFixedWidth(420);
    auto* cmdOK = new QPushButton(qt("Start Scanning"));
    auto* cmdCancel = new QPushButton(qt("&Close"));
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addWidget(note);
    layout->addWidget(chkUpdateDB);
    layout->addLayout(desktop::buttonRow({cmdOK, cmdCancel}));

    setDefaultButton(cmdOK);
    setCancelButton(cmdCancel);
    desktop::on(cmdOK, &QPushButton::clicked, [this] { m_tasks.start(confirm()); });
    desktop::on(cmdCancel, &QPushButton::clicked, [this] { hide(); });
}

Task<void> frmScanner2::confirm()
{
    dfile index(m_suite);
    index.iname(leadingIndex);
    const Moment refreshed = Configuration::GetDate(dfile::LastUpdated(index.FilePath1()));
    OKClicked = co_await m_suite.confirm(
        "Intra Day trend Scanner scan 1MIN data to identify the trend.\n1MIN data last refreshed on " +
        text::format(refreshed, "MMM DD, hh:mmAMPM") +
        "\nAre you sure you want to continue?\n\nNote: If 1MIN data is too old then tick \"Update DB Before Scan\".");
    if (OKClicked)
        m_suite.common.PostServerLog("Scanner - Intraday Scanner", 3);
    hide();
}

}
