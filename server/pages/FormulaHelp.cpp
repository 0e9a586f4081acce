// The help page of the formula language. What stands in `backticks` is a formula, and `!so` one that is refused:
// main/formulas/test/HelpPageTest.cpp tries them all, and wants a proof for each row of class "example".

#include "platform/text/Text.h"
#include "server/pages/Pages.h"

namespace server {

namespace {

constexpr std::string_view page = R"page(<title>Brackmoor - Formulas</title>
<h1>Formulas</h1>
<p>A formula is asked of one stock at a time. A <i>condition</i> such as `Price > 20DMA` is true or false: it makes a
filter, a tracker or a code alert. A <i>value</i> such as `High - Low` makes a column of a view. Capitals don't matter.
<p><a href=#filters>Filters</a> · <a href=#trackers>Trackers</a> · <a href=#words>Words</a> ·
<a href=#views>Views</a> · <a href=#mistakes>When it doesn't work</a>

<h2 id=filters>Your first filter</h2>
<ol>
<li>In the market watch press <b>F9</b> (Filters, Code Filters).
<li>Type `Change% > 1` into the yellow line and press <b>Enter</b>. The market watch now lists only the stocks that are
up by more than one percent.
<li>To keep it, choose <b>Code, Save</b> and give it a name. From now on a click on its row applies it; with Ctrl held,
several rows apply together.
<li><b>Code, Remove - Code Filter</b> brings all stocks back.
</ol>
<p><b>Code, New</b> has room for several lines. Each is a condition, and all must hold; put a line with <i>Or</i> in
brackets. The list follows the prices while <b>Filters, Refresh - Automatic ON</b> is ticked.
<p>Compare with &gt; &lt; &gt;= &lt;= = &lt;&gt;, compute with + - * /, and join conditions with &amp; (or <i>And</i>),
<i>Or</i> and <i>Not</i>. Leave a blank on each side of + and -: right behind a word they make a signal.
<table>
<tr class=example><td>`Change% > 1`<td>up by more than 1%
<tr class=example><td>`Price > 100 & Price < 500`<td>between 100 and 500 rupees
<tr class=example><td>`Price > LDH & LDV% > 30`<td>above the last day's high, on more than 30% of its volume
<tr class=example><td>`inNifty & (RSI14 > 60 Or RSI14 < 40)`<td>stocks of the index that are strong or weak
<tr class=example><td>`Price > 20DMA & 5DMA > 20DMA`<td>the price and the average of 5 days above that of 20
<tr class=example><td>`Price > 10DH`<td>above the highest high of the last 10 days
<tr class=example><td>`52WH% > -5`<td>within 5% of the 52-week high, or above it
<tr class=example><td>`OC% > 0.3 & Price > Open`<td>opened with a gap up, and went on rising
<tr class=example><td>`Call = Buy & Not inIndex`<td>shares whose daily call is "Buy"
<tr class=example><td>`Day2Close > Day3Close & Day3Close > Day4Close`<td>closed higher on each of the last two days
<tr class=example><td>`Price > High(916 to 930)`<td>above the high of the first quarter of an hour. If the program
was started later, choose <b>Intra, Backfill</b> first
<tr class=example><td>`NameIn("RELIANCE, M&M")`<td>only these stocks
</table>

<h2 id=trackers>Trackers</h2>
<p>A tracker is a window of its own that lists the stocks meeting a condition, with the time and the price at which each
came in. Press <b>F11</b> and double-click one of your filters; or press <b>Shift+/</b> in the market watch, type a
condition and press Enter. Its File menu turns on a card, a flashing task bar and a sound for each newcomer. The day's
first trades begin the list anew.

<h2 id=words>Words</h2>
<p>Prices are in rupees, volumes in 100,000 shares. A <b>%</b> behind a level is the price's distance from it:
`LDH%` is 2 when the price stands 2% above the last day's high.
<h3>Today and before</h3>
<table>
<tr><td>`Name` `Price` `Open` `High` `Low` `Volume`<td>the stock, and its day so far
<tr><td>`Change` `Change%`<td>against the last close
<tr><td>`OP%` `HP%` `LP%`<td>the price against today's open, high and low
<tr><td>`OC%` `HL%`<td>the opening gap; the day's range
<tr><td>`LDO` `LDH` `LDL` `LDC` `LDV`<td>the last day's open, high, low, close and volume. `Close` is the last day's too
<tr><td>`LDV%` `LWV%`<td>today's volume as a part of the last day's, this week's of last week's: 100 is as much
<tr><td>`TWO` `TWH` `TWL` `wVolume` `wChange%`<td>this week
<tr><td>`LWO` `LWH` `LWL` `LWC` `LWV`<td>last week
<tr><td>`TMH` `TML` `LMH` `LML`<td>this month's and last month's high and low
<tr><td>`TYH` `TYL` `LYH` `LYL` `52WH` `52WL`<td>this year's, last year's, and those of 52 weeks. This month's and
this year's reach up to the last day, and are 0 on the first
<tr><td>`Pi` `R1` `R2` `S1` `S2`<td>today's pivot, resistances and supports; the week's begin with w: `wPi`
<tr><td>`Call` `Cdays` `CP` `CCP`<td>the daily call (`Buy` or `Sell`), its age, its price, and where it turns; `wCall`
is the weekly one
<tr><td>`BP` `SP`<td>the buy and sell price of the first minutes, once loaded (Intra menu)
<tr><td>`inNifty` `inBank` `inFuture` `inFavorite` `inBan` `inIndex`<td>true for the stocks of that list; the last one
for an index itself
</table>
<h3>Words with a number</h3>
<p>Any number from 1 to 62 will do. <b>In front</b> it counts completed days, <b>behind</b> an average it includes today.
Day 1 is today, day 2 the last one. With W in place of D it is weeks.
<table>
<tr class=example><td>`20DMA`<td>the average of the last 20 closes; there are also `100DMA` and `200DMA`
<tr class=example><td>`DMA20`<td>the same with the price now as the newest close
<tr class=example><td>`20DMA%`<td>the price against it
<tr class=example><td>`5DHMA`<td>the average of the last 5 highs; `5DLMA` of lows, `5DVMA` of volumes
<tr class=example><td>`10WMA`<td>the average of the last 10 weekly closes
<tr class=example><td>`10DH`<td>the highest high of the last 10 days; `10DL` is the lowest low, `10DHV` the highest volume
<tr class=example><td>`4WL`<td>the lowest low of the last 4 weeks; `3MH` and `2YH` go by months and years
<tr class=example><td>`Day3High`<td>the high of the day before the last; also `Day3Open` `Day3Low` `Day3Volume`
`Day3Change%` `Week2Close`
<tr><td>`EMA20` `20EMA` `WEMA10` `VWAP5`<td>exponential averages, and the average weighted by volume
<tr><td>`RSI14` `14RSI` `wRSI`<td>relative strength, from 0 to 100: of 14 completed days with today as a fifteenth, of
those 14 alone, and of 14 weeks with this one
<tr><td>`4DMADays` `5DMADays` `20DMADays`<td>for how many days the close has stood above that average; below it,
negative. There are no others
</table>
<h3>Signals</h3>
<p>Signs right behind a level make a condition of it: + (for averages and highs) means upwards, - (for averages and
lows) downwards.
<table>
<tr class=example><td>`DMA20+++`<td>the price is at or above the average; `DMA20---` at or below
<tr class=example><td>`DMA20+`<td>and closed below it on the last day: it has crossed today
<tr class=example><td>`10DL-`<td>has fallen to a 10-day low today, and hadn't on the last day
<tr class=example><td>`R1+`<td>at or above the first resistance; so `Pi+` `Open+` `LDH+`, and `S1-` `LDL-` for below
<tr class=example><td>`DMACross(5x20, 1)`<td>the average of 5 days has crossed that of 20 upwards today; also
`EMACross(5x20, 1)`
<tr><td>`JCN(R1)` `JCS(S1)`<td>has crossed the level upwards, or downwards, with the latest refresh
</table>
<h3>Today's minutes</h3>
<p>Times are written 916 to 1530, and name the minute that ends then; -5 is the last five minutes. The program knows
the minutes since it was started: <b>Intra, Backfill</b> fetches the earlier ones. Until then, after a start at noon,
`Price(1000)` and `High(916 to 930)` are 0, and every price is above them; `Low(916 to 930)` is 200000, and every price
is below it.
<table>
<tr class=example><td>`Price(1000)`<td>the price at 10:00
<tr class=example><td>`Low(-15)`<td>the low of the last 15 minutes
<tr class=example><td>`VolSum(-5)`<td>the shares traded in the last 5 minutes
<tr class=example><td>`High(915 to 930)`<td>the high <i>from</i> 930 on: no minute ends at 915, which therefore stands for the
latest one. The first quarter of an hour is `High(916 to 930)`
</table>
<h3>Functions</h3>
<table>
<tr class=example><td>`Abs(Change%)`<td>without its sign
<tr class=example><td>`Round(Price, 0)`<td>to so many decimals
<tr class=example><td>`Perc(High, LDC)`<td>by how many percent the first stands above the second
<tr class=example><td>`Max(Array(High, LDH))`<td>the largest; also `Min(Array(Low, LDL))` and `Avg(Array(High, Low))`
<tr class=example><td>`Max(Array(Change%, wChange%))`<td>never below 0: that is the result when both have fallen
<tr class=example><td>`Avg(Array(Change%, wChange%))`<td>only of what is above 0: the others are left out, and don't count as 0
<tr class=example><td>`IIF(Price > Pi, R1, S1)`<td>one number where the condition holds, else the other
<tr class=example><td>`IF2(Price > LDH, "Buy", Price < LDL, "Sell")`<td>the text of the first condition that holds, else nothing
</table>

<h2 id=views>Your first view</h2>
<p>A view is a list of the market watch's stocks with columns of your own, up to 50. You can keep twenty.
<ol>
<li>In the market watch choose <b>File, TUPKA</b>, and there a free one under <b>Views</b>.
<li>Choose <b>File, Edit - View1</b> (with that view's number),
type a name for the view, and press <b>New Column</b>.
<li>Give the column a <b>Label</b>, say <i>Range</i>, and as its <b>Value</b> a formula: `High - Low`. The
<b>Format</b> is 0.00 for two decimals, 0 for none, and 0.00% for a percent sign behind them.
<li>Press <b>Add &amp; Close</b>, then <b>Save &amp; Close</b>. The column moves with the prices, and the market watch's
filters narrow the view too.
</ol>
<p><b>Existing Columns</b> offers ready-made ones. Some to try:
<table>
<tr class=example><td>`High - Low`<td>the day's range in rupees
<tr class=example><td>`Perc(Price, Day6Close)`<td>the gain of five days; format 0.00%, with Apply Color
<tr class=example><td>`IF2(Price > 20DMA, "Up", Price < 20DMA, "Down")`<td>the trend in a word
</table>
<p>Four values work on the other columns of the row, and only in a view:
<table>
<tr><td>@%<td>the price against the column to the left, in percent
<tr><td>@2%<td>the column to the left against the one before it
<tr><td>@buy, @sell<td>how many cells of the row say Buy or Up; Sell or Down
</table>
<p>And four switches:
<table>
<tr><td>Apply Color<td>green for Buy, Up and numbers from 0 on; red for Sell, Down and numbers below 0
<tr><td>Print First<td>the first value stays until the formula gives nothing again
<tr><td>Keep First<td>the first value stays until the view is loaded again
<tr><td>Alert First<td>with Print First: an alert each time the empty cell gets a value. So
`IF2(Price > LDH, "Buy", Price < LDL, "Sell")` tells you of each stock that leaves the last day's range
</table>
<p><b>File, Online - Share This View</b> stores a view under an id, with which others fetch it:
<b>Views, Get - Online Shared</b>.

<h2 id=mistakes>When it doesn't work</h2>
<p>The message names the word that wasn't understood, and the word is selected in your text. <b>Ctrl+F</b> in the yellow
line shows what the short words were turned into.
<table>
<tr><td>`!Prise > 100`<td>a word that doesn't exist
<tr><td>`!100 < Price < 200`<td>one comparison at a time: `Price > 100 & Price < 200`
<tr><td>`!Price > R1+5`<td>that is the signal `R1+`; write `Price > R1 + 5`
<tr><td>`!Name = RELIANCE`<td>texts stand in quotes: `Name = "RELIANCE"`
</table>
<p>A stock for which a formula can't be computed, because it names a day that its history doesn't have, is left out of
a filter or tracker. In a view its cell is empty, and a message names the first such stock, unless that has no history
at all or the formula divides by 0. But an average or a high of more days than a young stock has is taken over those that it has; and a stock that
hasn't traded today has 0 for its open, high and low: `Volume > 0` keeps it out.
)page";

constexpr std::string_view style =
    R"style(<style>code,s{font:15px "Courier New",monospace;background:#f1f3f5;padding:0 .25em;white-space:pre;font-weight:normal}
s{color:#a83200;text-decoration:none}td:first-child{white-space:normal;width:45%}tr+tr{border-top:1px solid #e4e7eb}
table{border-collapse:collapse;width:100%}body{max-width:56em}</style>)style";

std::string escaped(std::string_view formula)
{
    return text::replace(text::replace(text::replace(formula, "&", "&amp;"), "<", "&lt;"), ">", "&gt;");
}

}

Reply pageWithFormulas(std::string_view marked)
{
    std::string html(style);
    bool inFormula = false;
    for (std::string_view piece : text::split(marked, "`")) {
        if (!inFormula)
            html += piece;
        else if (piece.starts_with('!'))
            html += "<s>" + escaped(piece.substr(1)) + "</s>";
        else
            html += "<code>" + escaped(piece) + "</code>";
        inFormula = !inFormula;
    }
    return browserPage(html);
}

Reply formulaHelpPage(const Call&)
{
    return pageWithFormulas(page);
}

}
