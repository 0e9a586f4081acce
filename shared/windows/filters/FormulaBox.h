#pragma once

#include <QLineEdit>
#include <string>
#include <string_view>

#include "platform/desktop/Colors.h"

class Suite;
struct FormulaFault;
namespace desktop {
class Window;
}

/// The line above a list in which a formula is typed.
class FormulaBox : public QLineEdit
{
public:
    /// Fills the window's body with the box and, below it, the list.
    FormulaBox(const Suite& suite, desktop::Window& window, QWidget* list, desktop::Color back, double twipsHigh);

    static constexpr desktop::Color blue = desktop::rgb(0, 0, 255);

    std::string formula() const;
    void formula(std::string_view text);

    desktop::Color textColor() const { return m_textColor; }
    void setTextColor(desktop::Color color);

    /// The font's size is in points, and the same for all formula boxes.
    void loadFontSize();
    void storeFontSize(double points);

    /// Selects what is wrong with `formula()`.
    void point(const FormulaFault& fault);

private:
    const Suite& m_suite;
    desktop::Color m_back;
    desktop::Color m_textColor = blue;
};
