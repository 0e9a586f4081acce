#pragma once

#include <QComboBox>

#include "platform/desktop/Window.h"
#include "scanner/scans/AutoScan.h"

class Suite;

namespace scanner {

class frmAutoScanSettings : public desktop::Window
{
public:
    /// Without an earlier choice it opens with that of the database's ini file.
    frmAutoScanSettings(Suite& suite, std::optional<AutoScanChoice> earlier);

    bool OKClicked = false;
    AutoScanChoice choice() const { return {cboStocks->currentIndex(), cboMinutes->currentIndex()}; }

    QComboBox* cboStocks = new QComboBox(body());
    QComboBox* cboMinutes = new QComboBox(body());
};

}
