#include "scanner/scans/ResultRow.h"

#include "platform/text/Numbers.h"
#include "shared/settings/Configuration.h"
#include "shared/stock/Interval.h"
#include "shared/stock/Script.h"

namespace scanner {

namespace {

using Tone = ResultRow::Tone;

Tone toneOf(std::string_view codes)
{
    const bool rising = text::contains(codes, "BUY") || text::contains(codes, "+");
    const bool falling = text::contains(codes, "SELL") || text::contains(codes, "-");
    return rising == falling ? Tone::plain : rising ? Tone::rising : Tone::falling;
}

}

ResultRow::ResultRow(const Hit& hit, const std::vector<Moment>& dates, int interval) : stock(hit.stock)
{
    for (const Hit::Row& row : hit.rows) {
        const std::string close = text::fixed(row.close, 2);
        if (row.codes.empty())
            findings.push_back({close, Tone::quiet});
        else
            findings.push_back({row.codes + " - " + close, toneOf(row.codes), text::fromNumber(row.close)});

        if (const Moment date = Configuration::GetDate(row.date); date != dates.at(findings.size() - 1)) {
            const char* pattern = interval < interval::daily ? "DD MMM hh:mm" : "DD MMM";
            findings.back().text.insert(0, "(" + text::format(date, pattern) + ") ");
        }
    }
}

ResultRow::ResultRow(const TrendHit& hit) : stock(hit.stock), trend(hit.trend.up ? Tone::rising : Tone::falling)
{
    findings = {
        {hit.trend.up ? "UP" : "DOWN", *trend}, {stock->GetNotifications(), *trend}, {hit.trend.result, *trend}};
}

ResultRow::Finding ResultRow::cell(int column) const
{
    const Tone change = stock->dChangePerc > 0 ? Tone::rising : Tone::falling;
    if (column == 0)
        return {stock->iName, trend.value_or(Tone::plain)};
    if (column == priceColumn)
        return {text::fixed(stock->Price, 2), trend ? change : Tone::plain};
    if (column == changeColumn)
        return {text::fixed(stock->dChangePerc, 2) + "%", change};
    return column - firstFinding < std::ssize(findings) ? findings[std::size_t(column - firstFinding)] : Finding();
}

}
