// What holds for every word over the history, whatever its arguments.

#include <cmath>
#include <set>

#include "platform/text/Text.h"
#include "shared/stock/history/test/Record.h"

namespace {

/// The word's value as text, or its error.
std::string call(const expression::Member& word, const ScriptHistory& record, expression::Arguments arguments)
{
    try {
        const expression::Value value = word.call(&record, arguments);
        EXPECT_TRUE(!value.isNumber() || std::isfinite(value.toNumber())) << word.name;
        return value.toText();
    } catch (const Error& error) {
        return "Error " + std::to_string(error.number());
    }
}

void move(Record& stock, double price)
{
    stock.Price = price;
    stock.dOpen = stock.wOpen = price * 0.99;
    stock.dHigh = stock.wHigh = price * 1.02;
    stock.dLow = stock.wLow = price * 0.97;
    stock.dVolume = stock.wtVolume = price / 7;
}

Record stockWith(int periods, double price)
{
    Record stock;
    stock.iName = "SBIN";
    for (std::string* list : {&stock.DayOpens, &stock.DayHighs, &stock.DayLows, &stock.DayCloses, &stock.DayVolumes,
                              &stock.WeekOpens, &stock.WeekHighs, &stock.WeekLows, &stock.WeekCloses,
                              &stock.WeekVolumes, &stock.YearHighs, &stock.MonthLows}) {
        for (int i = 0; i < periods; ++i) {
            price += i * 37 % 23 - 11;
            *list += (i ? "'" : "") + text::fromNumber(price);
        }
    }
    stock.loadHistory();
    return stock;
}

}

TEST(EveryWord, GivesWhatAFreshRecordGivesAndOnlyFiniteNumbers)
{
    const int periods[] = {0, 1, 2, 13, -2, 213, 2147483647};
    Record stocks[] = {stockWith(70, 1000), stockWith(10, 150000), stockWith(0, 0)};
    for (Record& stock : stocks) {
        for (const double price : {0.0, 1010.0}) {
            move(stock, price);
            for (const auto family : historyMembers()) {
                for (const expression::Member& word : family) {
                    for (const int first : periods) {
                        for (const int second : periods) {
                            Record fresh;
                            static_cast<ScriptFields&>(fresh) = stock;
                            fresh.loadHistory();
                            const expression::Value arguments[] = {first, second, 2, 5};
                            const std::size_t count = std::min<std::size_t>(word.accepted, 4);
                            const expression::Arguments given(arguments, count);
                            ASSERT_EQ(call(word, stock, given), call(word, fresh, given))
                                << word.name << "(" << first << ", " << second << ") at " << price;
                            if (count < 2)
                                break;
                        }
                        if (word.accepted == 0)
                            break;
                    }
                }
            }
        }
    }
}

TEST(EveryWord, HasANameOfItsOwn)
{
    std::set<std::string> names;
    for (const expression::Member& member : recordClass().members)
        EXPECT_TRUE(names.insert(text::lower(member.name)).second) << member.name;
}
