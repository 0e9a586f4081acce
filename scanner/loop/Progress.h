#pragma once
// Long work that has no window of its own runs under a small one near the bottom of the screen:
//
//     const Outcome outcome = co_await withProgress("Building Charts....", [&](Show show) { return build(show); });

#include "scanner/loop/StockLoop.h"

namespace scanner {

/// Neither done nor failed when the user closed the window.
struct Outcome {
    bool done = false;
    std::optional<std::string> error;
};

inline constexpr int usualHeight = 1500;
inline constexpr const char* loadingText = "Loading................................";

/// The window goes with the work, and closing it ends the work wherever that waits. Its top lies `aboveBottom` twips
/// above the screen's lower edge.
Task<Outcome> withProgress(std::string message, std::function<Task<void>(Show)> work, int aboveBottom = usualHeight);

/// Says nothing when no stock failed, else "DB updated, but 3 stocks failed. ACC: ...".
Task<void> tellFailures(Suite& suite, std::string done, Failures failures);

}
