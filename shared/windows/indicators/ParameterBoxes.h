#pragma once
// The twelve text boxes for a chart table's periods and bounds, with their labels. A box is named by its key in the
// parameter file: "i12EMA", "i26EMA", "i9EMA", "iRSI", "i5EMA", "i20EMA", "txtRSI1", "txtRSI2", "iK", "iD", "txtSK1",
// "txtSK2". Another key is an error.

#include <QWidget>
#include <functional>
#include <vector>

#include "platform/events/Task.h"
#include "platform/files/IniFile.h"

class QLineEdit;
class Suite;

class ParameterBoxes : public QWidget
{
public:
    ParameterBoxes();

    QLineEdit& box(std::string_view key) const;
    std::string typed(std::string_view key) const;
    /// All twelve as typed, in the order above.
    files::IniEntries entries() const;
    void setEntries(const files::IniEntries& entries);
    /// Called when the text of any box has changed, by the user or the program.
    std::function<void()> onChange;

    /// On: takes the values that the chart-table caches were built with, and greys the periods. Off: only lets the user
    /// change them again.
    void useBuildParameters(Suite& suite, bool on);

    /// Whether the periods of the averages and the RSI are numbers. If not, the user is told, and the keyboard goes to
    /// that box.
    Task<bool> validate(Suite& suite);

private:
    std::vector<QLineEdit*> m_boxes;
};
