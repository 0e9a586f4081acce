#pragma once

#include "platform/desktop/ListView.h"
#include "platform/desktop/Window.h"

class QToolButton;
class Suite;

/// Lets the user choose which columns of a list are shown, and in which order. It changes nothing until `applyTo`.
class frmColumnSettings : public desktop::Window
{
public:
    enum class Reorder { no, yes };

    explicit frmColumnSettings(const Suite& suite);

    /// `name` is for the caption. Every column of `source` needs a key.
    void Load(std::string_view name, const desktop::ListView& source, Reorder reorder = Reorder::yes);
    bool OKClicked = false;
    bool AllowReorder = true;

    /// One row a column, in the new order; its tag is the column's key, and it is checked when the column is to show.
    desktop::Control<desktop::ListView> lv{*this};

    /// Gives the list the chosen columns in the chosen order. One that was hidden becomes 900 wide, or as wide as its
    /// figures need.
    void applyTo(desktop::ListView& list) const;

    /// The row takes the target's place: when it moves down it lands behind the target, when it moves up before it.
    void LVDragDropSingle(desktop::ListRow* row, desktop::ListRow* target);

protected:
    void onLoad() override;
    /// The user changed a row's check.
    virtual void checkChanged(desktop::ListRow& row) { showCheck(row); }

    /// Gives the row the tool tip and the colour of its check.
    virtual void showCheck(desktop::ListRow& row);
    /// Moves the current row: -1 is up.
    virtual void arrowClicked(int by);

    void addColumn(const desktop::ListView& source, int column, int position);
    void CheckAll(bool checked);

    QToolButton* cmdMoveUp = nullptr;
    QToolButton* cmdMoveDown = nullptr;

private:
    const Suite& m_suite;
    desktop::Color m_shownColor = desktop::noColor;
};
