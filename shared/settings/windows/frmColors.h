#pragma once

#include "platform/desktop/Window.h"

/// A palette of 42 colours to choose one from.
class frmColors : public desktop::Window
{
public:
    desktop::Color SelectedColor = desktop::noColor; // stays so when the user cancels

protected:
    void onLoad() override;
};
