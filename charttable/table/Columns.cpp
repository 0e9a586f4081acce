#include "charttable/table/Columns.h"

#include <algorithm>

#include "shared/windows/list/ColumnWidths.h"

using desktop::Color;

namespace charttable {

namespace {

enum class Look {
    time,
    shares,
    codes,
    call,
    // These show `value` with two decimals.
    plain,
    close,
    sign,
    percent, // with its sign's colour
    average, // green while the close is not below it
    stochastic,
    rsi,
    mfi,
};

struct Column {
    std::string_view key;
    Look look;
    double CRow::*value = nullptr;
    double width = 900;
};

constexpr Column columns[] = {
    {"Time", Look::time, nullptr, 1200},
    {"Open", Look::plain, &CRow::iopen},
    {"High", Look::plain, &CRow::ihigh},
    {"Low", Look::plain, &CRow::ilow},
    {"Close", Look::close, &CRow::iclose},
    {"Volume", Look::shares},
    {"Close%", Look::percent, &CRow::iClosePerc},
    {"Notifications", Look::codes, nullptr, 2000},
    {"5EMA", Look::average, &CRow::i5EMA},
    {"20EMA", Look::average, &CRow::i20EMA},
    {"520EMA%", Look::percent, &CRow::i520EMAPerc},
    {"MACD", Look::sign, &CRow::iMACD},
    {"Signal", Look::sign, &CRow::iSignal},
    {"Call", Look::call},
    {"CP", Look::plain, &CRow::iCP},
    {"CP%", Look::percent, &CRow::iCPPerc},
    {"FK", Look::stochastic, &CRow::iFK},
    {"SK", Look::stochastic, &CRow::iSK},
    {"SD", Look::stochastic, &CRow::iSD},
    {"FKSK%", Look::percent, &CRow::iFKSKPerc},
    {"SKSD%", Look::percent, &CRow::iSKSDPerc},
    {"5LMA", Look::plain, &CRow::i5DLMA},
    {"5LMA%", Look::percent, &CRow::i5DLMAPerc},
    {"5MA", Look::plain, &CRow::i5DMA},
    {"5MA%", Look::percent, &CRow::i5DMAPerc},
    {"5HMA", Look::plain, &CRow::i5DHMA},
    {"5HMA%", Look::percent, &CRow::i5DHMAPerc},
    {"20MA", Look::plain, &CRow::i20DMA},
    {"20MA%", Look::percent, &CRow::i20DMAPerc},
    {"Pi", Look::plain, &CRow::iPi},
    {"Pi%", Look::percent, &CRow::iPiPerc},
    {"R1", Look::plain, &CRow::iR1},
    {"R1%", Look::percent, &CRow::iR1Perc},
    {"R2", Look::plain, &CRow::iR2},
    {"R2%", Look::percent, &CRow::iR2Perc},
    {"S1", Look::plain, &CRow::iS1},
    {"S1%", Look::percent, &CRow::iS1Perc},
    {"S2", Look::plain, &CRow::iS2},
    {"S2%", Look::percent, &CRow::iS2Perc},
    {"RSI", Look::rsi, &CRow::iRSI},
    {"MFI", Look::mfi, &CRow::iMFI},
    // Changes since the row before, whatever their captions say.
    {"MACD%", Look::sign, &CRow::iMACDPerc},
    {"Signal%", Look::sign, &CRow::iSignalPerc},
    {"Divergence", Look::sign, &CRow::iDivergence},
    {"Divergence%", Look::sign, &CRow::iDivergencePerc},
};

/// "5LMA%" is "5DLMA%" over days and "5WLMA%" over weeks.
std::string captionOf(std::string_view key, int interval)
{
    std::string caption(key);
    if (interval >= interval::daily && text::contains(key, "MA") && !text::contains(key, "EMA") &&
        !key.starts_with('M'))
        caption.insert(key.find_first_of("LHM"), interval == interval::daily ? "D" : "W");
    return caption;
}

/// In single precision, like the notifications: a mean that comes to 79.99999999999999 stands on 80.
Color bandColor(double value, double lower, double upper, const GridColors& colors)
{
    if (float(value) <= float(lower))
        return colors.RedColor;
    return float(value) >= float(upper) ? colors.GreenColor : colors.TextColor;
}

/// The colour of a row's codes; none where they point both ways.
Color codesColor(std::string_view codes, const GridColors& colors)
{
    const bool plus = text::contains(codes, "+");
    const bool minus = text::contains(codes, "-");
    if ((plus || text::contains(codes, "BUY")) && !minus)
        return colors.GreenColor;
    return (minus || text::contains(codes, "SELL")) && !plus ? colors.RedColor : desktop::noColor;
}

}

void BuildColumns(ListTools& tools, int interval)
{
    for (const Column& column : columns) {
        const std::string caption = captionOf(column.key, interval);
        tools.addColumns({{.key = column.key, .width = column.width, .caption = caption}});
    }
}

void nameAverages(desktop::ListView& list, const TechParams& params)
{
    const std::string first = text::fromNumber(params.i5EMA);
    const std::string second = text::fromNumber(params.i20EMA);
    list.setCaption(list.column("5EMA"), first + "EMA");
    list.setCaption(list.column("20EMA"), second + "EMA");
    list.setCaption(list.column("520EMA%"), first + second + "EMA%");
}

void widenPrices(desktop::ListView& list)
{
    constexpr Look grown[] = {Look::shares, Look::plain, Look::close, Look::sign, Look::average};
    for (int number = 0; const Column& column : columns) {
        if (std::ranges::find(grown, column.look) != std::end(grown))
            widenColumn(list, number);
        ++number;
    }
}

void fillCell(const ChartTable& table, const Line& line, int number, const GridColors& colors, desktop::Cell& cell)
{
    const Column& column = columns[number];
    const CRow& row = *line.row;
    const TechParams& params = table.Params();
    const auto greenIf = [&colors](bool holds) { return holds ? colors.GreenColor : colors.RedColor; };
    const double value = column.value ? row.*column.value : 0;
    if (column.value)
        cell.set(value, text::Pattern::decimals2);

    switch (column.look) {
    case Look::time:
        cell.set(table.timeOf(row));
        if (line.marksPeriod)
            cell.color = colors.GreenColor;
        break;
    case Look::shares:
        cell.set(text::fromNumber(table.sharesOf(row)));
        break;
    case Look::codes:
        cell.set(line.notifications());
        cell.color = codesColor(line.notifications(), colors);
        break;
    case Look::call:
        cell.set(row.iCall == "Buy" ? "Buy" : "Sell");
        cell.color = greenIf(row.iCall == "Buy");
        break;
    case Look::plain:
        break;
    case Look::close:
        if (line.breakout != 0)
            cell.color = greenIf(line.breakout > 0);
        break;
    case Look::percent:
        cell.append("%");
        [[fallthrough]];
    case Look::sign:
        cell.color = greenIf(value >= 0);
        break;
    case Look::average:
        cell.color = greenIf(row.iclose >= value);
        break;
    case Look::stochastic:
        cell.color = bandColor(value, params.txtSK1, params.txtSK2, colors);
        break;
    case Look::rsi:
        cell.color = bandColor(value, params.txtRSI1, params.txtRSI2, colors);
        break;
    case Look::mfi:
        cell.color = greenIf(float(value) > float(params.txtRSI1) && float(value) >= float(params.txtRSI2));
        break;
    }
}

}
