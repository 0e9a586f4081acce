#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <cstdint>

#include "platform/desktop/Window.h"

class Suite;

namespace scanner {

/// Asks up to which time of the day the buy and sell levels are taken, and offers the times that have passed.
class frmTime : public desktop::Window
{
public:
    explicit frmTime(const Suite& suite);

    bool OKClicked = false;
    std::int64_t TillTime = 0; // a minute number
    int iBars = 0;             // minutes from the open to `TillTime`
    desktop::Control<QComboBox> txtTime{*this};
    desktop::Control<QCheckBox> chkClose{*this};

protected:
    void onLoad() override;
    desktop::Closing onClose(desktop::ClosedBy by) override;

private:
    const Suite& m_suite;
};

}
