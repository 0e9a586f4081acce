#pragma once

class QGuiApplication;

namespace desktop {

/// When a monitor goes away, window managers leave no more than an edge of its windows in sight. From now on such
/// windows are moved back into sight.
void followMonitors(QGuiApplication& application);

/// Moves visible windows of which less than half is in sight onto their screen.
void bringWindowsBack();

}
