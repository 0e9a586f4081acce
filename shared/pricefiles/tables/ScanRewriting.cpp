// From the scan language as users type it to an expression over the chart table.

#include "platform/files/Files.h"
#include "platform/text/Text.h"
#include "shared/pricefiles/tables/CRows.h"

namespace {

struct Replacement {
    std::string_view from; // in any case
    std::string_view to;
};

/// Their order is part of the language: each works on what the ones before it have made.
constexpr Replacement replacements[] = {
    {" to ", ", "},
    {" & ", " And "},
    {"&", " And "}, // Else "1.Close>2.Close&…" would join texts, and every stock would pass.
    {" n ", " And "},
    {"%", "Perc"},

    {"EMACross+", "EMACrossPlus"},
    {"EMACross-", "EMACrossMinus"},
    {"RSI+", "RSIPlus"},
    {"RSI-", "RSIMinus"},
    {"MFI+", "MFIPlus"},
    {"MFI-", "MFIMinus"},
    {"SK+", "SKPlus"},
    {"SK-", "SKMinus"},
    {"MACD+", "MACDPlus"},
    {"MACD-", "MACDMinus"},
    {"Signal+", "SignalPlus"},
    {"Signal-", "SignalMinus"},
    {"Call(", "MACDCall("},

    {".5DMA", ".i5DMA"},
    {".5DHMA", ".i5DHMA"},
    {".5DLMA", ".i5DLMA"},
    {".5WMA", ".i5DMA"},
    {".5WHMA", ".i5DHMA"},
    {".5WLMA", ".i5DLMA"},
    {".5MA", ".i5DMA"},
    {".5HMA", ".i5DHMA"},
    {".5LMA", ".i5DLMA"},
    {".20DMA", ".i20DMA"},
    {".20WMA", ".i20DMA"},
    {".20MA", ".i20DMA"},

    {".Open", ".iOpen"},
    {".Volume", ".iVolume"},
    {".High", ".iHigh"},
    {".Low", ".iLow"},
    {".Close", ".iClose"},
    {".OPPerc", ".iOPPerc"},
    {".HPPerc", ".iHPPerc"},
    {".LPPerc", ".iLPPerc"},
    {".OLPerc", ".iOLPerc"},
    {".OHPerc", ".iOHPerc"},
    {".HLPerc", ".iHLPerc"},
    {".MACD", ".iMACD"},
    {".Signal", ".iSignal"},
    {".Call", ".iCall"},
    {".CP", ".iCP"},

    {"SKPerc", "###1"}, // protected from the stochastics' names
    {"SDPerc", "###2"},
    {".FK", ".iFK"},
    {".SK", ".iSK"},
    {".SD", ".iSD"},
    {"###1", "SKPerc"},
    {"###2", "SDPerc"},

    {".5D", ".i5D"},
    {".5W", ".i5D"},
    {".20D", ".i20D"},
    {".20W", ".i20D"},

    {".Pi", ".iPi"},
    {".R1", ".iR1"},
    {".R2", ".iR2"},
    {".S1", ".iS1"},
    {".S2", ".iS2"},
    {".RSI", ".iRSI"},
    {".MFI", ".iMFI"},

    {".EMA1EMA2EMA", ".i520EMA"},
    {".520EMA", ".i520EMA"},
    {".EMA1", ".i5EMA"},
    {".EMA2", ".i20EMA"},

    {"Buy", "\"Buy\""},
    {"Sell", "\"Sell\""},

    {"ii", "i"},
    {"MaxiHigh", "MaxHigh"},
    {"MiniLow", "MinLow"},
    {"MaxiSK", "MaxSK"},
    {"MiniSK", "MinSK"},
    {"MaxiRSI", "MaxRSI"},
    {"MiniRSI", "MinRSI"},
    {"MaxiMFI", "MaxMFI"},
    {"MiniMFI", "MinMFI"},
};

/// "1.iClose" becomes "rows(1).iClose"; from the highest number down, or 21 would be taken for 1.
std::string nameRows(std::string text)
{
    constexpr int highestRow = 201;
    for (int row = highestRow; row >= 1; --row) {
        const std::string number = std::to_string(row);
        text = text::replace(text, number + ".i", "rows(" + number + ").i");
    }
    return text;
}

std::string rewrite(std::string text)
{
    for (const Replacement& replacement : replacements)
        text = text::replaceNoCase(text, replacement.from, replacement.to);
    return nameRows(std::move(text));
}

/// A text in quotes is no part of the language: "M&M" holds no And. Only the calls may be written in any case.
std::string quotedText(std::string_view quoted)
{
    for (const std::string_view call : {"\"Buy\"", "\"Sell\""}) {
        if (text::equalNoCase(quoted, call))
            return std::string(call);
    }
    return std::string(quoted);
}

/// A formula in braces speaks the stock record's language, which has words of its own: "1.High" stays as it is.
std::string embeddedFormula(std::string_view braced)
{
    const bool closed = braced.ends_with('}');
    const std::string_view formula = braced.substr(1, braced.size() - (closed ? 2 : 1));
    return "ExecuteSQL(\"" + text::replace(formula, "\"", "\"\"") + (closed ? "\")" : "");
}

std::string joinLines(std::string_view text)
{
    std::string joined = "(1 = 1)";
    for (const std::string_view line : files::linesIn(text, files::EmptyLines::skip)) {
        const bool comment = line.starts_with("--");
        if (!comment && !text::trim(line).empty())
            joined.append(" & (").append(line).append(")");
    }
    return joined;
}

}

std::string CRows::FormatScript(std::string_view text)
{
    const std::string joined = joinLines(text);
    std::string result;
    for (std::string_view rest = joined; !rest.empty();) {
        const std::size_t opening = std::min(rest.find_first_of("{\""), rest.size());
        result += rewrite(std::string(rest.substr(0, opening)));
        rest.remove_prefix(opening);
        if (rest.empty())
            break;
        const bool isFormula = rest.starts_with('{');
        const std::size_t closing = std::min(rest.find(isFormula ? '}' : '"', 1), rest.size() - 1);
        const std::string_view piece = rest.substr(0, closing + 1);
        result += isFormula ? embeddedFormula(piece) : quotedText(piece);
        rest.remove_prefix(piece.size());
    }
    return result;
}
