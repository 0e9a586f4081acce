#include "platform/desktop/DialogParts.h"

#include <algorithm>

#include "platform/desktop/Strings.h"
#include "platform/desktop/Window.h"

namespace desktop {

QVBoxLayout* dialogLayout(Window& dialog)
{
    QWidget* body = dialog.body();
    body->setBackgroundRole(QPalette::Base);
    body->setAutoFillBackground(true);
    auto* layout = new QVBoxLayout(body);
    layout->setContentsMargins(20, 18, 20, 16);
    layout->setSpacing(14);
    return layout;
}

QHBoxLayout* rowOf(std::initializer_list<QWidget*> controls)
{
    auto* row = new QHBoxLayout;
    for (QWidget* control : controls)
        control ? row->addWidget(control) : row->addStretch();
    return row;
}

QPushButton* newButton(std::string_view caption, std::function<void()> click)
{
    auto* button = new QPushButton(qt(caption));
    on(button, &QPushButton::clicked, std::move(click));
    return button;
}

QHBoxLayout* buttonRow(const std::vector<QPushButton*>& buttons)
{
    int widest = 88;
    for (QPushButton* button : buttons)
        widest = std::max(widest, button->sizeHint().width() + 12);
    auto* row = new QHBoxLayout;
    row->setSpacing(8);
    row->addStretch();
    for (QPushButton* button : buttons) {
        button->setMinimumWidth(widest);
        row->addWidget(button);
    }
    return row;
}

QHBoxLayout* okCancelRow(Window& dialog, std::function<void()> accept, std::string_view ok, std::string_view cancel,
                         std::vector<QPushButton*> before)
{
    auto* cmdOK = before.emplace_back(newButton(ok, std::move(accept)));
    auto* cmdCancel = before.emplace_back(newButton(cancel, [&dialog] { dialog.hide(); }));
    dialog.setDefaultButton(cmdOK);
    dialog.setCancelButton(cmdCancel);
    return buttonRow(before);
}

}
