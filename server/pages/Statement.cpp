#include "server/pages/Statement.h"

#include <charconv>

#include "platform/text/Text.h"

namespace server {

namespace {

bool take(std::string_view& text, std::string_view start)
{
    if (!text::equalNoCase(text.substr(0, start.size()), start))
        return false;
    text.remove_prefix(start.size());
    return true;
}

void skipBlanks(std::string_view& text)
{
    while (take(text, " ")) {
    }
}

bool takeText(std::string_view& text, std::string& value)
{
    if (!take(text, "'"))
        return false;
    while (!text.empty()) {
        const char c = text.front();
        if (take(text, "''") || take(text, "\\\\")) {
            value += c;
            continue;
        }
        text.remove_prefix(1);
        if (c == '\'')
            return true;
        value += c;
    }
    return false;
}

bool takeNumber(std::string_view& text, std::int64_t& value)
{
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    text.remove_prefix(std::size_t(end - text.data()));
    return error == std::errc();
}

}

std::optional<Values> takeStatement(std::string_view& text, std::string_view form)
{
    std::string_view rest = text;
    Values values;
    skipBlanks(rest);
    for (const char& c : form) {
        if (c == ' ')
            skipBlanks(rest);
        else if (!(c == '?'   ? takeText(rest, values.texts.emplace_back())
                   : c == '#' ? takeNumber(rest, values.number)
                              : take(rest, {&c, 1})))
            return {};
    }
    skipBlanks(rest);
    if (!rest.empty() && !take(rest, ";"))
        return {};
    skipBlanks(rest);
    text = rest;
    return values;
}

}
