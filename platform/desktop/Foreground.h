#pragma once

class QWindow;

namespace desktop {

/// Gives a visible window the keyboard, also when the user works in another program.
void takeForeground(QWindow& window);

}
