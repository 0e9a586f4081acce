#include "shared/settings/windows/frmColors.h"

#include <QGridLayout>
#include <QPainter>
#include <QPushButton>
#include <algorithm>

#include "platform/desktop/DialogParts.h"

using desktop::rgb;

namespace {

constexpr int columns = 7;

constexpr desktop::Color offered[][columns] = {
    {rgb(255, 255, 255), rgb(192, 255, 192), rgb(255, 192, 192), rgb(255, 224, 192), rgb(192, 255, 255),
     rgb(192, 192, 255), rgb(255, 192, 255)},
    {rgb(224, 224, 224), rgb(128, 255, 128), rgb(255, 128, 128), rgb(255, 192, 128), rgb(128, 255, 255),
     rgb(128, 128, 255), rgb(255, 128, 255)},
    {rgb(192, 192, 192), rgb(0, 255, 0), rgb(255, 0, 0), rgb(255, 128, 0), rgb(0, 255, 255), rgb(0, 0, 255),
     rgb(255, 0, 255)},
    {rgb(128, 128, 128), rgb(0, 192, 0), rgb(192, 0, 0), rgb(192, 64, 0), rgb(0, 192, 192), rgb(0, 0, 192),
     rgb(192, 0, 192)},
    {rgb(64, 64, 64), rgb(0, 128, 0), rgb(128, 0, 0), rgb(128, 64, 0), rgb(0, 192, 192), rgb(0, 0, 128),
     rgb(128, 0, 128)},
    {rgb(0, 0, 0), rgb(0, 64, 0), rgb(64, 0, 0), rgb(128, 64, 64), rgb(0, 64, 64), rgb(0, 0, 64), rgb(64, 0, 64)},
};

class Swatch : public QPushButton
{
public:
    explicit Swatch(desktop::Color color) : m_color(desktop::toQColor(color))
    {
        setFixedSize(desktop::pixels(840), desktop::pixels(540));
        setAttribute(Qt::WA_Hover);
        setAccessibleName(m_color.name());
    }

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        const QPalette& colors = palette();
        QColor edge = colors.color(underMouse() ? QPalette::Text : QPalette::Mid);
        painter.fillRect(rect(), hasFocus() ? colors.color(QPalette::Highlight) : edge);
        int width = 1;
        if (hasFocus()) { // The mark of the focus stands apart from the colour, whatever that is.
            painter.fillRect(rect().adjusted(2, 2, -2, -2), colors.color(QPalette::Base));
            width = 4;
        }
        painter.fillRect(rect().adjusted(width, width, -width, -width), m_color);
    }

private:
    QColor m_color;
};

}

frmColors::frmColors()
{
    setCaption("Colors");
    setFrame({.resizable = false});
}

void frmColors::onLoad()
{
    auto* grid = new QGridLayout;
    grid->setSpacing(6);
    for (const auto& row : offered)
        for (desktop::Color color : row) {
            auto* button = new Swatch(color);
            int index = int(ColorButton.size());
            // Tab reaches the first colour only; from there on the arrow keys move the focus.
            button->setFocusPolicy(index == 0 ? Qt::StrongFocus : Qt::ClickFocus);
            grid->addWidget(button, index / columns, index % columns);
            ColorButton.push_back(button);
            desktop::on(button, &QPushButton::clicked, [this, color] {
                SelectedColor = color;
                hide();
            });
        }
    auto* cmdClose = new QPushButton(QStringLiteral("Cancel"));
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addLayout(grid);
    layout->addLayout(desktop::buttonRow({cmdClose}));
    setCancelButton(cmdClose);
    desktop::on(cmdClose, &QPushButton::clicked, [this] {
        SelectedColor = desktop::noColor;
        hide();
    });
    ColorButton[0]->setFocus();
}

void frmColors::onKeyDown(desktop::Key& key)
{
    const int right = key.is(desktop::keys::right) - key.is(desktop::keys::left);
    const int down = key.is(desktop::keys::down) - key.is(desktop::keys::up);
    auto focused = std::ranges::find(ColorButton, focusWidget());
    if (focused == ColorButton.end() || (right == 0 && down == 0))
        return;
    // At an edge the focus stays.
    const int place = int(focused - ColorButton.begin());
    const int row = std::clamp(place / columns + down, 0, int(std::size(offered)) - 1);
    const int column = std::clamp(place % columns + right, 0, columns - 1);
    ColorButton[std::size_t(row * columns + column)]->setFocus();
    key.handled = true;
}
