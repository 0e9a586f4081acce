#pragma once

#include <QCheckBox>

#include "platform/desktop/Window.h"

class Scripts;
class Suite;

namespace scanner {

/// Asks whether to look for intraday trends, and whether to update the minute files first.
class frmScanner2 : public desktop::Window
{
public:
    explicit frmScanner2(const Scripts& scripts);

    bool OKClicked = false;
    QCheckBox* chkUpdateDB = new QCheckBox(QStringLiteral("Update DB Before Scan"), body());

private:
    Task<void> confirm();

    Suite& m_suite;
    const Scripts& m_scripts;
    events::Tasks m_tasks;
};

}
