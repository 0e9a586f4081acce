#pragma once

#include "main/picker/LabelPicker.h"

class Filters;
class Suite;

/// The picker of the filter conditions. A click narrows the market watch at once; the choice outlives the window.
class frmFilters : public LabelPicker
{
public:
    frmFilters(Suite& suite, Filters& filters);

    /// What the entry of that number reads.
    static std::string captionOf(int number);

protected:
    void onLoad() override;
    void onUnload() override;
    void onKeyDown(desktop::Key& key) override;
    bool isChosen(int number) const override;
    void pick(int number) override;

private:
    void restorePlace();

    Suite& m_suite;
    Filters& m_filters;
};
