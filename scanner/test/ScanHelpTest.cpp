// The help page of the scan language says nothing that isn't so.

#include <regex>

#include "scanner/scans/IndicatorScan.h"
#include "scanner/test/Scanner.h"

namespace {

struct Table {
    const CRows& rows;
    const CRow& operator[](int position) const { return rows.Item(position); }
    /// Whether it holds for one of those rows.
    bool any(int first, int last, const std::function<bool(int)>& holds) const
    {
        return first <= last && (holds(first) || any(first + 1, last, holds));
    }
    double sum(double CRow::*value, int first, int last) const
    {
        return first > last ? 0 : rows.Item(first).*value + sum(value, first + 1, last);
    }
};

const std::map<std::string, bool (*)(Table)> proofs = {
    {"1.Close > 2.High", [](Table t) { return t[1].iclose > t[2].ihigh; }},
    {"1.High < 2.High & 1.Low > 2.Low", [](Table t) { return t[1].ihigh < t[2].ihigh && t[1].ilow > t[2].ilow; }},
    {"1.Close% > 1 Or 1.Close% < -1", [](Table t) { return std::abs(CRows::Perc(t[1].iclose, t[2].iclose)) > 1; }},
    {"1.5EMA > 1.20EMA", [](Table t) { return t[1].i5EMA > t[1].i20EMA; }},
    {"1.Call = Buy & 1.RSI > 50", [](Table t) { return t[1].iMACD >= t[1].iSignal && t[1].iRSI > 50; }},
    {"1.Close > MaxHigh(2 to 10)",
     [](Table t) { return !t.any(2, 10, [&](int row) { return t[row].ihigh >= t[1].iclose; }); }},
    {"1.Volume > VolAvg(2, 6) / 2", [](Table t) { return t[1].ivolume > t.sum(&CRow::ivolume, 2, 6) / 10; }},
    {"Gain%(5) > 2", [](Table t) { return CRows::Perc(t[1].iclose, t[6].iclose) > 2; }},
    {"HL%(5) < 5",
     [](Table t) {
         return !t.any(1, 5, [&](int high) {
             return t.any(1, 5, [&](int low) { return CRows::Perc(t[high].ihigh, t[low].ilow) >= 5; });
         });
     }},
    {"RSI+(50, 3)", [](Table t) { return t.any(1, 3, [&](int r) { return t[r].iRSI >= 50 && t[r + 1].iRSI < 50; }); }},
    {"Call(Buy, 3)",
     [](Table t) { return t.any(1, 3, [&](int r) { return t[r].iCall == "Buy" && t[r + 1].iCall == "Sell"; }); }},
    {"{inNifty} & 1.Close > 1.Open", [](Table t) { return t.rows.os->inNifty && t[1].iclose > t[1].iopen; }},
};

struct ScanHelp : Scanner {
    ScanHelp() : Scanner({.stocks = 80})
    {
        tp.i5EMA = 5, tp.i20EMA = 20;
        for (const Script& stock : scripts) {
            dfile file(suite);
            file.iname(stock.iName);
            events::runToEnd(file.Update(interval::daily));
            if (files::size(file.FilePathDOxa()) < 5000)
                continue;
            tables.emplace_back(scripts.market()).os = &stock;
            tables.back().LoadFile(file.FilePathDOxa(), 100);
        }
    }
    std::vector<std::string> marked(const std::string& tag) const
    {
        std::vector<std::string> found;
        const std::regex pattern(tag + "([^<]*)<");
        for (std::sregex_iterator match(page.begin(), page.end(), pattern), end; match != end; ++match)
            found.push_back(
                text::replace(text::replace(text::replace((*match)[1].str(), "&lt;", "<"), "&gt;", ">"), "&amp;", "&"));
        EXPECT_FALSE(found.empty()) << tag;
        return found;
    }
    bool holds(const std::string& typed, const CRows& table) const
    {
        return table.ExecuteScanScript(ScanScript(scanner::rewriteScan(typed, tp)));
    }

    const std::string page = events::runToEnd(suite.request.GetText(suite.config.WebUrl() + "help/scanscript.htm"));
    TechParams tp{suite};
    std::deque<CRows> tables;
};

TEST_F(ScanHelp, EveryExpressionRunsEveryMistakeIsRefusedAndEveryExampleMeansWhatItSays)
{
    for (const std::string& typed : marked("<code>"))
        EXPECT_NO_THROW(holds(typed, tables.front())) << typed;
    for (const std::string& typed : marked("<s>"))
        EXPECT_THROW(holds(typed, tables.front()), Error) << typed;

    for (const std::string& typed : marked("class=example><td><code>")) {
        ASSERT_TRUE(proofs.contains(typed)) << typed;
        std::set<bool> answers;
        for (const CRows& table : tables) {
            EXPECT_EQ(holds(typed, table), proofs.at(typed)({table})) << typed << " of " << table.os->iName;
            answers.insert(holds(typed, table));
        }
        EXPECT_EQ(answers.size(), 2) << typed << " tells no stocks apart";
    }
}

}
