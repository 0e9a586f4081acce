#include "server/market/DataFiles.h"

#include <algorithm>
#include <functional>

#include "platform/text/Lakh.h"
#include "platform/text/Numbers.h"
#include "server/market/Calendar.h"
#include "server/market/Figures.h"
#include "server/market/Random.h"

namespace server {

namespace {

constexpr int daysInFile = 250; // enough for an average of 200 days
constexpr int weeksInFile = 104;
constexpr int barsOfCall = 500; // as many as a chart table has: both come to the same call

/// A line of fields.
class Line
{
public:
    Line(std::string& out, char separator) : m_out(out), m_separator(separator) {}
    ~Line() { m_out += "\r\n"; }
    Line(const Line&) = delete;

    Line& operator<<(std::string_view text)
    {
        if (!m_first)
            m_out += m_separator;
        m_first = false;
        m_out += text;
        return *this;
    }
    Line& operator<<(const char* text) { return *this << std::string_view(text); }
    Line& operator<<(double number) { return *this << text::fromNumber(number); }
    Line& operator<<(std::int64_t number) { return *this << text::fromNumber(number); }
    Line& operator<<(int number) { return *this << text::fromNumber(number); }
    Line& operator<<(bool flag) { return *this << (flag ? "-1" : "0"); }

private:
    std::string& m_out;
    char m_separator;
    bool m_first = true;
};

std::string list(const std::vector<Bar>& bars, int count, const std::function<double(const Bar&)>& value)
{
    std::string text;
    for (int i = 0; i < count && i < static_cast<int>(bars.size()); ++i) {
        if (i > 0)
            text += '\'';
        text += text::fromNumber(value(bars[static_cast<std::size_t>(i)]));
    }
    return text;
}

/// Opens, highs, lows, closes and volumes, newest first.
void writeLists(Line& line, const std::vector<Bar>& bars, int count)
{
    for (const BarValue value : {&Bar::open, &Bar::high, &Bar::low, &Bar::close})
        line << list(bars, count, [value](const Bar& bar) { return bar.*value; });
    line << list(bars, count, [](const Bar& bar) { return static_cast<double>(bar.volume) / text::lakh; });
}

void writeCounts(Line& line, const std::vector<Bar>& bars)
{
    line << held(bars, &Bar::close, 4) << held(bars, &Bar::close, 5) << held(bars, &Bar::high, 5)
         << held(bars, &Bar::low, 5) << held(bars, &Bar::close, 20);
}

void writeCall(Line& line, const CallState& call)
{
    line << call.call << call.price << (call.call.empty() ? std::string() : text::fromNumber(call.bars)) << call.turnsAt
         << call.cameIn << call.confirmed;
}

struct Range {
    double high = 0; // 0 and 0 when no bar lies in it
    double low = 0;
};

Range range(const std::vector<Bar>& days, const std::function<bool(std::int64_t)>& belongs)
{
    Range range;
    for (const Bar& day : days) {
        if (!belongs(day.date))
            continue;
        range.high = std::max(range.high, day.high);
        range.low = range.low == 0 ? day.low : std::min(range.low, day.low);
    }
    return range;
}

int yearOf(std::int64_t day)
{
    return text::year(text::fromDays(day));
}

std::int64_t monthOf(std::int64_t day)
{
    return text::months(text::fromDays(day));
}

/// A stock as its line shows it.
struct State {
    std::vector<Bar> before; // completed days
    Bar today;               // all 0 in the morning
    Bar weekBefore;          // this week without today
};

State state(const Market& market, const Stock& stock, std::int64_t day, Edition edition, int count)
{
    State state;
    state.before = market.days(stock, day - 1, count);
    if (edition == Edition::evening) {
        const std::vector<Bar> today = market.days(stock, day, 1);
        if (!today.empty() && today.front().date == day)
            state.today = today.front();
    }
    for (int i = 6; i-- > 0;)
        if (i < static_cast<int>(state.before.size())) {
            const Bar& earlier = state.before[static_cast<std::size_t>(i)];
            if (week(earlier.date) == week(day))
                state.weekBefore = joined(state.weekBefore, earlier);
        }
    return state;
}

double lastPrice(const State& state)
{
    if (state.today.open > 0)
        return state.today.close;
    return state.before.empty() ? 0 : state.before.front().close;
}

/// The first minute that touched a price of the day, as a minute number.
std::int64_t minuteOf(const std::vector<Bar>& minutes, BarValue value, double price)
{
    for (const Bar& minute : minutes)
        if (minute.*value == price)
            return minute.date;
    return 0;
}

}

std::string dailyFile(const Market& market, std::int64_t day, Edition edition)
{
    std::string file;
    for (const Stock& stock : market.stocks()) {
        const State now = state(market, stock, day, edition, barsOfCall);
        const std::vector<Bar>& days = now.before;
        const std::vector<Bar> minutes = now.today.open > 0 ? market.minutes(stock, day) : std::vector<Bar>();
        // The intraday buy and sell price: what the first 45 minutes reached.
        Bar firstMinutes;
        for (std::size_t i = 0; i < 45 && i < minutes.size(); ++i)
            firstMinutes = joined(firstMinutes, minutes[i]);

        const auto month = [day](std::int64_t back) {
            return [=](std::int64_t one) { return monthOf(one) == monthOf(day) - back; };
        };
        const auto year = [day](int back) {
            return [=](std::int64_t one) { return yearOf(one) == yearOf(day) - back; };
        };
        const Range thisMonth = range(days, month(0)), lastMonth = range(days, month(1));
        const Range thisYear = range(days, year(0)), lastYear = range(days, year(1));
        const Range weeks52 = range(days, [day](std::int64_t one) { return one >= day - 364; });

        Line line(file, ',');
        line << stock.name << lastPrice(now) << now.today.open << now.today.high << now.today.low
             << static_cast<double>(now.today.volume) / text::lakh;
        writeCounts(line, days);
        writeCall(line, callState(days));
        line << static_cast<double>(now.weekBefore.volume) / text::lakh;
        writeLists(line, days, daysInFile);
        line << minuteOf(minutes, &Bar::high, now.today.high) << minuteOf(minutes, &Bar::low, now.today.low)
             << firstMinutes.high << firstMinutes.low;
        line << thisMonth.high << thisMonth.low << lastMonth.high << lastMonth.low;
        line << thisYear.high << thisYear.low << lastYear.high << lastYear.low;
        line << average(days, &Bar::close, 100) << average(days, &Bar::close, 100, 1);
        line << average(days, &Bar::close, 200) << average(days, &Bar::close, 200, 1);
        line << weeks52.high << weeks52.low;
        line << now.today.close << (days.empty() ? 0 : days.front().close) << stock.ban;
    }
    return file;
}

std::string weeklyFile(const Market& market, std::int64_t day, Edition edition)
{
    std::string file;
    for (const Stock& stock : market.stocks()) {
        const State now = state(market, stock, day, edition, 6);
        const std::vector<Bar> weeks = market.weeks(stock, week(day) - 1, barsOfCall);
        const Bar thisWeek = now.today.open > 0 ? joined(now.weekBefore, now.today) : now.weekBefore;

        Line line(file, ',');
        line << stock.name << lastPrice(now) << thisWeek.open << thisWeek.high << thisWeek.low
             << static_cast<double>(now.today.volume) / text::lakh;
        writeCounts(line, weeks);
        writeCall(line, callState(weeks));
        line << static_cast<double>(now.weekBefore.volume) / text::lakh;
        writeLists(line, weeks, weeksInFile);
    }
    return file;
}

namespace {

/// One line of highs and one of lows a stock. `period` numbers the years or months; that of `day` is left out, since it
/// is still open. With `age`, a line says how many years old the stock's history is.
std::string extremes(const Market& market, std::int64_t day, std::int64_t (*period)(std::int64_t), bool age)
{
    std::string file;
    for (const Stock& stock : market.stocks()) {
        const std::vector<Bar> days = market.days(stock, day, 1 << 20);
        std::vector<Bar> periods;
        for (const Bar& one : days) {
            if (period(one.date) == period(day))
                continue;
            if (periods.empty() || periods.back().date != period(one.date)) {
                periods.push_back(one);
                periods.back().date = period(one.date);
            } else {
                periods.back() = joined(one, periods.back());
                periods.back().date = period(one.date);
            }
        }
        if (age && !days.empty())
            Line(file, ',') << stock.name << "AGE" << yearOf(day) - yearOf(days.back().date);
        if (periods.empty())
            continue;
        const int all = static_cast<int>(periods.size());
        Line(file, ',') << stock.name << "HIGH" << list(periods, all, [](const Bar& bar) { return bar.high; });
        Line(file, ',') << stock.name << "LOW" << list(periods, all, [](const Bar& bar) { return bar.low; });
    }
    return file;
}

}

std::string yearFile(const Market& market, std::int64_t day)
{
    return extremes(
        market, day, [](std::int64_t one) { return static_cast<std::int64_t>(yearOf(one)); }, true);
}

std::string monthFile(const Market& market, std::int64_t day)
{
    return extremes(market, day, monthOf, false);
}

std::string listsFile(const Market& market)
{
    std::string file = "Futures, index and bank lists\r\n";
    for (const auto member : {&Stock::futures, &Stock::nifty, &Stock::bank}) {
        file += '|';
        for (const Stock& stock : market.stocks())
            if (stock.*member)
                file += stock.name + '|';
        file += "\r\n";
    }
    return file;
}

namespace {

double percent(double value, double level)
{
    return level > 0 ? text::round2((value / level - 1) * 100) : 0;
}

double rupees(double value)
{
    return text::round2(value);
}

}

std::string contractsFile(const Market& market, std::int64_t day)
{
    std::int64_t month = monthOf(day);
    if (expiry(month) < day)
        ++month;
    std::string file;
    for (const Stock& stock : market.stocks()) {
        const std::vector<Bar> days = stock.futures ? market.days(stock, day, 7) : std::vector<Bar>();
        if (days.size() < 7)
            continue;
        for (int i = 0; i < 2; ++i) {
            // A contract costs what the money until its expiry costs; the later one is traded less.
            const std::int64_t ends = expiry(month + i);
            const auto price = [ends](double spot, std::int64_t on) {
                return rupees(spot * (1 + 0.00018 * static_cast<double>(std::max<std::int64_t>(0, ends - on))));
            };
            Chance chance(seed(stock.name) + static_cast<std::uint64_t>(day), static_cast<std::uint64_t>(i));
            const double share = i == 0 ? 0.6 : 0.05;
            const auto volume = [&](std::size_t back) {
                const double shares = stock.index ? 4e6 : static_cast<double>(days[back].volume);
                return rupees(shares * share / text::lakh);
            };
            const double close = price(days[0].close, day), last = price(days[1].close, days[1].date);
            double mean = 0;
            for (std::size_t back = 1; back <= 5; ++back)
                mean += volume(back) / 5;
            const double interest = rupees(volume(0) * chance.uniform(2, 5));
            const double traded = rupees(close * (1 + 0.002 * chance.normal()));
            Line(file, '\'') << stock.name << ends << price(days[0].open, day) << price(days[0].high, day)
                             << price(days[0].low, day) << close << rupees(close - last) << percent(close, last)
                             << text::fixed(interest, 2) << rupees(6 * chance.normal()) << days[0].close
                             << rupees(days[0].close - days[1].close) << percent(days[0].close, days[1].close)
                             << volume(0) << volume(1) << rupees(volume(0) / volume(1) * 100) << rupees(mean)
                             << rupees(volume(0) / mean * 100) << percent(close, days[0].close) << traded
                             << percent(traded, last) << rupees(chance.uniform(15, 65));
        }
    }
    return file;
}

std::string priceRows(const std::vector<Bar>& bars)
{
    std::string rows;
    for (const Bar& bar : bars)
        Line(rows, ',') << bar.date << bar.open << bar.high << bar.low << bar.close
                        << static_cast<double>(bar.volume) / text::lakh;
    return rows;
}

}
