// The help page of the formula language, as the server sends it, against the sample market in the afternoon. What an
// example promises is computed here from the record's plain fields and the market's own minutes.

#include <map>
#include <numeric>
#include <set>
#include <variant>

#include "main/test/MainWindowTest.h"
#include "server/market/DataFiles.h"

namespace {

struct Stock : ScriptFields {
    std::vector<server::Bar> minutes; // up to now

    /// The completed periods of one of the record's lists, newest first.
    static std::vector<double> last(int count, const std::string& list)
    {
        std::vector<double> values;
        for (int index = 0; index < count; ++index)
            values.push_back(text::leadingNumber(text::piece(list, '\'', index)));
        return values;
    }
    static double mean(int count, const std::string& list)
    {
        const std::vector<double> values = last(count, list);
        return std::reduce(values.begin(), values.end()) / count;
    }
    double close(int day) const { return last(day - 1, DayCloses).back(); }
    double liveMean(int count) const { return (mean(count - 1, DayCloses) * (count - 1) + Price) / count; }
    double ofMinutes(std::size_t from, std::size_t to, double server::Bar::*value, int side) const
    {
        double extreme = minutes[from].*value;
        for (std::size_t minute = from; minute < to; ++minute)
            extreme = side * std::max(side * extreme, side * (minutes[minute].*value));
        return extreme;
    }
};

double perc(double value, double level)
{
    return text::round2((value / level - 1) * 100);
}

using Outcome = std::variant<bool, double, std::string>;
using std::ranges::max, std::ranges::min;

std::string either(bool first, const char* firstText, bool second, const char* secondText)
{
    return first ? firstText : second ? secondText : "";
}

double ofRisen(double day, double week)
{
    return day > 0 && week > 0 ? (day + week) / 2 : std::max({0.0, day, week});
}

#define PROOF(formula, ...)                                                                                            \
    {                                                                                                                  \
        formula, [](const Stock& s) { return Outcome(__VA_ARGS__); }                                                   \
    }
const std::map<std::string, Outcome (*)(const Stock&)> proofs = {
    PROOF("Change% > 1", perc(s.Price, s.dClose) > 1),
    PROOF("Price > 100 & Price < 500", s.Price > 100 && s.Price < 500),
    PROOF("Price > LDH & LDV% > 30", s.Price > s.dLDH && text::round2(100 * s.dVolume / s.dLDV) > 30),
    PROOF("inNifty & (RSI14 > 60 Or RSI14 < 40)", s.inNifty && (s.dRSI > 60 || s.dRSI < 40)),
    PROOF("Price > 20DMA & 5DMA > 20DMA", std::min(s.Price, s.mean(5, s.DayCloses)) > s.mean(20, s.DayCloses)),
    PROOF("Price > 10DH", s.Price > max(s.last(10, s.DayHighs))),
    PROOF("52WH% > -5", perc(s.Price, max(s.last(52, s.WeekHighs))) > -5),
    PROOF("OC% > 0.3 & Price > Open", perc(s.dOpen, s.dClose) > 0.3 && s.Price > s.dOpen),
    PROOF("Call = Buy & Not inIndex", s.dCall == "Buy" && s.iName[0] != '^'),
    PROOF("Day2Close > Day3Close & Day3Close > Day4Close", s.dClose > s.close(3) && s.close(3) > s.close(4)),
    PROOF("Price > High(916 to 930)", s.Price > s.ofMinutes(0, 15, &server::Bar::high, 1)),
    PROOF("NameIn(\"RELIANCE, M&M\")", s.iName == "RELIANCE" || s.iName == "M&M"),
    PROOF("20DMA", s.mean(20, s.DayCloses)),
    PROOF("DMA20", s.liveMean(20)),
    PROOF("20DMA%", perc(s.Price, text::round2(s.mean(20, s.DayCloses)))),
    PROOF("5DHMA", s.mean(5, s.DayHighs)),
    PROOF("10WMA", s.mean(10, s.WeekCloses)),
    PROOF("10DH", max(s.last(10, s.DayHighs))),
    PROOF("4WL", min(s.last(4, s.WeekLows))),
    PROOF("Day3High", s.last(2, s.DayHighs).back()),
    PROOF("DMA20+++", s.Price >= s.liveMean(20)),
    PROOF("DMA20+", s.Price >= s.liveMean(20) && s.dClose < s.mean(20, s.DayCloses)),
    PROOF("10DL-", s.Price <= min(s.last(10, s.DayLows)) &&
                       s.dClose > min(s.last(10, s.DayLows.substr(s.DayLows.find('\'') + 1)))),
    PROOF("R1+", s.Price >= s.dR1),
    PROOF("DMACross(5x20, 1)", s.liveMean(5) > s.liveMean(20) && s.mean(5, s.DayCloses) < s.mean(20, s.DayCloses)),
    PROOF("Price(1000)", s.minutes[44].close),
    PROOF("Low(-15)", s.ofMinutes(s.minutes.size() - 15, s.minutes.size(), &server::Bar::low, -1)),
    PROOF("VolSum(-5)", std::accumulate(s.minutes.end() - 5, s.minutes.end(), 0.0,
                                        [](double sum, const server::Bar& bar) { return sum + double(bar.volume); })),
    PROOF("High(915 to 930)", s.ofMinutes(14, s.minutes.size(), &server::Bar::high, 1)),
    PROOF("Abs(Change%)", std::abs(perc(s.Price, s.dClose))),
    PROOF("Round(Price, 0)", std::nearbyint(s.Price)),
    PROOF("Perc(High, LDC)", perc(s.dHigh, s.dClose)),
    PROOF("Max(Array(High, LDH))", std::max(s.dHigh, s.dLDH)),
    PROOF("Max(Array(Change%, wChange%))", std::max({0.0, s.dChangePerc, s.wChangePerc})),
    PROOF("Avg(Array(Change%, wChange%))", ofRisen(s.dChangePerc, s.wChangePerc)),
    PROOF("IIF(Price > Pi, R1, S1)", s.Price > s.dPi ? s.dR1 : s.dS1),
    PROOF("IF2(Price > LDH, \"Buy\", Price < LDL, \"Sell\")",
          either(s.Price > s.dLDH, "Buy", s.Price < s.dLDL, "Sell")),
    PROOF("High - Low", s.dHigh - s.dLow),
    PROOF("Perc(Price, Day6Close)", perc(s.Price, s.close(6))),
    PROOF("IF2(Price > 20DMA, \"Up\", Price < 20DMA, \"Down\")",
          either(s.Price > s.mean(20, s.DayCloses), "Up", s.Price < s.mean(20, s.DayCloses), "Down")),
};
#undef PROOF

struct HelpPageTest : MainWindowTest {
    HelpPageTest() : MainWindowTest({.at = "14:00", .stocks = 200})
    {
        const std::int64_t day = text::days(server.now());
        files::replace(folder / "fire/yearFile.txt", server::yearFile(server.market(), day));
        files::replace(folder / "fire/monthFile.txt", server::monthFile(server.market(), day));
        scripts.LoadFiles();
        events::runToEnd(scripts.UpdateFromGoogle(true));
    }

    /// The formulas that stand between the two texts in the page.
    std::vector<std::string> formulas(const std::string& before, const std::string& behind) const
    {
        std::vector<std::string> found;
        for (std::size_t at = page.find(before); at != std::string::npos; at = page.find(before, at)) {
            at += before.size();
            const std::string html = page.substr(at, page.find(behind, at) - at);
            found.push_back(text::replace(text::replace(text::replace(html, "&lt;", "<"), "&gt;", ">"), "&amp;", "&"));
        }
        return found;
    }
    std::string value(const Script& record, const std::string& formula) const
    {
        return record.Eval(scripts.FormatScript(formula));
    }

    /// The stocks with a year's history that traded in every minute, with these minutes.
    std::vector<Stock> ordinaryStocks()
    {
        std::vector<Stock> stocks;
        for (Script& record : scripts) {
            Stock stock{record, server.market().minutesUntil(*server.market().find(record.iName), server.now())};
            std::erase_if(stock.minutes, [&](const auto& bar) { return bar.date > text::minutes(server.now()); });
            std::string day;
            for (const server::Bar& bar : stock.minutes) {
                for (double field : {bar.close, bar.high, bar.low, double(bar.volume)})
                    day += text::fromNumber(field) + "'";
                day += "0~";
            }
            const bool paused = std::ranges::any_of(stock.minutes, [](const auto& bar) { return bar.volume == 0; });
            if (paused || stock.minutes.empty() || Stock::last(52, record.WeekHighs).back() <= 0)
                continue;
            record.BackFill(day);
            stocks.push_back(std::move(stock));
        }
        return stocks;
    }

    const std::string page = events::runToEnd(suite.request.GetText(suite.config.WebUrl() + "help/sql.mht"));
};

TEST_F(HelpPageTest, EveryFormulaPassesTheEditorsTrialsAndEveryMistakeIsRefused)
{
    const std::vector<std::string> good = formulas("<code>", "</code>"), bad = formulas("<s>", "</s>");
    ASSERT_FALSE(good.empty() || bad.empty());
    for (const std::string& formula : good) {
        for (const Script* record : {&scripts.Item(1), &scripts.Item(6), &scripts.Item("RELIANCE")})
            EXPECT_NO_THROW(value(*record, formula)) << record->iName << ": " << formula;
    }
    for (const std::string& formula : bad)
        EXPECT_THROW(value(scripts.Item("RELIANCE"), formula), Error) << formula;
}

TEST_F(HelpPageTest, EveryExampleDoesWhatItSays)
{
    const std::vector<Stock> stocks = ordinaryStocks();
    const std::vector<std::string> examples = formulas("class=example><td><code>", "</code>");
    EXPECT_EQ(std::set(examples.begin(), examples.end()).size(), proofs.size());
    for (const std::string& formula : examples) {
        ASSERT_TRUE(proofs.contains(formula)) << formula;
        std::set<std::string> values;
        for (const Stock& stock : stocks) {
            SCOPED_TRACE(stock.iName + ": " + formula);
            const Outcome expected = proofs.at(formula)(stock);
            const std::string found = *values.insert(value(scripts.Item(stock.iName), formula)).first;
            if (const double* number = std::get_if<double>(&expected))
                EXPECT_NEAR(text::strictNumber(found), *number, 0.0101); // Averages are rounded to the paisa.
            else if (const bool* holds = std::get_if<bool>(&expected))
                EXPECT_EQ(found, *holds ? "True" : "False");
            else
                EXPECT_EQ(found, std::get<std::string>(expected));
        }
        EXPECT_GT(values.size(), 1) << "the same for every stock: " << formula;
    }
}

}
