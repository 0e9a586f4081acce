#pragma once

#include "shared/windows/list/frmColumnSettings.h"

/// Moves a row whose check has changed: to the end of the checked rows, or to the beginning of the others.
void joinItsKind(desktop::ListView& list, desktop::ListRow& row);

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
