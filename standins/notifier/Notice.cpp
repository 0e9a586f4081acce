#include "standins/notifier/Notice.h"

#include <algorithm>

#include "platform/text/Numbers.h"
#include "platform/text/Text.h"

namespace {

enum Field { nameField, titleField, textField, colorField, detailsField, detailsColorField, secondsField };

constexpr double usualSeconds = 6;
constexpr double mostSeconds = 3600;

}

Notice::Notice(std::string_view line)
{
    auto field = [&](Field index) { return text::trim(text::piece(line, '|', index)); };
    title = field(titleField).empty() ? field(nameField) : field(titleField);
    text = field(textField);
    color = field(colorField);
    details = field(detailsField);
    const double seconds = text::leadingNumber(field(secondsField));
    time = std::chrono::seconds(text::whole(seconds >= 1 ? std::min(seconds, mostSeconds) : usualSeconds));
}
