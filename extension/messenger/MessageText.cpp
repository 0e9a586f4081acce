#include "extension/messenger/MessageText.h"

#include <algorithm>

#include "extension/common/Server.h"
#include "platform/desktop/Strings.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Configuration.h"

namespace extension {

namespace {

constexpr std::string_view shiftedMark = "er##";
constexpr std::string_view mirroredMark = "\u00FF";

/// Stands for the character that the shift turns into "~", where that would be the third in a row or the text's last.
/// No clean text holds it.
constexpr char standIn = '\x1F';

constexpr int firstSurrogate = 0xD800, surrogates = 0x800, characters = 0x110000 - surrogates;

/// `change` gets each character's place among all that exist, and gives another.
template <class Change>
std::string changed(std::string_view text, Change change)
{
    std::u32string codes = desktop::qt(text).toStdU32String();
    for (char32_t& code : codes) {
        const int place = (change(int(code) - (code >= firstSurrogate ? surrogates : 0)) + characters) % characters;
        code = char32_t(place + (place >= firstSurrogate ? surrogates : 0));
    }
    return desktop::utf8(QString::fromStdU32String(codes));
}

int number(const Configuration& config, const Setting& setting, double least, double most)
{
    return int(std::clamp(text::leadingNumber(config.setting(setting)), least, most));
}

int shiftOf(const Configuration& config)
{
    return number(config, defaults::MessageShift, 2, 60);
}

}

std::string ShiftText(std::string_view text, int amount)
{
    return changed(text, [amount](int place) { return place + amount; });
}

std::string MirrorText(std::string_view text, int constant)
{
    return changed(text, [constant](int place) { return constant - place; });
}

std::string cleanMessage(std::string_view typed)
{
    std::string message = desktop::utf8(desktop::qt(typed).trimmed());
    message = text::replace(text::replace(withoutSeparator(message), "\r\n", "\n"), "\n", " --");
    std::ranges::replace_if(
        message, [](unsigned char byte) { return byte < ' '; }, ' ');
    return text::replace(message, "   ", "  ");
}

std::string encodeMessage(std::string_view text, const Configuration& config)
{
    const int shift = shiftOf(config);
    std::string field = std::string(shiftedMark) + ShiftText(text, shift);
    for (std::size_t i = shiftedMark.size(); i < field.size(); ++i)
        if (field[i] == '~' && (i + 1 == field.size() || field.compare(i - 2, 2, "~~") == 0))
            field[i] = char(standIn + shift);
    return field;
}

std::string decodeMessage(std::string_view field, const Configuration& config)
{
    if (field.starts_with(mirroredMark))
        return MirrorText(field.substr(mirroredMark.size()), number(config, defaults::MessageMirror, 0, 0xFFFF));
    if (!field.starts_with(shiftedMark))
        return std::string(field);
    const int shift = shiftOf(config);
    std::string message = ShiftText(field.substr(shiftedMark.size()), -shift);
    std::ranges::replace(message, standIn, char('~' - shift));
    return message;
}

std::string linkIn(std::string_view message)
{
    const std::string start = text::lower(message.substr(0, 4));
    return start == "http" || start == "www." ? std::string(text::trim(message.substr(0, message.find(">>")))) : "";
}

}
