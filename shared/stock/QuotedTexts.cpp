#include "shared/stock/QuotedTexts.h"

#include "platform/text/Text.h"
#include "shared/stock/Scripts.h"

std::string formatOutsideQuotes(const Scripts& scripts, std::string_view formula)
{
    std::string result;
    for (bool quoted = false; std::string_view piece : text::split(formula, "\"")) {
        result += quoted ? " CStr(\"" + std::string(piece) + "\") " : scripts.FormatScript(piece);
        quoted = !quoted;
    }
    return result;
}
