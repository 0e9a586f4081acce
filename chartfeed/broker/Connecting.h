#pragma once
// Reaching the charting program, and bringing a hidden one to the screen. What fails is told to the user.

#include "platform/events/Task.h"

class LoadingWindow;

namespace chartfeed {

struct Session;

/// Connects, and shows how far it has come in the loading window, or without one in the status bar.
Task<void> CreateBroker(Session& session, LoadingWindow* loading);
/// Connects anew unless the charting program is reached and visible.
Task<void> CreateAB(Session& session);
/// False also when the program is gone.
Task<bool> isBrokerShown(Session& session);

}
