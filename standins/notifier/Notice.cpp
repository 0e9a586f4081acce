#include "standins/notifier/Notice.h"

#include <algorithm>

#include "platform/text/Numbers.h"
#include "platform/text/Text.h"

namespace {

enum Field { nameField, titleField, textField, colorField, detailsField, detailsColorField, secondsField };

constexpr double usualSeconds = 6;
constexpr double mostSeconds = 3600;

/// How the titles of notes and filter notes end. They come in floods, and stand in the notifications window too.
constexpr std::string_view passingKinds[] = {" - Note", " -"};
constexpr std::string_view codeAlert = " - Jex.Alert";
constexpr std::chrono::minutes longestWait{10};

}

Notice::Notice(std::string_view line)
{
    auto field = [&](Field index) { return text::trim(text::piece(line, '|', index)); };
    name = field(nameField);
    title = field(titleField).empty() ? field(nameField) : field(titleField);
    text = field(textField);
    color = field(colorField);
    details = field(detailsField);
    const double seconds = text::leadingNumber(field(secondsField));
    time = std::chrono::seconds(text::whole(seconds >= 1 ? std::min(seconds, mostSeconds) : usualSeconds));
}

/// Price alerts go first: the user waits for them, while spikes, and a code alert that many stocks match, come faster
/// than cards go. Otherwise the notice that is meant to stand longer goes first.
bool Notice::goesBefore(const Notice& other) const
{
    auto urgency = [](const Notice& notice) { return std::pair(notice.title.ends_with(" - Alert"), notice.time); };
    return urgency(*this) > urgency(other);
}

bool Notice::lapsed(std::chrono::milliseconds now) const
{
    return now - arrival > longestWait &&
           std::ranges::any_of(passingKinds, [this](std::string_view kind) { return title.ends_with(kind); });
}

bool Notice::repeats(const Notice& other) const
{
    return name == other.name && text == other.text && title.ends_with(codeAlert) && other.title.ends_with(codeAlert);
}
