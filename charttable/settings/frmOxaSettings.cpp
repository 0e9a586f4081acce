#include "charttable/settings/frmOxaSettings.h"

#include <QLabel>
#include <QLineEdit>

#include "charttable/settings/Parameters.h"
#include "platform/desktop/Controls.h"
#include "platform/desktop/DialogParts.h"
#include "shared/settings/Suite.h"

using desktop::CheckBox2;
using desktop::rowOf;

namespace charttable {

frmOxaSettings::frmOxaSettings(Suite& suite, std::string stock, const TechParams& params)
    : m_suite(suite), m_stock(std::move(stock)), m_params(params)
{
    setFrame({.resizable = false});
}

void frmOxaSettings::onLoad()
{
    setCaption("Excel Chart Settings");
    boxes = new ParameterBoxes;
    choices = new CrossingChoices;
    chkUseStandardTechnicalParameters = new CheckBox2("Use Build Excel Parameters");
    chkApplyStock = new CheckBox2("Always Apply this Settings for " + m_stock);
    chkApplyAllStocks = new CheckBox2("Always Apply this Settings for All Stocks");
    auto* cmdUnSelectAll = desktop::newButton("UnSelect All", [this] { choices->select(""); });

    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->setSpacing(8);
    layout->addLayout(rowOf({desktop::inBold(new QLabel(QStringLiteral("Technical Parameters:"))), nullptr,
                             chkUseStandardTechnicalParameters}));
    layout->addWidget(boxes);
    layout->addLayout(rowOf(
        {desktop::inBold(new QLabel(QStringLiteral(" Selected Indicators to Notify:"))), nullptr, cmdUnSelectAll}));
    layout->addWidget(choices);
    layout->addSpacing(6);
    layout->addLayout(rowOf({chkApplyStock, nullptr, chkApplyAllStocks}));
    layout->addLayout(desktop::okCancelRow(*this, [this] { m_tasks.start(accept()); }));

    boxes->onChange = [this] { choices->relabel(*boxes); };
    boxes->setEntries(m_params.entries());
    boxes->box("i12EMA").setFocus();
    choices->select(m_params.Notifications);
    chkUseStandardTechnicalParameters->onClick = [this] {
        boxes->useBuildParameters(m_suite, chkUseStandardTechnicalParameters->Selected());
    };
}

Task<void> frmOxaSettings::accept()
{
    if (!co_await boxes->validate(m_suite))
        co_return;

    // Before anything is stored: a number too large to be read would keep every table from opening.
    files::IniEntries entries = boxes->entries();
    for (const auto& [key, typed] : entries) {
        std::string failure;
        try {
            m_params.set(key, typed);
            continue;
        } catch (const Error& error) {
            failure = error.description();
        }
        co_await m_suite.tell(failure);
        boxes->box(key).setFocus();
        co_return;
    }
    m_params.Notifications = choices->selected();
    entries.emplace_back("iNotifications", m_params.Notifications);

    if (chkApplyAllStocks->Selected()) {
        if (!co_await m_suite.confirm("Are you sure you want to set this settings for all stocks?\n"
                                      "This would overwrite all stock's specific settings",
                                      Suite::Enter::no))
            co_return;
        storeForAllStocks(m_suite, entries);
    } else if (chkApplyStock->Selected()) {
        storeParameters(m_suite, m_stock, entries);
    }
    OKClicked = true;
    hide();
}

}
