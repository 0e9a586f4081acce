#include "main/marketwatch/Columns.h"

#include <type_traits>

#include "shared/stock/Script.h"

using text::Pattern;

namespace {

enum class Shows {
    name,
    price,   // 0.00
    change,  // 0.00, green or red by its sign
    percent, // 0.00%, the same
    count,   // 00, the same: of days or weeks, below zero on the other side of the level
    call,
};

struct Column {
    std::string_view key;
    std::string_view weeklyCaption;
    Shows shows;
    double (*daily)(const Script&) = nullptr;
    double (*weekly)(const Script&) = nullptr;
};

template <auto member>
double read(const Script& stock)
{
    if constexpr (std::is_member_function_pointer_v<decltype(member)>)
        return (stock.*member)();
    else if constexpr (std::is_same_v<decltype(stock.*member), const std::string&>)
        return text::leadingNumber(stock.*member);
    else
        return stock.*member;
}

/// A column of figures, with the field for the days and the one for the weeks.
template <auto daily, auto weekly = daily>
constexpr Column figures(std::string_view key, std::string_view weeklyCaption, Shows shows)
{
    return {key, weeklyCaption, shows, read<daily>, read<weekly>};
}

using S = Script;
using enum Shows;

constexpr Column columns[] = {
    {"Name", "Name", name},
    figures<&S::Price>("Price", "Price", price),
    figures<&S::dChange, &S::wChange>("Change", "Change", change),
    figures<&S::dChangePerc, &S::wChangePerc>("Change%", "Change%", percent),
    figures<&S::dOpen, &S::wOpen>("Open", "Open", price),
    figures<&S::dHigh, &S::wHigh>("High", "High", price),
    figures<&S::dLow, &S::wLow>("Low", "Low", price),
    figures<&S::dClose, &S::wClose>("Close", "LWC", price),
    figures<&S::dVolume, &S::wVolume>("Volume", "Volume", price),
    figures<&S::dPi, &S::wPi>("Pi", "Pi", price),
    figures<&S::dPiPerc, &S::wPiPerc>("Pi%", "Pi%", percent),
    figures<&S::dR1, &S::wR1>("R1", "R1", price),
    figures<&S::dR1Perc, &S::wR1Perc>("R1%", "R1%", percent),
    figures<&S::dR2, &S::wR2>("R2", "R2", price),
    figures<&S::dR2Perc, &S::wR2Perc>("R2%", "R2%", percent),
    figures<&S::dS1, &S::wS1>("S1", "S1", price),
    figures<&S::dS1Perc, &S::wS1Perc>("S1%", "S1%", percent),
    figures<&S::dS2, &S::wS2>("S2", "S2", price),
    figures<&S::dS2Perc, &S::wS2Perc>("S2%", "S2%", percent),
    figures<&S::d5DMA, &S::w5DMA>("5DMA", "5WMA", price),
    figures<&S::d5DMAPerc, &S::w5DMAPerc>("5DMA%", "5WMA%", percent),
    figures<&S::d5DMADays, &S::w5DMADays>("5DMAdays", "5WMAweeks", count),
    figures<&S::d5DHMA, &S::w5DHMA>("5DHMA", "5WHMA", price),
    figures<&S::d5DHMAPerc, &S::w5DHMAPerc>("5DHMA%", "5WHMA%", percent),
    figures<&S::d5DHMADays, &S::w5DHMADays>("5DHMAdays", "5WHMAweeks", count),
    figures<&S::d5DLMA, &S::w5DLMA>("5DLMA", "5WLMA", price),
    figures<&S::d5DLMAPerc, &S::w5DLMAPerc>("5DLMA%", "5WLMA%", percent),
    figures<&S::d5DLMADays, &S::w5DLMADays>("5DLMAdays", "5WLMAweeks", count),
    figures<&S::d20DMA, &S::w20DMA>("20DMA", "20WMA", price),
    figures<&S::d20DMAPerc, &S::w20DMAPerc>("20DMA%", "20WMA%", percent),
    figures<&S::d20DMADays, &S::w20DMADays>("20DMAdays", "20WMAweeks", count),
    {"Call", "Call", call},
    figures<&S::dCP, &S::wCP>("CP", "CP", price),
    figures<&S::dCPPerc, &S::wCPPerc>("CP%", "CP%", percent),
    figures<&S::dCdays, &S::wCdays>("Cdays", "Cweeks", count),
    figures<&S::dCCP, &S::wCCP>("CCP", "CCP", price),
    figures<&S::dCCPPerc, &S::wCCPPerc>("CCP%", "CCP%", percent),
    figures<&S::dRSI, &S::wRSI>("RSI", "RSI", price),
    figures<&S::dLDH, &S::wLDH>("LDH", "LWH", price),
    figures<&S::dLDHPerc, &S::wLDHPerc>("LDH%", "LWH%", percent),
    figures<&S::dLDL, &S::wLDL>("LDL", "LWL", price),
    figures<&S::dLDLPerc, &S::wLDLPerc>("LDL%", "LWL%", percent),
    figures<&S::d52WH>("52WH", "52WH", price),
    figures<&S::d52WHPerc>("52WH%", "52WH%", percent),
    figures<&S::d52WL>("52WL", "52WL", price),
    figures<&S::d52WLPerc>("52WL%", "52WL%", percent),
    figures<&S::dHPPerc, &S::wHPPerc>("HP%", "HP%", percent),
    figures<&S::dLPPerc, &S::wLPPerc>("LP%", "LP%", percent),
    figures<&S::dOPPerc, &S::wOPPerc>("OP%", "OP%", percent),
    figures<&S::dOHPerc, &S::wOHPerc>("OH%", "OH%", percent),
    figures<&S::dOLPerc, &S::wOLPerc>("OL%", "OL%", percent),
    figures<&S::dOCPerc, &S::wOCPerc>("OC%", "OC%", percent),
    figures<&S::dHLPerc, &S::wHLPerc>("HL%", "HL%", percent),
    figures<&S::dLDV, &S::wLDV>("LDV", "LWV", price),
    figures<&S::dLDVPerc, &S::wLDVPerc>("LDV%", "LWV%", percent),
    figures<&S::d5DVMA, &S::w5DVMA>("5DVMA", "5WVMA", price),
    figures<&S::d5DVMAPerc, &S::w5DVMAPerc>("5DVMA%", "5WVMA%", percent),
    figures<&S::BP>("BP", "BP", price),
    figures<&S::BPPerc>("BP%", "BP%", percent),
    figures<&S::SP>("SP", "SP", price),
    figures<&S::SPPerc>("SP%", "SP%", percent),
    figures<&S::LMH>("LMH", "LMH", price),
    figures<&S::LMHPerc>("LMH%", "LMH%", percent),
    figures<&S::LML>("LML", "LML", price),
    figures<&S::LMLPerc>("LML%", "LML%", percent),
};

}

void AddMarketColumns(desktop::ListView& list)
{
    for (const Column& column : columns) {
        bool first = column.shows == name;
        list.addColumn({.key = std::string(column.key),
                        .width = first ? 1100.0 : 900.0,
                        .align = first ? desktop::Align::left : desktop::Align::right});
    }
}

void SetListViewHeaders(desktop::ListView& list, Period period)
{
    for (int i = 0; const Column& column : columns) {
        bool lastClose = column.key == "Close"; // today's is the price
        list.setCaption(i++, period == Period::weekly ? column.weeklyCaption : lastClose ? "LDC" : column.key);
    }
}

void fillCell(const Script& stock, int column, Period period, const GridColors& colors, desktop::Cell& cell)
{
    const Column& shown = columns[column];
    if (shown.daily) {
        double value = (period == Period::daily ? shown.daily : shown.weekly)(stock);
        cell.set(value, shown.shows == count ? Pattern::twoDigits : Pattern::decimals2);
        if (shown.shows == percent)
            cell.append("%");
        if (shown.shows != price)
            cell.color = value < 0 ? colors.RedColor : colors.GreenColor;
    } else if (shown.shows == call) {
        bool daily = period == Period::daily;
        cell.set(daily ? stock.dCallText() : stock.wCallText());
        cell.color = int(text::leadingNumber(daily ? stock.dCallForeColor(colors.GreenColor, colors.RedColor)
                                                   : stock.wCallForeColor(colors.GreenColor, colors.RedColor)));
    } else if (shown.shows == name && stock.inBan) {
        cell.color = colors.RedColor;
    }
}

bool holdsFigures(int column)
{
    return columns[column].daily != nullptr;
}
