#pragma once
// The picker of the notification conditions: the daily ones beside the weekly ones. A click counts at once; whoever
// opened the picker stores the choice.

#include "main/picker/LabelPicker.h"

class NotifySwitches;

class frmNotifySettings : public LabelPicker
{
public:
    explicit frmNotifySettings(NotifySwitches& switches);

protected:
    void onLoad() override;
    bool isChosen(int number) const override;
    void pick(int number) override;

private:
    NotifySwitches& m_switches;
};
