#pragma once

#include "main/marketwatch/frmSettings.h"

class Scripts;

/// The column chooser's list with all stocks by their names, the favourites checked. A row's key is the stock's name.
/// No row moves here: the two arrows check all and none.
class frmFavorites : public frmSettings
{
public:
    using frmSettings::frmSettings;

    void LoadFavoritesSettings(const Scripts& scripts);

protected:
    void checkChanged(desktop::ListRow& row) override { showCheck(row); }
    void showCheck(desktop::ListRow& row) override;
    void arrowClicked(int by) override { CheckAll(by < 0); }
};
