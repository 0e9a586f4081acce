#pragma once

#include <array>

#include "platform/desktop/CheckBox2.h"
#include "platform/desktop/Window.h"
#include "shared/stock/BarFrame.h"

class Suite;

namespace scanner {

/// Which intervals an update fetches, and which of those get caches.
class frmSettingsB : public desktop::Window
{
public:
    explicit frmSettingsB(Suite& suite);

    // Indexed by `BarFrame::settingsRow`; null until the window is loaded.
    std::array<desktop::CheckBox2*, std::size(chartFrames)> chkUpdateDB{};
    std::array<desktop::CheckBox2*, std::size(chartFrames)> chkBuildOxa{};

protected:
    void onLoad() override;

private:
    bool isOffered(const BarFrame& frame) const;
    void makeRow(const BarFrame& frame);
    void save();

    Suite& m_suite;
};

}
