#pragma once
// The picker of the notification conditions: the daily ones beside the weekly ones. A click counts at once; whoever
// opened the picker stores the choice.

#include <functional>
#include <vector>

#include "platform/desktop/Window.h"

class NotifySwitches;
class QLabel;

class frmNotifySettings : public desktop::Window
{
public:
    explicit frmNotifySettings(NotifySwitches& switches);

    /// The entry of a condition's number.
    QLabel* Filter(int number) const { return m_entries.at(std::size_t(number)); }

    // A column's title was clicked.
    std::function<void()> onDaily;
    std::function<void()> onWeekly;

protected:
    void onLoad() override;
    void onKeyDown(desktop::Key& key) override;
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    QLabel* addTitle(const char* caption, const char* toolTip);
    QLabel* addEntry(int number, std::string_view caption, std::string_view toolTip = {});
    void pick(int number);
    void showChoice();

    NotifySwitches& m_switches;
    std::vector<QLabel*> m_entries;
    QLabel* m_dailyTitle = nullptr;
    QLabel* m_weeklyTitle = nullptr;
    const QObject* m_hovered = nullptr;
};
