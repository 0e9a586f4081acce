#pragma once

#include "platform/desktop/ListView.h"
#include "platform/desktop/Window.h"

class Suite;

/// Lets the user choose which columns of a list are shown, and in which order.
class frmSettings : public desktop::Window
{
public:
    explicit frmSettings(const Suite& suite);

    void LoadColumns(const desktop::ListView& source);
    bool OKClicked = false;

    /// Once OK was clicked: one row a column, in the new order; its tag is the column's key, and it is checked when the
    /// column is to be shown.
    desktop::Control<desktop::ListView> lv{*this};

protected:
    void onLoad() override;

private:
    void CheckAll(bool checked);
    void checkChanged(desktop::ListRow& row);
    void showCheck(desktop::ListRow& row);
    void move(int by);

    const Suite& m_suite;
    desktop::Color m_shownColor = desktop::noColor;
};
