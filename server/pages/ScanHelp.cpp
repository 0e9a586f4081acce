// The help page of the scan language. What stands in `backticks` is an expression, and `!so` one that is refused:
// scanner/test/ScanHelpTest.cpp tries them all, and wants a proof for each row of class "example".

#include "server/pages/Pages.h"

namespace server {

namespace {

constexpr std::string_view page = R"page(<title>Brackmoor - Scan SQL</title>
<h1>Scan SQL</h1>
<p>The scanner looks at the chart table of each stock of the market watch, in the interval that you chose. A stock is
listed when one of the ticked crosses lies in the rows <b>Between</b>, and the <b>Scan SQL</b> holds. Without a tick,
the Scan SQL alone decides. <b>V</b> checks it, <b>S</b> saves it and <b>O</b> opens a saved one.

<h2>Rows</h2>
<p>Row 1 is the newest: today, this week or the last bar. Row 2 is the one before it, and so on up to 201. A value is
the row's number, a point and a name. Capitals don't matter.
<table>
<tr class=example><td>`1.Close > 2.High`<td>the close is above the high of the row before
<tr class=example><td>`1.High < 2.High & 1.Low > 2.Low`<td>an inside bar
<tr class=example><td>`1.Close% > 1 Or 1.Close% < -1`<td>it moved by more than one percent
<tr class=example><td>`1.5EMA > 1.20EMA`<td>the first EMA is above the second. Write the periods that the dialog has
<tr class=example><td>`1.Call = Buy & 1.RSI > 50`<td>the MACD is above its signal, and the RSI above 50
</table>
<p>Each line is a condition, and all must hold. A line that begins with two minus signs is a remark.

<h2>Values of a row</h2>
<table>
<tr><td>`1.Open` `1.High` `1.Low` `1.Close` `1.Volume`<td>the bar; daily and weekly volumes count 100,000 shares
<tr><td>`1.Close%`<td>the close against the one before, in percent
<tr><td>`1.OP%` `1.HP%` `1.LP%`<td>the close against the open, the high and the low
<tr><td>`1.EMA1` `1.EMA2` `1.520EMA%`<td>the two EMAs, whatever their periods; the first against the second
<tr><td>`1.MACD` `1.Signal`<td>with the periods of the dialog
<tr><td>`1.Call = Sell` `1.CP` `1.CP%`<td>the call, the high or low of the row on which it turned, and the close against that
<tr><td>`1.RSI` `1.MFI` `1.FK` `1.SK` `1.SD`<td>from 0 to 100
<tr><td>`1.5DMA` `1.5DHMA` `1.5DLMA` `1.20DMA` `1.20DMA%`<td>means of the closes, highs and lows of the rows before it
<tr><td>`1.Pi` `1.R1` `1.R2` `1.S1` `1.S2`<td>pivot, resistances and supports, from the row before it
</table>

<h2>Several rows</h2>
<p>(5) means the rows 1 to 5, and (2 to 10) or (2, 10) the rows 2 to 10.
<table>
<tr class=example><td>`1.Close > MaxHigh(2 to 10)`<td>above the highs of the nine rows before
<tr class=example><td>`1.Volume > VolAvg(2, 6) / 2`<td>more than half the mean volume of the five rows before
<tr class=example><td>`Gain%(5) > 2`<td>up by more than two percent over five rows
<tr class=example><td>`HL%(5) < 5`<td>five rows within five percent
<tr><td>`MinLow(5)` `MaxLow(5)` `MinHigh(5)` `MaxVol(5)` `VolSum(5)` `CloseAvg(5)`<td>likewise
<tr><td>`MaxRSI(5)` `MinRSI(5)` `MaxSK(5)` `MinSK(5)` `MaxMFI(5)` `MinMFI(5)`<td>the extremes of an indicator
<tr><td>`High2Low(10)` `Low2High(10)`<td>the highest high came before the lowest low; after it
</table>

<h2>Crosses</h2>
<p>A plus is upwards, a minus downwards, on any of the rows.
<table>
<tr class=example><td>`RSI+(50, 3)`<td>the RSI reached 50 from below on one of the last three rows
<tr class=example><td>`Call(Buy, 3)`<td>the call turned to Buy on one of them
<tr><td>`RSI-(70, 3)` `SK+(20, 3)` `MFI-(80, 2 to 4)` `EMACross+(0, 3)`<td>the level, then the rows
<tr><td>`MACD+(3)` `Signal-(3)`<td>through 0
</table>

<h2>The stock itself</h2>
<p>In braces stands a condition of the <a href=sql.mht>market watch's formulas</a>.
<table>
<tr class=example><td>`{inNifty} & 1.Close > 1.Open`<td>Nifty stocks above their open
</table>

<h2>When it doesn't work</h2>
<table>
<tr><td>`!Close > 100`<td>the row is missing: `1.Close > 100`
<tr><td>`!1.15EMA > 100`<td>only the two EMAs of the dialog are there
<tr><td>`!30 < 1.RSI < 70`<td>one comparison at a time: `1.RSI > 30 & 1.RSI < 70`
</table>
<p>A stock whose table is too short for what you ask is not listed.
)page";

}

Reply scanHelpPage(const Call&)
{
    return pageWithFormulas(page);
}

}
