#pragma once

#include <QLineEdit>

#include "platform/desktop/Window.h"

/// Asks for one line of text:
///
///     frmInput input;
///     input.setCaption("Code Save As");
///     input.txtBox->setText(...);
///     input.SelectAll();
///     co_await input.showDialog(this);
///     if (input.OK) ...
class frmInput : public desktop::Window
{
public:
    frmInput();

    bool OK = false;
    desktop::Control<QLineEdit> txtBox{*this};
    void SelectAll() { txtBox->selectAll(); }

protected:
    void onLoad() override;
};
