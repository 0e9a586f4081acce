#pragma once
// What the small dialogs have in common, so that they look like one family: the room around their controls, and their
// buttons side by side at the lower right.

#include <QPushButton>
#include <QVBoxLayout>
#include <functional>
#include <string_view>
#include <vector>

namespace desktop {

class Window;

/// Lays out the window's body from top to bottom, on the background that lists and fields have.
QVBoxLayout* dialogLayout(Window& dialog);

/// Side by side. A null stands for the room that is left.
QHBoxLayout* rowOf(std::initializer_list<QWidget*> controls);

QPushButton* newButton(std::string_view caption, std::function<void()> click);

/// Equally wide, in this order, and reached by Tab in it.
QHBoxLayout* buttonRow(const std::vector<QPushButton*>& buttons);

/// The row of a dialog that asks for something: the buttons `before` these two, of which Enter presses the first; the
/// second, and Esc, hide it.
QHBoxLayout* okCancelRow(Window& dialog, std::function<void()> accept, std::string_view ok = "&OK",
                         std::string_view cancel = "&Cancel", std::vector<QPushButton*> before = {});

}
