#pragma once
// The words of the shorthand, in the order in which they are replaced. The order matters, also where a row looks
// redundant: many words contain others, and later rows work on what earlier ones have made.
//
// "##" shields a name that contains a shorthand of a later step: "5DMADays" is "d5##DMADays" until those have run.

#include "shared/stock/language/Draft.h"

namespace language {

/// First of all: punctuation, comparisons in words, and the words for the minute series.
constexpr Replacement plainWords[] = {
    {",", ", "},
    {"&", " And ", " n "},
    {"IIF", "IIF2"},
    {"[", "("},
    {"]", ")"},
    {"{", "("},
    {"}", ")"},
    {">>", ", "},
    {"<<", ", "},
    {":", ""},
    {"Name", "iName"},
    {" equal to ", " = "},
    {" equalto ", " = "},
    {" to ", ", "},
    {" greater than ", " > "},
    {" greaterthan ", " > "},
    {" less than ", " < "},
    {" lessthan ", " < "},
    {" equal ", " = "},
    {"Price(", "Prices("},
    {" High(", " MaxPrices("},
    {"(High(", "(MaxPrices("}, // each line of a formula begins behind a bracket
    {" Low(", " MinPrices("},
    {"(Low(", "(MinPrices("},
    {"inStr(", "inStr3("},
    {"5DMADays", "d5##DMADays"},
    {"5DHMADays", "d5##DHMADays"},
    {"5DLMADays", "d5##DLMADays"},
    {"4DMADays", "d4##DMADays"},
    {"20DMADays", "d20##DMADays"},
    {"5WMAWeeks", "w5##DMAWeeks"},
    {"5WHMAWeeks", "w5##DHMAWeeks"},
    {"5WLMAWeeks", "w5##DLMAWeeks"},
    {"4WMAWeeks", "w4##DMAWeeks"},
    {"20WMAWeeks", "w20##DMAWeeks"},
};

/// Followed by "+" or "-" and a number from 1 to 60, these compare a signed count of days: "5DMA+3" is three days
/// above.
constexpr Replacement signedCounts[] = {
    {"5WMA", "w5##DMADays"},   {"5WLMA", "w5##DLMADays"}, {"5WHMA", "w5##DHMADays"}, {"5DMA", "d5##DMADays"},
    {"5DLMA", "d5##DLMADays"}, {"5DHMA", "d5##DHMADays"}, {"4WMA", "w4##DMADays"},   {"4DMA", "d4##DMADays"},
    {"20WMA", "w20##DMADays"}, {"20DMA", "d20##DMADays"},
};

/// Signals: three signs compare the price with a level, two also last week's close, one the last day's. What two signs
/// become may hold a word with one, for a row further down.
constexpr Replacement signals[] = {
    {"wRSI(", "RSIW("},
    {"100DMA+++", "(Price >= 100DMA)", "+++100DMA"},
    {"200DMA+++", "(Price >= 200DMA)", "+++200DMA"},
    {"LMH+++", "(Price >= LMH)", "+++LMH"},
    {"LML+++", "(Price >= LML)", "+++LML"},
    {"LWH+++", "(Price >= wLDH)", "LWH++"},
    {"LWL+++", "(Price >= wLDL)", "LWL++"},
    {"LYH+++", "(Price >= LYH)", "+++LYH"},
    {"LYL+++", "(Price >= LYL)", "+++LYL"},
    {"TMH+++", "(Price >= TMH)", "+++TMH"},
    {"TYH+++", "(Price >= TYH)", "+++TYH"},
    {"100DMA---", "(Price <= 100DMA)", "---100DMA"},
    {"200DMA---", "(Price <= 200DMA)", "---200DMA"},
    {"LMH---", "(Price <= LMH)", "---LMH"},
    {"LML---", "(Price <= LML)", "---LML"},
    {"LWL---", "(Price <= wLDL)", "LWL--"},
    {"LWH---", "(Price <= wLDH)", "LWH--"},
    {"LYH---", "(Price <= LYH)", "---LYH"},
    {"LYL---", "(Price <= LYL)", "---LYL"},
    {"TML---", "(Price <= TML)", "---TML"},
    {"TYL---", "(Price <= TYL)", "---TYL"},
    {"100DMA++", "((Price >= 100DMA And wClose < 100DMA) Or 100DMA+)", "++100DMA"},
    {"200DMA++", "((Price >= 200DMA And wClose < 200DMA) Or 200DMA+)", "++200DMA"},
    {"Buy++", "(w5DLMADays = 1 And Price >= wLDH)", "++Buy"},
    {"LMH++", "((Price > LMH And wClose <= LMH) Or LMH+)", "++LMH"},
    {"LML++", "(Price > LML And wClose <= LML)", "++LML"},
    {"LYH++", "(Price > LYH And wClose <= LYH)", "++LYH"},
    {"LYL++", "(Price >= LYL And wClose < LYL)", "++LYL"},
    {"TMH++", "(Price > TMH And wClose <= TMH)", "++TMH"},
    {"TYH++", "(Price > TYH And wClose <= TYH)", "++TYH"},
    {"wOpen+++", "(Price >= wOpen)", "wOpen++"},
    {"wPi+++", "(Price >= wPi)", "wPi++"},
    {"wR1+++", "(Price >= wR1)", "wR1++"},
    {"wR2+++", "(Price >= wR2)", "wR2++"},
    {"100DMA--", "(Price <= 100DMA And wClose > 100DMA)", "--100DMA"},
    {"200DMA--", "(Price <= 200DMA And wClose > 200DMA)", "--200DMA"},
    {"LMH--", "(Price <= LMH And wClose > LMH)", "--LMH"},
    {"LML--", "((Price < LML And wClose >= LML) Or LML-)", "--LML"},
    {"LYH--", "(Price <= LYH And wClose > LYH)", "--LYH"},
    {"LYL--", "(Price <= LYL And wClose > LYL)", "--LYL"},
    {"Sell--", "(w5DHMADays = -1 And Price <= wLDL)", "--Sell"},
    {"TML--", "(Price <= TML And wClose > TML)", "--TML"},
    {"TYL--", "(Price <= TYL And wClose > TYL)", "--TYL"},
    {"wOpen---", "(Price <= wOpen)", "wOpen--"},
    {"wPi---", "(Price <= wPi)", "wPi--"},
    {"wS1---", "(Price <= wS1)", "wS1--"},
    {"wS2---", "(Price <= wS2)", "wS2--"},
    {"100DMA+", "(Price >= 100DMA And dClose < LD100DMA )", "+100DMA"},
    {"200DMA+", "(Price >= 200DMA And dClose < LD200DMA )", "+200DMA"},
    {"BP+", "(Price >= BP)", "+BP"},
    {"Buy+", "(w5DLMADays = 1 And dClose < wLDH And Price >= wLDH)", "+Buy"},
    {"LDH+", "(Price >= dLDH)", "+LDH"},
    {"LMH+", "(Price > LMH And Close <= LMH)", "+LMH"},
    {"LML+", "(Price > LML And Close <= LML)", "+LML"},
    {"LWH+", "(dClose < wLDH And Price >= wLDH)", "+LWH"},
    {"LWL+", "(dClose < wLDL And Price >= wLDL)", "+LWL"},
    {"LYH+", "(Price > LYH And Close <= LYH)", "+LYH"},
    {"LYL+", "(Price >= LYL And Close < LYL)", "+LYL"},
    {"wOpen+", "(dClose < wOpen And Price >= wOpen)", "+wOpen"},
    {"wPi+", "(dClose < wPi And Price >= wPi)", "+wPi"},
    {"wR1+", "(Price >= wR1 And dClose < wR1)", "+wR1"},
    {"wR2+", "(Price >= wR2 And dClose < wR2)", "+wR2"},
    {"wS1+", "(Price >= wS1 And dClose < wS1)", "+wS1"},
    {"wS2+", "(Price >= wS2 And dClose < wS2)", "+wS2"},
    {"Open+", "(Price >= dOpen)", "+Open"},
    {"Pi+", "(Price >= dPi)", "+Pi"},
    {"P+", "(Price >= dClose)", "+P"},
    {"R1+", "(Price >= dR1)", "+R1"},
    {"R2+", "(Price >= dR2)", "+R2"},
    {"TMH+", "(Price > TMH And Close <= TMH)", "+TMH"},
    {"TYH+", "(Price > TYH And Close <= TYH)", "+TYH"},
    {"100DMA-", "(Price <= 100DMA And dClose > LD100DMA )", "-100DMA"},
    {"200DMA-", "(Price <= 200DMA And dClose > LD200DMA)", "-200DMA"},
    {"LDL-", "(Price <= dLDL)", "-LDL"},
    {"LMH-", "(Price <= LMH And Close > LMH)", "-LMH"},
    {"LML-", "(Price < LML And Close >= LML)", "-LML"},
    {"LWL-", "(dClose > wLDL And Price <= wLDL)", "-LWL"},
    {"LWH-", "(dClose > wLDH And Price <= wLDH)", "-LWH"},
    {"LYH-", "(Price <= LYH And Close > LYH)", "-LYH"},
    {"LYL-", "(Price <= LYL And Close > LYL)", "-LYL"},
    {"wOpen-", "(dClose > wOpen And Price <= wOpen)", "-wOpen"},
    {"wPi-", "(dClose > wPi And Price <= wPi)", "-wPi"},
    {"wS1-", "(Price <= wS1 And dClose > wS1)", "-wS1"},
    {"wS2-", "(Price <= wS2 And dClose > wS2)", "-wS2"},
    {"wR1-", "(Price <= wR1 And dClose > wR1)", "-wR1"},
    {"wR2-", "(Price <= wR2 And dClose > wR2)", "-wR2"},
    {"Open-", "(Price <= dOpen)", "-Open"},
    {"SP-", "(Price <= SP)", "-SP"},
    {"Pi-", "(Price <= dPi)", "-Pi"},
    {"P-", "(Price < dClose)", "-P"},
    {"S1-", "(Price <= dS1)", "-S1"},
    {"S2-", "(Price <= dS2)", "-S2"},
    {"Sell-", "(w5DHMADays = -1 And dClose > wLDL And Price <= wLDL)", "-Sell"},
    {"TML-", "(Price <= TML And Close > TML)", "-TML"},
    {"TYL-", "(Price <= TYL And Close > TYL)", "-TYL"},
};

/// The plain words Open, Close and Call are the last day's. This also hits longer names, which the rows after each and
/// `damagedNames` mend.
constexpr Replacement names[] = {
    // The shield has done its work.
    {"d5##", "d5"},
    {"d4##", "d4"},
    {"d20##", "d20"},
    {"w5##", "w5"},
    {"w4##", "w4"},
    {"w20##", "w20"},

    {"200D", "d200D"},
    {"dd200D", "d200D"},
    {"100D", "d100D"},
    {"dd100D", "d100D"},
    {"Open", "dOpen"},
    {"ddOpen", "dOpen"},
    {"wdOpen", "wOpen"},
    {"DaydOpen", "DayOpen"},
    {"WeekdOpen", "WeekOpen"},
    {"Close", "dClose"},
    {"ddClose", "dClose"},
    {"wdClose", "wClose"},
    {"Call", "dCall"},
    {"ddCall", "dCall"},
    {"wdCall", "wCall"},

    // "5WMAWeeks" counts like the days' fields, but the week's supports are no "Weeks".
    {"WeekS1", "Week##S1"},
    {"WeekS2", "Week##S2"},
    {"WeekS3", "Week##S3"},
    {"Weeks", "Days"},
    {"Week##S", "WeekS"},

    {"in Ban", "inBan"},
    {"in Index", "inIndex"},
    {"in Nifty", "inNifty"},
    {"in Bank", "inBank"},
    {"in Favorite", "inFavorite"},
};

/// For administrators, who name the intraday indicators without their "i": the row for "Call" has hit some.
constexpr Replacement intradayCalls[] = {
    {"2dCall", "2Call"},
    {"5dCall", "5Call"},
    {"30dCall", "30Call"},
};

constexpr Replacement intradayIndicators[] = {
    {"5Call", "i5Call"},       {"2Call", "i2Call"},         {"2CPPerc", "i2CPPerc"},   {"2MACD", "i2MACD"},
    {"5SK", "i5SK"},           {"5RSI", "i5RSI"},           {"5EMAPerc", "i5EMAPerc"}, {"5MACD", "i5MACD"},
    {"5Signal", "i5Signal"},   {"5CPPerc", "i5CPPerc"},     {"30Call", "i30Call"},     {"30SK", "i30SK"},
    {"30RSI", "i30RSI"},       {"30EMAPerc", "i30EMAPerc"}, {"30MACD", "i30MACD"},     {"30Signal", "i30Signal"},
    {"30CPPerc", "i30CPPerc"},
};

/// Names that `plainWords` and `names` have damaged, and "Volume" for "Vol".
constexpr Replacement damagedNames[] = {
    {"HigherMaxPrices", "HigherHigh"},   {"LowerMaxPrices", "LowerHigh"},  {"HigherMinPrices", "HigherLow"},
    {"LowerMinPrices", "LowerLow"},      {"DayMinPrices", "DayLow"},       {"DayMaxPrices", "DayHigh"},
    {"WeekMinPrices", "WeekLow"},        {"WeekMaxPrices", "WeekHigh"},    {"DayMaxMaxPrices", "DayMaxHigh"},
    {"WeekMaxMaxPrices", "WeekMaxHigh"}, {"DayMinMinPrices", "DayMinLow"}, {"WeekMinMinPrices", "WeekMinLow"},
    {"HigherdClose", "HigherClose"},     {"LowerdClose", "LowerClose"},    {"DayMaxdClose", "DayMaxClose"},
    {"WeekMaxdClose", "WeekMaxClose"},   {"DayMindClose", "DayMinClose"},  {"WeekMindClose", "WeekMinClose"},
    {"DaydClose", "DayClose"},           {"WeekdClose", "WeekClose"},      {"HigherVolume", "HigherVol"},
    {"LowerVolume", "LowerVol"},         {"MaxVolume(", "MaxVol("},        {"MinVolume(", "MinVol("},
    {"VolumeAvg(", "VolAvg("},
};

/// Words of the record that the rewriting changes and doesn't restore, with what they become. Users find these words in
/// the record's list, so formulas may use them: `Formulas` knows each under both names.
struct ChangedWord {
    std::string_view word;
    std::string_view rewritten;
};
constexpr ChangedWord changedWords[] = {
    {"iName", "iiName"},
    {"iNameIn", "iiNameIn"},
    {"IIF2", "IIF22"},
    {"AvgPrice", "AvgPrices"},
    {"OpenCrossTime", "dOpenCrossTime"},
    {"xOpenBroken", "xdOpenBroken"},
    {"xOpenBrokenTime", "xdOpenBrokenTime"},
    {"d5DMADays", "dd5DMADays"},
    {"d5DHMADays", "dd5DHMADays"},
    {"d5DLMADays", "dd5DLMADays"},
    {"d4DMAdays", "dd4DMADays"},
    {"d20DMADays", "dd20DMADays"},
    {"w5DMADays", "wd5DMADays"},
    {"w5DHMADays", "wd5DHMADays"},
    {"w5DLMADays", "wd5DLMADays"},
    {"w4DMAdays", "wd4DMADays"},
    {"w20DMADays", "wd20DMADays"},
    // "d5DMA" is "dDMA(5, 2)" now: the average that the field holds.
    {"DMA", "dDMA"},
    {"DHMA", "dDHMA"},
    {"DLMA", "dDLMA"},
    {"WMA", "wDMA"},
    {"WHMA", "wDHMA"},
    {"WLMA", "wDLMA"},
};

}
