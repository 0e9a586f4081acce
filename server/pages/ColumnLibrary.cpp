#include "server/pages/ColumnLibrary.h"

#include <string_view>

namespace server {

namespace {

/// The fields between a column's formula and its comment: format, width, alignment, and the switches Print First, Keep
/// First, Alert First and Apply Color.
constexpr std::string_view price = "0.00~1250~Right~~~~";
constexpr std::string_view change = "0.00~1000~Right~~~~×";
constexpr std::string_view percent = "0.00%~1000~Right~~~~×";
constexpr std::string_view share = "0.00%~1000~Right~~~~";
constexpr std::string_view whole = "0~800~Right~~~~";
constexpr std::string_view days = "0~1200~Right~~~~×";
constexpr std::string_view mark = "0~1100~Center~~~~×";
constexpr std::string_view firstWithAlert = "0.00~1500~Right~×~~×~";
constexpr std::string_view firstKept = "0.00~1200~Right~×~×~~";

struct Column {
    std::string_view label;
    std::string_view formula;
    std::string_view look;
    std::string_view comment;
};

// A column with "@%" or "@2%" stands right behind those that it reads: ticked rows are copied in this order.
constexpr Column columns[] = {
    {"Price", "Price", price, "The last price"},
    {"Change", "Change", change, "Against the last close"},
    {"Change%", "Change%", percent, "Against the last close"},
    {"Open", "Open", price, "Today's open"},
    {"High", "High", price, "Today's high"},
    {"Low", "Low", price, "Today's low"},
    {"Gap%", "OC%", percent, "The open against the last close"},
    {"OP%", "OP%", percent, "The price against today's open"},
    {"Range%", "Perc(High, Low)", share, "Today's high against its low"},
    {"Volume", "Volume", price, "In 100,000 shares"},
    {"5DVMA%", "5DVMA%", share, "Today's volume against that of the last five days"},
    {"Week%", "wChange%", percent, "Against last week's close"},
    {"Pivot", "Pi", price, "Today's pivot"},
    {"R1", "R1", price, "The first resistance"},
    {"S1", "S1", price, "The first support"},
    {"20DMA", "20DMA", price, "The average of 20 days' closes"},
    {"Price %", "@%", percent, "The price against the column to the left, whichever that is"},
    {"20DMADays", "20DMADays", days, "Days above that average; below it, a negative number"},
    {"200DMA%", "200DMA%", percent, "The price against the average of 200 days"},
    {"LMH%", "LMH%", percent, "The price against last month's high"},
    {"LML%", "LML%", percent, "The price against last month's low"},
    {"RSI", "RSI14", whole, "Relative strength of 14 completed days and today: 0 to 100"},
    {"Call", "Call", mark, "What the daily MACD says"},
    {"wCall", "wCall", mark, "What the weekly MACD says"},
    {"vs Pivot", R"(IF2(Price >= Pi, "Up", Price < Pi, "Down"))", mark, "On which side of the pivot the price stands"},
    {"vs 20DMA", R"(IF2(Price >= 20DMA, "Up", Price < 20DMA, "Down"))", mark,
     "On which side of that average the price stands"},
    {"Breakout", R"(IF2(Price > LDH, "Buy", Price < LDL, "Sell"))", mark, "Beyond the last day's range"},
    {"Buys", "@buy", whole, "How many cells of the row read Buy or Up"},
    {"Sells", "@sell", whole, "How many cells of the row read Sell or Down"},
    {"Over LDH at", R"(IF2(Price > LDH, Price, False, ""))", firstWithAlert,
     "The first price above the last day's high; alerts"},
    {"Under LDL at", R"(IF2(Price < LDL, Price, False, ""))", firstWithAlert,
     "The first price below the last day's low; alerts"},
    {"First Price", "Price", firstKept, "The price when the view was opened"},
    {"Since%", "@%", percent, "Behind First Price: the move since then"},
};

}

std::string columnLibrary()
{
    constexpr std::string_view lineEnd = "$$$$$";
    std::string view = "[Settings]$$$$$Name=Existing Columns$$$$$Columns=" + std::to_string(std::size(columns));
    for (int number = 0; const Column& column : columns) {
        view.append(lineEnd).append("C" + std::to_string(++number) + "=").append(column.label);
        for (std::string_view field : {column.formula, column.look, column.comment})
            view.append("~").append(field);
    }
    return view.append(lineEnd);
}

}
