#pragma once

#include <QComboBox>
#include <QPlainTextEdit>
#include <QPushButton>

#include "platform/desktop/CheckBox2.h"
#include "platform/desktop/Window.h"
#include "scanner/scans/Scans.h"
#include "shared/stock/BarFrame.h"
#include "shared/windows/indicators/CrossingChoices.h"
#include "shared/windows/indicators/ParameterBoxes.h"

namespace scanner {

/// Where an indicator scan is set up. Each interval keeps its own settings, in a section of fox/CSettings.ini from
/// which the chart tables of the hits are opened too.
class frmScanner : public desktop::Window
{
public:
    explicit frmScanner(Scans& scans);

    /// Chooses the daily chart, with its last settings.
    void Initialize();

    QComboBox* cboChart = new QComboBox(body());
    QComboBox* cboFrom = new QComboBox(body());
    QComboBox* cboTo = new QComboBox(body());
    ParameterBoxes* boxes = new ParameterBoxes;
    CrossingChoices* choices = new CrossingChoices;
    desktop::CheckBox2* chkUseLastScannedParameters = new desktop::CheckBox2("Use Last Scanned Parameters");
    desktop::CheckBox2* chkUseStandardTechnicalParameters = new desktop::CheckBox2("Use Build Excel Parameters");
    desktop::CheckBox2* chkUpdateData = new desktop::CheckBox2("Update Data Before Scan");
    QPlainTextEdit* txtScanScript = new QPlainTextEdit;
    QPushButton* cmdOK = new QPushButton(QStringLiteral("Start"));

protected:
    void onActivate() override;
    void onUnload() override;

private:
    void layOut();
    QLayout* expressionRow();
    QLayout* buttons();

    const BarFrame& chart() const;
    std::string ScannerKey() const;
    std::string stored(std::string_view key, std::string_view missing) const;
    std::string expression() const; // its lines end with CR LF
    void expression(std::string_view text);

    void chartChanged();
    Task<void> fillRowLists();
    Task<std::string> updateRows();
    void nameRows(const std::vector<std::string>& choices);
    Task<void> followRows();
    void SetLastScannedValues();
    void selectStoredRows();
    void useBuildParameters();
    void useLastParameters();

    Task<bool> ValidateParameters();
    void storeSettings() const;
    TechParams parameters() const;
    Task<void> start();

    Task<void> openFile();
    Task<void> saveFile();
    Task<void> verify();

    Scans& m_scans;
    Suite& m_suite;
    events::Tasks m_filling; // the row lists
    events::Tasks m_scanning;
    events::Tasks m_tasks;
};

}
