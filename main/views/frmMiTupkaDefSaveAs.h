#pragma once
// Asks which of the user's other views is to be written over.

#include <functional>
#include <string>

#include "platform/desktop/Window.h"

class QComboBox;

class frmMiTupkaDefSaveAs : public desktop::Window
{
public:
    /// `entry` gives what the list calls a view.
    frmMiTupkaDefSaveAs(int from, const std::function<std::string(int view)>& entry);

    bool OK = false;
    int view() const;

private:
    QComboBox* cboViewName;
};
