#include "standins/charting/Automation.h"

#include <algorithm>
#include <filesystem>

#include "platform/desktop/Application.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "standins/charting/Quotations.h"
#include "standins/charting/frmQuotations.h"

namespace charting {

namespace {

struct Call {
    Quotations& quotations;
    frmQuotations& window;
    const programs::Message& fields;
    std::string result;

    std::int64_t whole(std::size_t field) const { return text::whole(text::strictNumber(fields[field])); }
    void flag(bool value) { result = value ? "1" : "0"; }
};

void listQuotations(Call& call)
{
    for (const Quotation& bar : call.quotations.newest(call.fields[1], int(call.whole(2)), call.whole(3))) {
        call.result += text::fromNumber(bar.minute);
        for (const double figure : {bar.open, bar.high, bar.low, bar.close, bar.volume})
            call.result += "," + text::fromNumber(figure);
        call.result += "\n";
    }
}

void changeQuotation(Call& call)
{
    const auto figure = [&](int place) { return text::strictNumber(text::piece(call.fields[2], ',', place)); };
    const Quotation bar{text::whole(figure(0)), figure(1), figure(2), figure(3), figure(4), figure(5)};
    call.flag(call.quotations.change(call.fields[1], bar));
}

/// No other program may end a charting program that the user sees.
void endIfHidden(Call& call)
{
    call.flag(!call.window.isVisible());
    if (!call.window.isVisible())
        desktop::Application::end();
}

struct Word {
    std::string_view word;
    std::size_t arguments;
    void (*run)(Call& call);
};

constexpr Word words[] = {
    {"visible", 0, [](Call& call) { call.flag(call.window.isVisible()); }},
    {"show", 0, [](Call& call) { call.window.show(); }},
    {"path", 0, [](Call& call) { call.result = std::filesystem::read_symlink("/proc/self/exe"); }},
    {"end", 0, endIfHidden},
    {"import", 2, [](Call& call) { call.quotations.import(call.fields[1], call.fields[2]); }}, // file, format file
    {"refresh", 0, [](Call& call) { call.window.refresh(); }},
    {"tickers", 0, [](Call& call) { call.result = text::join(call.quotations.tickers(), ","); }},
    {"quotations", 3, listQuotations}, // ticker, how many of the newest, from which minute on
    {"change", 2, changeQuotation},    // ticker, quotation
    {"removeQuotation", 2, [](Call& call) { call.flag(call.quotations.remove(call.fields[1], call.whole(2))); }},
    {"remove", 1, [](Call& call) { call.flag(call.quotations.remove(call.fields[1])); }},
    {"active", 0, [](Call& call) { call.result = call.window.ticker(); }},
    {"open", 1, [](Call& call) { call.window.open(call.fields[1]); }},
};

}

std::string answer(Quotations& quotations, frmQuotations& window, const programs::Message& question)
try {
    const Word* word = question.empty() ? std::end(words) : std::ranges::find(words, question[0], &Word::word);
    if (word == std::end(words) || question.size() != word->arguments + 1)
        throw Error(errors::invalidArgument, "The charting program doesn't know this command");
    Call call{quotations, window, question};
    word->run(call);
    return "+" + call.result;
} catch (const std::exception& error) {
    return std::string("!") + error.what();
}

}
