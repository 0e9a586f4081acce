#pragma once
// Reaching the charting program, and bringing a hidden one to the screen. What fails is told to the user.

#include "platform/events/Task.h"

class LoadingWindow;

namespace chartfeed {

struct Session;

/// How far it has come stands in the loading window, or without one in the status bar.
Task<void> CreateBroker(Session& session, LoadingWindow* loading);
/// Connects anew unless it is shown.
Task<void> CreateAB(Session& session);
/// False also when it is gone.
Task<bool> isBrokerShown(Session& session);

}
