#include "scanner/scans/frmAutoScanSettings.h"

#include <QFormLayout>
#include <QLabel>

#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"

using desktop::qt;

namespace scanner {

frmAutoScanSettings::frmAutoScanSettings(Suite& suite, std::optional<AutoScanChoice> earlier)
{
    setCaption("Auto Scan - Settings");
    setFrame({.resizable = false, .taskbar = false});
    for (const StockGroup& group : autoScanGroups)
        cboStocks->addItem(qt(group.name));
    for (int minutes : autoScanMinutes)
        cboMinutes->addItem(qt(std::to_string(minutes) + " Minutes"));

    const auto stored = [&](std::string_view key, const QComboBox* list, int usual) {
        const auto place = text::number(suite.common.ReadIniValue(key, "AutoScan", suite.config.DBIniFile()));
        return place && *place >= 0 && *place <= list->count() - 1 ? text::wholeInt(*place) : usual;
    };
    const AutoScanChoice usual;
    cboStocks->setCurrentIndex(earlier ? earlier->AutoScanStocks : stored("Scan", cboStocks, usual.AutoScanStocks));
    cboMinutes->setCurrentIndex(earlier ? earlier->AutoScanEvery : stored("Every", cboMinutes, usual.AutoScanEvery));

    auto* lists = new QFormLayout;
    lists->addRow(qt("Scan:"), cboStocks);
    lists->addRow(qt("Every:"), cboMinutes);
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addLayout(lists);
    layout->addWidget(new QLabel(qt("With Same Selected Indicators and Notifications")));
    const auto accept = [this] {
        OKClicked = true;
        hide();
    };
    layout->addLayout(desktop::okCancelRow(*this, accept, "Start"));
}

}
