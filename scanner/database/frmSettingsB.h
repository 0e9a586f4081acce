#pragma once

#include <array>

#include "platform/desktop/CheckBox2.h"
#include "platform/desktop/Window.h"
#include "scanner/loop/TimeFrames.h"

class Suite;

namespace scanner {

/// Which intervals an update fetches, and which of those get caches.
class frmSettingsB : public desktop::Window
{
public:
    explicit frmSettingsB(Suite& suite);

    // By `TimeFrame::row`, once it is loaded.
    std::array<desktop::CheckBox2*, std::size(timeFrames)> chkUpdateDB{};
    std::array<desktop::CheckBox2*, std::size(timeFrames)> chkBuildOxa{};

protected:
    void onLoad() override;

private:
    bool isOffered(const TimeFrame& frame) const;
    void makeRow(const TimeFrame& frame);
    void save();

    Suite& m_suite;
};

}
