#include "barchart/chart/Signals.h"

#include <cstdlib>

#include "platform/text/Numbers.h"
#include "shared/stock/Script.h"

namespace barchart {

namespace {

using S = ScriptFields;
using colors::green;
using colors::red;

struct Average {
    std::string_view code;
    double S::*level;
    int S::*count; // of the periods that the price has spent above it; below it when negative
    std::string_view periods;
};
constexpr Average d5{"5DMA", &S::d5DMA, &S::d5DMADays, "days"};
constexpr Average d5High{"5DHMA", &S::d5DHMA, &S::d5DHMADays, "days"};
constexpr Average d20{"20DMA", &S::d20DMA, &S::d20DMADays, "days"};
constexpr Average w5{"5WMA", &S::w5DMA, &S::w5DMADays, "weeks"};
constexpr Average w5Low{"5WLMA", &S::w5DLMA, &S::w5DLMADays, "weeks"};
constexpr Average w5High{"5WHMA", &S::w5DHMA, &S::w5DHMADays, "weeks"};
constexpr Average w20{"20WMA", &S::w20DMA, &S::w20DMADays, "weeks"};

enum Direction { north, south };
struct Crossing {
    Average average;
    Direction direction;
    std::string_view blanks = " ";
};
constexpr Crossing crossings[] = {
    {d5, north, "  "}, {w5Low, north},  {w5Low, south},  {w5, north},  {d5, south},  {w5, south},  {d5High, north},
    {w5High, north},   {d5High, south}, {w5High, south}, {d20, north}, {d20, south}, {w20, north}, {w20, south},
};

struct Call {
    std::string_view letter;
    std::string S::*call;
    std::string (Script::*text)() const;
    double S::*price;
    double S::*close;
    std::string_view period, priceCode, when;
};
constexpr Call calls[] = {
    {"d", &S::dCall, &Script::dCallText, &S::dCP, &S::dClose, "daily", "CP", "today"},
    {"w", &S::wCall, &Script::wCallText, &S::wCP, &S::wClose, "Weekly", "wCP", "this week"},
};

void addCrossing(std::vector<Note>& notes, const S& record, const Crossing& crossing)
{
    const Average& average = crossing.average;
    const double level = record.*average.level;
    const int count = record.*average.count;
    const bool up = crossing.direction == north;
    if (level <= 0 || !(up ? record.Price >= level && count < 0 : record.Price <= level && count > 0))
        return;
    const std::string code(average.code);
    notes.push_back({(up ? "+[" : "-[") + code + "][" + text::format(std::abs(count), text::Pattern::twoDigits) + "]" +
                         std::string(crossing.blanks),
                     up ? green : red,
                     "Crossed " + code + " [" + text::fromNumber(level) + (up ? "] North after " : "] South after ") +
                         std::to_string(std::abs(count)) + " " + std::string(average.periods)});
}

void addCall(std::vector<Note>& notes, const Script& record, const Call& row)
{
    const std::string letter(row.letter);
    const std::string when(row.when);
    const std::string change = (record.*row.text)();
    if (change == "inSell")
        notes.push_back({letter + "[InSell] ", red,
                         "MACD Call Change to Sell " + when + " (MACD Line Cross Signal Line in South)"});
    if (change == "inBuy")
        notes.push_back({letter + "[InBuy] ", green,
                         "MACD Call Change to Buy " + when + " (MACD Line Cross Signal Line in North)"});

    const std::string& call = record.*row.call;
    const double level = record.*row.price;
    const bool bought = call == "Buy" && record.Price >= level && record.*row.close < level;
    const bool sold = call == "Sell" && record.Price <= level && record.*row.close > level;
    if (bought || sold)
        notes.push_back({letter + "[" + call + "Conf] ", bought ? green : red,
                         std::string(row.period) + " MACD Call " + call + " Confirmed. Price Crossed " +
                             std::string(row.priceCode) + " [" + text::fromNumber(level) + "] in " +
                             (bought ? "North " : "South ") + when});
}

Note change(double amount, double percent, std::string tip)
{
    return {"(" + text::fixed(amount, 2) + ") (" + text::fixed(percent, 2) + "%)", percent >= 0 ? green : red,
            std::move(tip)};
}

}

std::vector<Note> changesOf(const Script& record)
{
    if (record.Price <= 0 || record.dClose <= 0)
        return {};
    const bool same = record.wClose == record.dClose;
    std::vector<Note> notes{
        change(record.dChange, record.dChangePerc, same ? "Daily & Weekly Change" : "Daily Change")};
    if (!same && record.wClose > 0)
        notes.push_back(change(record.wChange, record.wChangePerc, "Weekly Change"));
    return notes;
}

std::vector<Note> signalsOf(const Script& record)
{
    std::vector<Note> notes;
    const double price = record.Price;
    if (price <= 0)
        return notes;

    if (price > record.LMH && record.dClose < record.LMH)
        notes.push_back({"+[LMH]", green, "Price Cross LMH (" + text::fromNumber(record.LMH) + ") North today"});
    if (price < record.LML && record.dClose > record.LML)
        notes.push_back({"-[LML]", red, "Price Cross LML (" + text::fromNumber(record.LML) + ") South today"});
    for (const Crossing& crossing : crossings)
        addCrossing(notes, record, crossing);
    for (const Call& call : calls)
        addCall(notes, record, call);
    if (record.wOpen != 0 && record.wOpen == record.wLow)
        notes.push_back({"w[Open=Low] ", green, "This Week Open is euqal to this Week Low"});
    if (record.wOpen != 0 && record.wOpen == record.wHigh)
        notes.push_back({"w[Open=High] ", red, "This Week Open is euqal to this Week High"});
    if (record.d52WH > 0 && price >= record.d52WH)
        notes.push_back({"+[52WH] ", green, "Price Crossed 52WH today"});
    if (price <= record.d52WL)
        notes.push_back({"-[52WL] ", red, "Price Crossed 52WL today"});
    if (record.dLDVPerc >= 100)
        notes.push_back({"[LDV%][" + text::fromNumber(record.dLDVPerc) + "%]", green, "Volume above LDV"});
    if (record.d5DVMAPerc >= 100)
        notes.push_back(
            {"[5DVMA%][" + text::fromNumber(record.d5DVMAPerc) + "%]", green, "Volume above 5 Days Average"});
    return notes;
}

}
