#pragma once
// What a note knows of its stock, and how it learns a newer price.

#include <optional>
#include <string>
#include <string_view>

#include "platform/events/Task.h"
#include "shared/stock/OutsideQuotes.h"

namespace http {
class Client;
}
class Suite;

/// The fields of the program's command, in their order.
struct Note {
    std::string SName;  // "^" first for an index
    std::string symbol; // at the chart service
    double Price = 0;
    double dClose = 0; // of the day before; 0: the chart service has it
    bool refreshON = false;
    std::string chartAddress; // the symbol is appended to it
    std::string joinFile;
    double opening = 0; // the market's minute at which a note that doesn't refresh begins to; may be left out
    Moment quotedAt{};  // when its price came; no part of the command

    /// Nothing for a command with too few fields, or a number or flag that is none. An empty address is the one of the
    /// settings file, an empty join file that file itself.
    static std::optional<Note> fromCommand(std::string_view command, const std::string& iniFile);
};

/// The quote that some program has shared since the note's own, if the note has a close for it; else the chart
/// service's, which is shared in turn. Nothing when the service has none to give, or the computer slept while its reply
/// was on its way.
Task<std::optional<quotes::Day>> latestQuote(Note note, Suite& suite, http::Client& client);
