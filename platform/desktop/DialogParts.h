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

/// The controls side by side. A null takes the room that is left.
QHBoxLayout* rowOf(std::initializer_list<QWidget*> controls);

QPushButton* newButton(std::string_view caption, std::function<void()> click);

/// The buttons at the right, equally wide. Tab reaches them in this order.
QHBoxLayout* buttonRow(const std::vector<QPushButton*>& buttons);

/// The buttons of a dialog that asks for something: those of `before`, then OK and Cancel. Enter presses OK; Cancel and
/// Esc hide the dialog.
QHBoxLayout* okCancelRow(Window& dialog, std::function<void()> accept, std::string_view ok = "&OK",
                         std::string_view cancel = "&Cancel", std::vector<QPushButton*> before = {});

}
