#pragma once

#include "shared/windows/list/frmColumnSettings.h"

/// The market watch's column chooser. With so many columns it keeps the shown ones together at the top.
class frmSettings : public frmColumnSettings
{
public:
    using frmColumnSettings::frmColumnSettings;

    void LoadColumns(const desktop::ListView& source);

protected:
    void onLoad() override;
    void checkChanged(desktop::ListRow& row) override;
};
