#include "charttable/table/Texts.h"

#include "platform/text/Numbers.h"
#include "shared/settings/Configuration.h"

using text::round2;

namespace charttable {

namespace {

std::string barLine(std::string date, const dRow& bar, double volume, std::string_view separator)
{
    for (const double price : {bar.iopen, bar.ihigh, bar.ilow, bar.iclose})
        date.append(separator).append(text::format(price, text::Pattern::decimals2));
    return date.append(separator).append(text::fromNumber(volume)).append("\r\n");
}

}

std::string clipboardText(const ChartTable& table)
{
    std::string text;
    for (const Line& line : table.lines())
        text += barLine(table.timeOf(*line.row), barOf(*line.row), table.sharesOf(*line.row), "\t");
    return text;
}

std::string importText(const ChartTable& table, int days)
{
    if (days < 1 || days > std::ssize(table.lines()))
        throw Error(errors::outOfRange, "Please enter a number from 1 to " + std::to_string(table.lines().size()));
    std::string text = "Date,Open,High,Low,Close,Volume\r\n";
    for (int position = days; position >= 1; --position) {
        const CRow& row = table.Rows().Item(position);
        text += barLine(text::format(Configuration::GetDate(row.idate), "DD-MMM-YYYY"), barOf(row), table.sharesOf(row),
                        ",");
    }
    return text;
}

std::string splitText(const std::string& priceFile, std::int64_t cut, double from, double to)
{
    std::string text;
    PriceFile file(priceFile);
    while (const dRow* stored = file.next()) {
        if (stored->idate > cut) {
            text.append(file.line()).append("\r\n");
            continue;
        }
        dRow bar = *stored;
        for (double* price : {&bar.iopen, &bar.ihigh, &bar.ilow, &bar.iclose})
            *price = *price * from / to;
        text += barLine(text::fromNumber(bar.idate), bar, double(text::whole(bar.ivolume * to / from)), ",");
    }
    return text;
}

std::string tradeNote(const ChartTable& table, int line)
{
    if (table.interval() != interval::weekly)
        return {};
    const CRow& row = table.Rows().Item(line + 1);
    const double close = round2(row.iclose);
    std::string note = table.timeOf(row);
    if (close != round2(row.i5DMA))
        note += close > round2(row.i5DMA) ? " & 5WMA++" : " & 5WMA--";
    if (row.iCall == "Buy" && close > round2(row.iCP))
        note += " & BUY CONF++";
    if (row.iCall != "Buy" && close < round2(row.iCP))
        note += " & SELL CONF--";
    return note;
}

AlertProposal proposeAlert(const ChartTable& table, int line, bool administrator)
{
    const CRow& row = table.Rows().Item(line + 1);
    AlertProposal alert{row.iclose};
    if (table.interval() != interval::weekly || !administrator) {
        alert.message = table.lines()[std::size_t(line)].notifications();
    } else if (line + 2 <= table.Rows().Count()) {
        const CRow& before = table.Rows().Item(line + 2);
        if (row.i5DLMAPerc >= 0 && before.i5DLMAPerc < 0)
            alert = {row.ihigh, "+[5WLMA]  "};
        if (row.iFKSKPerc > 0 && before.iFKSKPerc < 0)
            alert = {row.ihigh, alert.message + "[FS BUY]"};
        if (row.i5DHMAPerc <= 0 && before.i5DHMAPerc > 0)
            alert = {row.ilow, "-[5WHMA] "};
        if (row.iFKSKPerc < 0 && before.iFKSKPerc > 0)
            alert = {row.ilow, alert.message + "[FS SELL] "};
    }
    alert.message = intervalText(table.interval()) + " " + table.timeOf(row) + " - " + alert.message;
    return alert;
}

}
