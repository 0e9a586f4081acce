#include "shared/windows/filters/FormulaBox.h"

#include <QVBoxLayout>

#include "platform/desktop/Strings.h"
#include "platform/desktop/Window.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/windows/alerts/FormulaFault.h"

namespace {

constexpr std::string_view fontSizeKey = "SQL.txtSQL.FontSize";

}

FormulaBox::FormulaBox(const Suite& suite, desktop::Window& window, QWidget* list, desktop::Color back,
                       double twipsHigh)
    : m_suite(suite), m_back(back)
{
    setFixedHeight(desktop::pixels(twipsHigh));
    setTextColor(blue);
    loadFontSize();

    auto* layout = new QVBoxLayout(window.body());
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(this);
    layout->addWidget(list, 1);
    setTabOrder(this, list);
}

std::string FormulaBox::formula() const
{
    return desktop::utf8(text());
}

void FormulaBox::formula(std::string_view text)
{
    setText(desktop::qt(text));
}

void FormulaBox::setTextColor(desktop::Color color)
{
    m_textColor = color;
    QPalette colors = palette();
    colors.setColor(QPalette::Base, desktop::toQColor(m_back));
    colors.setColor(QPalette::Text, desktop::toQColor(color));
    colors.setColor(QPalette::PlaceholderText, QColor(96, 96, 96));
    setPalette(colors);
}

void FormulaBox::loadFontSize()
{
    const double points = text::leadingNumber(m_suite.common.ReadIniValue(fontSizeKey, "Settings"));
    QFont code(QStringLiteral("Courier New"));
    code.setStyleHint(QFont::Monospace);
    code.setPointSizeF(points >= 1 && points <= 72 ? points : 12);
    setFont(code);
}

void FormulaBox::storeFontSize(double points)
{
    m_suite.common.WriteIniValue(fontSizeKey, text::fromNumber(points), "Settings");
    loadFontSize();
}

void FormulaBox::point(const FormulaFault& fault)
{
    const std::string typed = formula();
    auto characters = [&](std::size_t from, std::size_t bytes) {
        return int(desktop::qt(std::string_view(typed).substr(from, bytes)).size());
    };
    setFocus();
    setSelection(characters(0, fault.begin), characters(fault.begin, fault.length));
}
