#pragma once
// What the small dialogs have in common, so that they look like one family: the room around their controls, and their
// buttons side by side at the lower right.

#include <QVBoxLayout>
#include <initializer_list>

class QPushButton;

namespace desktop {

class Window;

/// Lays out the window's body from top to bottom, on the background that lists and fields have.
QVBoxLayout* dialogLayout(Window& dialog);

/// Equally wide, in this order, and reached by Tab in it.
QHBoxLayout* buttonRow(std::initializer_list<QPushButton*> buttons);

}
