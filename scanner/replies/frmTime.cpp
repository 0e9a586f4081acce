#include "scanner/replies/frmTime.h"

#include <QLabel>
#include <algorithm>

#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "shared/settings/Suite.h"

namespace scanner {

namespace {

constexpr int open = 555; // minutes of the day
constexpr int times[] = {570, 585, 600, 615, 630, 660, 690, 720, 780, 840, 900};
constexpr int usualTime = 2; // 10:00

}

frmTime::frmTime(const Suite& suite) : m_suite(suite)
{
    setCaption("Time");
    setFrame({.resizable = false, .taskbar = false});
    setTopMost(true);
}

void frmTime::onLoad()
{
    const std::int64_t midnight = m_suite.config.Files123Date * 1440;
    auto* Label1 =
        new QLabel(QStringLiteral("Select Time to load BP & SP.  Brackmoor reads the bar chart up to this time "
                                  "and loads the possible buy and sell prices for intraday trading."));
    Label1->setWordWrap(true);
    Label1->setFixedWidth(20 * Label1->fontMetrics().height());
    txtTime = new QComboBox;
    for (int time : times)
        if (m_suite.marketTime.minute() >= midnight + time)
            txtTime->addItem(desktop::qt(text::format(text::fromMinutes(time), "hh:mm AMPM")), time - open);
    txtTime->setCurrentIndex(std::min(usualTime, txtTime->count() - 1));
    chkClose = new QCheckBox(QStringLiteral("Load Close"));
    auto* cmdOK = desktop::newButton("OK", [this, midnight] {
        OKClicked = true;
        iBars = txtTime->currentData().toInt();
        TillTime = midnight + open + iBars;
        hide();
    });
    cmdOK->setEnabled(txtTime->count() > 0);
    auto* cmdCancel = desktop::newButton("&Close", [this] { hide(); });

    auto* choice = new QHBoxLayout;
    choice->addWidget(txtTime, 1);
    choice->addWidget(chkClose, 1);
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addWidget(Label1);
    layout->addLayout(choice);
    layout->addLayout(desktop::buttonRow({cmdOK, cmdCancel}));

    body()->setPalette(QPalette(QColor(240, 241, 244), QColor(255, 255, 192))); // light controls, in the dark look too
    body()->setBackgroundRole(QPalette::Window);

    setDefaultButton(cmdOK);
    setCancelButton(cmdCancel);
}

desktop::Closing frmTime::onClose(desktop::ClosedBy by)
{
    return by == desktop::ClosedBy::user ? desktop::Closing::hide : desktop::Closing::unload;
}

}
