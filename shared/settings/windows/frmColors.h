#pragma once

#include <vector>

#include "platform/desktop/Window.h"

class QPushButton;

/// A palette of 42 colours to choose one from, by the mouse or with the arrow keys.
class frmColors : public desktop::Window
{
public:
    frmColors();

    desktop::Color SelectedColor = desktop::noColor; // stays so when the user cancels

protected:
    void onLoad() override;
    void onKeyDown(desktop::Key& key) override;

private:
    std::vector<QPushButton*> ColorButton; // row by row
};
