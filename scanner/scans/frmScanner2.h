#pragma once

#include <QCheckBox>

#include "platform/desktop/Window.h"

class Suite;

namespace scanner {

/// Asks whether to look for intraday trends, and whether to update the minute files first.
class frmScanner2 : public desktop::Window
{
public:
    explicit frmScanner2(Suite& suite);

    bool OKClicked = false;
    QCheckBox* chkUpdateDB = new QCheckBox(QStringLiteral("Update DB Before Scan"), body());

private:
    Task<void> confirm();

    Suite& m_suite;
    events::Tasks m_tasks;
};

}
