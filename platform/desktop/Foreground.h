#pragma once

class QWindow;

namespace desktop {

class Window;

/// Gives a visible window the keyboard, also when the user works in another program.
void takeForeground(QWindow& window);

/// Shows a hidden window above all others once, while the keyboard stays where it is: the user may be typing there.
void showWithoutKeyboard(Window& window);

/// Sends Qt's messages to the display now. Else they stay in a buffer until the program next talks to it.
void sendToDisplay();

}
