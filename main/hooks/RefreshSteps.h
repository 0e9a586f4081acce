#pragma once
// What the subsystems do within a refresh. The order below is binding: each step reads what those before it left. A
// step that fails is skipped without a word, and one that isn't set doesn't exist.

#include <functional>
#include <optional>
#include <string>

class Script;

struct RefreshResult {
    bool found = false;   // the feed has prices of stocks that we know
    bool changed = false; // and some differ from the last ones
    /// The part of all stocks that the feed has at or above the last day's close, and the last week's, as the status
    /// bar shows it.
    std::string dailyAdvances, weeklyAdvances;
};

struct RefreshSteps {
    /// The prices before this refresh are more than two minutes old: they don't belong to the present minute, and
    /// nobody has seen which highs and lows were made since.
    bool afterGap = false;

    /// In a replay, in place of the server's feed: that of the next minute, or none after the last.
    std::function<std::optional<std::string>()> replayedFeed;

    // For each stock that changed: its figures are new, and those of the last refresh still stand beside them. Not in a
    // window's first refresh, where everything changes.

    /// Also left out after a gap.
    std::function<void(Script&)> engine;
    std::function<void(Script&)> filter;

    // After the pass, when the rows and the status are up to date.

    std::function<void()> filteredCount;
    std::function<void(const RefreshResult&)> customView;
    /// Only when something changed.
    std::function<void()> alerts;
    std::function<void()> sounds;
};
