#include "shared/stock/language/Families.h"

#include <algorithm>
#include <span>
#include <string>
#include <vector>

#include "platform/text/Text.h"

namespace language {

namespace {

constexpr int longestPeriod = 62;

// In the tables, {N} stands for the period number, {X} for a word and {F} for the function that belongs to it. In
// replacements "iii" is the number too, "iii2" and "iii3" one and two more. They become numbers only after all rows of
// a number: until then the text between them is no word with a number.

struct Word {
    std::string_view word;
    std::string_view function = {};
};

constexpr Replacement arguments[] = {{"{N}x", "{N}, "}}; // "5x20"

constexpr Word dailyVolumes[] = {{"DVMA"}, {"DVEMA"}};
constexpr Word weeklyVolumes[] = {{"WVMA"}, {"WVEMA"}};

constexpr Replacement dailyVolumeAverages[] = {
    {"{X}{N}+++", "dVolume >= {X}(iii)", "{X}{N}++"},
    {"{X}{N}+", "(dVolume >= {X}(iii) And LDV < {X}(iii, 2))"},
    {"{X}{N}%", "DV%({X}(iii))"},
    {"{X}{N}", "{X}(iii)"},
};
constexpr Replacement weeklyVolumeAverages[] = {
    {"{X}{N}+++", "wVolume >= {X}(iii)"},
    {"{X}{N}++", "(wVolume >= {X}(iii) And wxVol < {X}(iii))", "{X}{N}+"},
    {"{X}{N}%", "WV%({X}(iii))"},
    {"{X}{N}", "{X}(iii)"},
};
constexpr Replacement earlierDailyVolumeAverages[] = {
    {"{N}{X}+++", "dVolume >= {X}(iii, 2)", "{N}{X}++"},
    {"{N}{X}+", "(dVolume >= {X}(iii, 2) And LDV < {X}(iii, 2))"},
    {"{N}{X}%", "DV%({X}(iii, 2))"},
    {"{N}{X}", "{X}(iii, 2)"},
};
constexpr Replacement earlierWeeklyVolumeAverages[] = {
    {"{N}{X}+++", "wVolume >= {X}(iii, 2)"},
    {"{N}{X}++", "(wVolume >= {X}(iii, 2) And wxVol < {X}(iii, 2))", "{N}{X}+"},
    {"{N}{X}%", "WV%({X}(iii, 2))"},
    {"{N}{X}", "{X}(iii, 2)"},
};

constexpr Word weeklyAverages[] = {{"WHEMA"}, {"WLEMA"}, {"WEMA"}, {"WVWAP"}, {"WMA"}, {"WHMA"}, {"WLMA"}};
constexpr Word dailyAverages[] = {{"DHEMA"}, {"DLEMA"}, {"DEMA"}, {"HEMA"}, {"LEMA"}, {"EMA"},
                                  {"DVWAP"}, {"VWAP"},  {"DMA"},  {"DHMA"}, {"DLMA"}};

constexpr Replacement weeklyLevels[] = {
    {"{X}{N}+++", "Price >= {X}(iii)"},
    {"{X}{N}++", "(Price >= {X}(iii) And wClose < {X}(iii, 2))"},
    {"{X}{N}+", "(Price >= {X}(iii) And dClose < {X}(iii, 2) And wClose < {X}(iii, 2))"},
    {"{X}{N}---", "Price <= {X}(iii)"},
    {"{X}{N}--", "(Price <= {X}(iii) And wClose > {X}(iii, 2))"},
    {"{X}{N}-", "(Price <= {X}(iii) And dClose > {X}(iii, 2) And wClose > {X}(iii, 2))"},
    {"{X}{N}%", "P%({X}(iii))"},
    {"{X}{N}", "{X}(iii)"},
    {"{N}{X}+++", "(Price >= {X}(iii, 2))"},
    {"{N}{X}++", "(Price >= {X}(iii, 2) And wClose < {X}(iii, 3))"},
    {"{N}{X}+", "(Price >= {X}(iii, 2) And dClose < {X}(iii, 3) And wClose < {X}(iii, 3))"},
    {"{N}{X}---", "(Price <= {X}(iii, 2))"},
    {"{N}{X}--", "(Price <= {X}(iii, 2) And wClose > {X}(iii, 3))"},
    {"{N}{X}-", "(Price <= {X}(iii, 2) And dClose > {X}(iii, 3) And wClose > {X}(iii, 3))"},
    {"{N}{X}%", "P%({X}(iii, 2))"},
    {"{N}{X}", "{X}(iii, 2)"},
};
constexpr Replacement dailyLevels[] = {
    {"{X}{N}+++", "Price >= {X}(iii)"},
    {"{X}{N}++", "(Price >= {X}(iii) And wClose < {X}(iii, 2))"},
    {"{X}{N}+", "(Price >= {X}(iii) And dClose < {X}(iii, 2))"},
    {"{X}{N}---", "Price <= {X}(iii)"},
    {"{X}{N}--", "(Price <= {X}(iii) And wClose > {X}(iii, 2))"},
    {"{X}{N}-", "(Price <= {X}(iii) And dClose > {X}(iii, 2))"},
    {"{X}{N}%", "P%({X}(iii))"},
    {"{X}{N}", "{X}(iii)"},
    {"{N}{X}+++", "(Price >= {X}(iii, 2))"},
    {"{N}{X}++", "(Price >= {X}(iii, 2) And wClose < {X}(iii, 3))"},
    {"{N}{X}+", "(Price >= {X}(iii, 2) And dClose < {X}(iii, 3))"},
    {"{N}{X}---", "(Price <= {X}(iii, 2))"},
    {"{N}{X}--", "(Price <= {X}(iii, 2) And wClose > {X}(iii, 3))"},
    {"{N}{X}-", "(Price <= {X}(iii, 2) And dClose > {X}(iii, 3))"},
    {"{N}{X}%", "P%({X}(iii, 2))"},
    {"{N}{X}", "{X}(iii, 2)"},
};

constexpr Word extremes[] = {{"DHL", "DayMaxLow"},    {"DLH", "DayMinHigh"},  {"WHL", "WeekMaxLow"},
                             {"WLH", "WeekMinHigh"},  {"DHC", "DayMaxClose"}, {"DLC", "DayMinClose"},
                             {"WHC", "WeekMaxClose"}, {"WLC", "WeekMinClose"}};
constexpr Replacement extremeLevels[] = {
    {"{N}{X}+++", "(Price >= {F}(2, iii2))"},
    {"{N}{X}++", "(Price >= {F}(2, iii2) And wClose < {F}(3, iii3))"},
    {"{N}{X}+", "(Price >= {F}(2, iii2) And dClose < {F}(3, iii3))"},
    {"{N}{X}---", "(Price <= {F}(2, iii2))"},
    {"{N}{X}--", "(Price <= {F}(2, iii2) And wClose > {F}(3, iii3))"},
    {"{N}{X}-", "(Price <= {F}(2, iii2) And dClose > {F}(3, iii3))"},
    {"{N}{X}%", "P%({F}(2, iii2))"},
    {"{N}{X}", "{F}(2, iii2)"},
};

constexpr Replacement oscillators[] = {
    {"{N}DVRSI", "DVRSI(iii, 2)"},   {"DVRSI{N}", "DVRSI(iii, 1)"},  {"{N}DHRSI", "DHRSI(iii, 2)"},
    {"{N}DLRSI", "DLRSI(iii, 2)"},   {"DHRSI{N}", "DHRSI(iii, 1)"},  {"DLRSI{N}", "DLRSI(iii, 1)"},
    {"{N}WVRSI", "WVRSI(iii, 2)"},   {"WVRSI{N}", "WVRSI(iii, 1)"},  {"{N}WHRSI", "WHRSI(iii, 2)"},
    {"{N}WLRSI", "WLRSI(iii, 2)"},   {"WHRSI{N}", "WHRSI(iii, 1)"},  {"WLRSI{N}", "WLRSI(iii, 1)"},
    {"doprsi{N}", "doprsi(iii)"},    {"woprsi{N}", "woprsi(iii)"},   {"oprsi{N}", "doprsi(iii)"},
    {"{N}doprsi", "doprsi(iii, 2)"}, {"{N}oprsi", "doprsi(iii, 2)"}, {"{N}woprsi", "woprsi(iii, 2)"},
    {"drsi{N}", "rsi(iii)"},         {"rsi{N}", "rsi(iii)"},         {"{N}rsi", "rsi(iii, 2)"},
    {"{N}drsi", "rsi(iii, 2)"},      {"{N}wrsi", "rsiw(iii, 2)"},
};

constexpr Replacement volumeExtremes[] = {
    {"DVH", "DHV"},
    {"DVL", "DLV"},
    {"{N}DHV+++", "dVolume > DayMaxVol(2, iii2)", "{N}DHV++"},
    {"{N}DHV+", "(dVolume > DayMaxVol(2, iii2) And LDV < DayMaxVol(3, iii3))"},
    {"{N}DHV%", "DV%(DayMaxVol(2, iii2))"},
    {"{N}DHV", "DayMaxVol(2, iii2)"},
    {"{N}DLV%", "DV%(DayMinVol(2, iii2))"},
    {"{N}DLV", "DayMinVol(2, iii2)"},
    {"{N}DV", "DayVolSum(2, iii2)"},
    {"DV{N}", "DayVolSum(1, iii)"},
    {"WVH", "WHV"},
    {"WVL", "WLV"},
    {"{N}WHV+++", "wVolume > WeekMaxVol(2, iii2)", "{N}WHV++"},
    {"{N}WHV+", "(wVolume > WeekMaxVol(2, iii2) And LWV < WeekMaxVol(3, iii3))"},
    {"{N}WHV%", "WV%(WeekMaxVol(2, iii2))"},
    {"{N}WHV", "WeekMaxVol(2, iii2)"},
    {"{N}WLV%", "WV%(WeekMinVol(2, iii2))"},
    {"{N}WLV", "WeekMinVol(2, iii2)"},
    {"{N}WV", "WeekVolSum(2, iii2)"},
    {"WV{N}", "WeekVolSum(1, iii)"},
};

constexpr Replacement priceExtremes[] = {
    {"{N}DH+++", "(Price >= DayMaxHigh(2, iii2))", "{N}DH++"},
    {"{N}DH+", "(Price >= DayMaxHigh(2, iii2) And dClose < DayMaxHigh(3, iii3))"},
    {"{N}DL---", "(Price <= DayMinLow(2, iii2))", "{N}DL--"},
    {"{N}DL-", "(Price <= DayMinLow(2, iii2) And dClose > DayMinLow(3, iii3))"},
    {"{N}DH%", "P%(DayMaxHigh(2, iii2))"},
    {"{N}DL%", "P%(DayMinLow(2, iii2))"},
    {"{N}DH", "DayMaxHigh(2, iii2)"},
    {"{N}DL", "DayMinLow(2, iii2)"},
    {"{N}WH+++", "(Price >= WeekMaxHigh(2, iii2))"},
    {"{N}WH++", "(Price >= WeekMaxHigh(2, iii2) And wClose < WeekMaxHigh(3, iii3))"},
    {"{N}WH+", "(Price >= WeekMaxHigh(2, iii2) And dClose < WeekMaxHigh(2, iii2) And wClose < WeekMaxHigh(3, iii3))"},
    {"{N}WL---", "(Price <= WeekMinLow(2, iii2))"},
    {"{N}WL--", "(Price <= WeekMinLow(2, iii2) And wClose > WeekMinLow(3, iii3))"},
    {"{N}WL-", "(Price <= WeekMinLow(2, iii2) And dClose > WeekMinLow(2, iii2) And wClose > WeekMinLow(3, iii3))"},
    {"{N}WH%", "P%(WeekMaxHigh(2, iii2))"},
    {"{N}WL%", "P%(WeekMinLow(2, iii2))"},
    {"{N}WH", "WeekMaxHigh(2, iii2)"},
    {"{N}WL", "WeekMinLow(2, iii2)"},
};

constexpr Word longPeriods[] = {{"Y", "Year"}, {"M", "Month"}};
constexpr Replacement longExtremes[] = {
    {"{N}{X}H+++", "(Price >= {F}MaxHigh(2, iii2))"},
    {"{N}{X}H++", "(Price >= {F}MaxHigh(2, iii2) And wClose < {F}MaxHigh(2, iii2))"},
    {"{N}{X}H+", "(Price >= {F}MaxHigh(2, iii2) And dClose < {F}MaxHigh(2, iii2))"},
    {"{N}{X}L---", "(Price <= {F}MinLow(2, iii2))"},
    {"{N}{X}L--", "(Price <= {F}MinLow(2, iii2) And wClose > {F}MinLow(2, iii2))"},
    {"{N}{X}L-", "(Price <= {F}MinLow(2, iii2) And dClose > {F}MinLow(2, iii2))"},
    {"{N}{X}H%", "P%({F}MaxHigh(2, iii2))"},
    {"{N}{X}L%", "P%({F}MinLow(2, iii2))"},
    {"{N}{X}H", "{F}MaxHigh(2, iii2)"},
    {"{N}{X}L", "{F}MinLow(2, iii2)"},
};

constexpr Word prices[] = {{"Open"}, {"High"}, {"Low"}, {"Close"}};
constexpr Word shortPrices[] = {{"O", "Open"}, {"H", "High"}, {"L", "Low"}, {"C", "Close"}};
constexpr Word dayFigures[] = {{"Pi"},  {"R1"},  {"R2"},  {"R3"},   {"S1"},   {"S2"},   {"S3"},  {"LP%"}, {"HP%"},
                               {"OP%"}, {"CH%"}, {"CL%"}, {"LDL%"}, {"LDH%"}, {"LDV%"}, {"OL%"}, {"OH%"}, {"HL%"}};
constexpr Word weekFigures[] = {{"Pi"},  {"R1"},   {"R2"},   {"R3"},  {"S1"},  {"S2"},   {"S3"},  {"LP%"}, {"HP%"},
                                {"OP%"}, {"LWL%"}, {"LWH%"}, {"CH%"}, {"CL%"}, {"LDV%"}, {"OL%"}, {"OH%"}, {"HL%"}};

constexpr Replacement dayPricePercentages[] = {{"Day{N}{X}%", "P%(Day{X}(iii))"}};
constexpr Replacement dayValues[] = {{"Day{N}{X}", "Day{X}(iii)"}};
constexpr Replacement shortDayPricePercentages[] = {{"D{N}{X}%", "P%(Day{F}(iii))"}};
constexpr Replacement shortDayPrices[] = {{"D{N}{X}", "Day{F}(iii)"}};
constexpr Replacement dayChangeAndVolume[] = {
    {"Day{N}Change%", "DayChange%(iii)"},
    {"Day{N}Volume", "DayVolume(iii)"},
    {"Day{N}Vol", "DayVolume(iii)"},
};
constexpr Replacement weekValues[] = {{"Week{N}{X}", "Week{X}(iii)"}};
constexpr Replacement weekChangeAndVolume[] = {
    {"Week{N}Change%", "WeekChange%(iii)"},
    {"Week{N}Volume", "WeekVolume(iii)"},
    {"Week{N}Vol", "WeekVolume(iii)"},
};
constexpr Replacement shortWeekPricePercentages[] = {{"W{N}{X}%", "P%(Week{F}(iii))"}};
constexpr Replacement shortWeekPrices[] = {{"W{N}{X}", "Week{F}(iii)"}};
constexpr Replacement longPeriodValues[] = {
    {"{F}{N}High", "{F}High(iii)"},  {"{F}{N}Low", "{F}Low(iii)"}, {"{X}{N}H%", "P%({F}High(iii))"},
    {"{X}{N}L%", "P%({F}Low(iii))"}, {"{X}{N}H", "{F}High(iii)"},  {"{X}{N}L", "{F}Low(iii)"},
};

struct Group {
    std::span<const Replacement> rows;
    std::span<const Word> words = {}; // all rows for one word, then all for the next
};

constexpr Group groups[] = {
    {arguments},
    {dailyVolumeAverages, dailyVolumes},
    {weeklyVolumeAverages, weeklyVolumes},
    {earlierDailyVolumeAverages, dailyVolumes},
    {earlierWeeklyVolumeAverages, weeklyVolumes},
    {weeklyLevels, weeklyAverages},
    {dailyLevels, dailyAverages},
    {extremeLevels, extremes},
    {oscillators},
    {volumeExtremes},
    {priceExtremes},
    {longExtremes, longPeriods},
    {dayPricePercentages, prices},
    {dayValues, prices},
    {shortDayPricePercentages, shortPrices},
    {shortDayPrices, shortPrices},
    {dayChangeAndVolume},
    {dayValues, dayFigures},
    {weekValues, prices},
    {weekChangeAndVolume},
    {shortWeekPricePercentages, shortPrices},
    {shortWeekPrices, shortPrices},
    {weekValues, weekFigures},
    {longPeriodValues, longPeriods},
};

// --- The rows one by one, as every number needs them

/// A pattern in lower case, around its number.
struct Pattern {
    std::string before;
    std::string after;
    bool hasNumber;

    explicit Pattern(std::string_view text) : hasNumber(text::contains(text, "{N}"))
    {
        const std::size_t number = std::min(text.find("{N}"), text.size());
        before = text::lower(text.substr(0, number));
        after = text::lower(text.substr(hasNumber ? number + 3 : number));
    }
};

struct Row {
    std::vector<Pattern> patterns;
    std::string replacement;
};

std::string filled(std::string_view text, const Word& word)
{
    return text::replace(text::replace(text, "{X}", word.word), "{F}", word.function);
}

std::vector<Row> makeRows()
{
    std::vector<Row> rows;
    constexpr Word none[] = {{""}};
    for (const Group& group : groups) {
        for (const Word& word : group.words.empty() ? none : group.words) {
            for (const Replacement& row : group.rows) {
                rows.push_back({{Pattern(filled(row.pattern, word))}, filled(row.replacement, word)});
                if (!row.second.empty())
                    rows.back().patterns.emplace_back(filled(row.second, word));
            }
        }
    }
    return rows;
}

}

void expandFamilies(Draft& draft)
{
    static const std::vector<Row> rows = makeRows();
    std::string pattern;
    // Counting down, "DMA20" is taken whole before "DMA2" can match its beginning.
    for (int period = longestPeriod; period > 0; --period) {
        const std::string number = std::to_string(period);
        const bool hasNumber = draft.contains(number); // No row adds it, and most formulas lack most numbers.
        for (const Row& row : rows) {
            for (const Pattern& part : row.patterns) {
                if (part.hasNumber && !hasNumber)
                    continue;
                pattern.assign(part.before);
                if (part.hasNumber)
                    pattern.append(number).append(part.after);
                if (draft.contains(pattern))
                    draft.replace(pattern, text::replace(row.replacement, "{N}", number));
            }
        }
        draft.replace("iii3", std::to_string(period + 2));
        draft.replace("iii2", std::to_string(period + 1));
        draft.replace("iii", number);
    }
}

}
