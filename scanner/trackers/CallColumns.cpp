#include "scanner/trackers/CallColumns.h"

#include <algorithm>
#include <cctype>

#include "platform/text/Text.h"
#include "shared/stock/language/Rewriting.h"

namespace scanner {

namespace {

using S = ScriptFields;

// clang-format off
constexpr CallColumn columns[] = {
    {"2Call",    &S::i2Call,  nullptr,        &S::i2Callr},
    {"2CP%",     nullptr,     &S::i2CPPerc},
    {"2MACD",    nullptr,     &S::i2MACD,     &S::i2MACDr},

    {"5Call",    &S::i5Call,  nullptr,        &S::i5Callr},
    {"5SK",      nullptr,     &S::i5SK,       &S::i5SKr, 50},
    {"5RSI",     nullptr,     &S::i5RSI,      &S::i5RSIr, 50},
    {"5EMA%",    nullptr,     &S::i5EMAPerc,  &S::i5EMAPercr},
    {"5MACD",    nullptr,     &S::i5MACD,     &S::i5MACDr},
    {"5Signal",  nullptr,     &S::i5Signal,   &S::i5Signalr},
    {"5CP%",     nullptr,     &S::i5CPPerc},

    {"30Call",   &S::i30Call, nullptr,        &S::i30Callr},
    {"30SK",     nullptr,     &S::i30SK,      &S::i30SKr, 50},
    {"30RSI",    nullptr,     &S::i30RSI,     &S::i30RSIr, 50},
    {"30EMA%",   nullptr,     &S::i30EMAPerc, &S::i30EMAPercr},
    {"30MACD",   nullptr,     &S::i30MACD,    &S::i30MACDr},
    {"30Signal", nullptr,     &S::i30Signal,  &S::i30Signalr},
    {"30CP%",    nullptr,     &S::i30CPPerc},

    {"dCall",    &S::idCall,  nullptr,        &S::idCallr},
    {"dSK",      nullptr,     &S::idSK,       &S::idSKr, 50},
    {"dCP%",     nullptr,     &S::idCPPerc},

    {"wCall",    &S::iwCall,  nullptr,        &S::iwCallr},
    {"wCP%",     nullptr,     &S::iwCPPerc},
};
// clang-format on

bool isWordPart(char c)
{
    return std::isalnum(static_cast<unsigned char>(c)) || c == '%' || c == '_' || c == '.';
}

/// The member that a header names; empty for any other word.
std::string memberOf(std::string_view word)
{
    const std::string named = "i" + text::replace(word, "%", "Perc");
    for (const CallColumn& column : columns) {
        const std::string member = "i" + text::replace(column.header, "%", "Perc");
        if (text::equalNoCase(named, member))
            return member;
        if (column.age && (text::equalNoCase(named, member + "r") || text::equalNoCase(word, column.ageHeader())))
            return member + "r";
    }
    return {};
}

/// Stands for a column while a formula is rewritten: no word of the language has these control characters.
std::string standIn(std::size_t number)
{
    return '\1' + std::string(number, '\2') + '\3';
}

}

std::span<const CallColumn> callColumns()
{
    return columns;
}

std::string formatCallFilter(std::string_view formula, bool administrator)
{
    std::string shielded;
    std::vector<std::string> members;
    for (std::string_view rest = formula; !rest.empty();) {
        std::size_t length = std::size_t(std::ranges::find_if_not(rest, isWordPart) - rest.begin());
        if (length == 0)
            length = rest.front() == '"' ? std::min(rest.find('"', 1), rest.size() - 1) + 1 : 1;
        const std::string_view piece = rest.substr(0, length);
        rest.remove_prefix(length);
        if (std::string member = memberOf(piece); !member.empty()) {
            shielded += standIn(members.size());
            members.push_back(std::move(member));
        } else {
            shielded += piece;
        }
    }
    std::string result = language::FormatScript(shielded, administrator);
    for (std::size_t number = 0; number < members.size(); ++number)
        result = text::replace(result, standIn(number), members[number]);
    return result;
}

}
