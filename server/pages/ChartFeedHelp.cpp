// The help of the charting feed's windows.

#include "server/pages/Pages.h"

namespace server {

namespace {

constexpr const char* minuteHelp = R"page(<title>Brackmoor - AmiBroker Feed Help</title><h1>The minute feed</h1>
<p>It keeps the 1-minute bars of one stock current: the one whose chart is in front in the charting program. For many
stocks at once there is <a href=hollet2.html>the snapshot feed</a>.
<table>
<tr><td>Open In Amibroker<td>fills what the chosen stock lacks and brings its chart to the front; so do Enter and a
double click. A new stock gets its whole history.
<tr><td>Start Feeding<td>moves the last bar every 6 seconds, and fetches the new bar each minute. Switch the chart, and
the feed follows. It ends with the market's close.
<tr><td>Backfill<td>fetches the missing bars of <b>ALL</b> stocks, or of the <b>Checked</b> ones; a new stock gets 7
days. While the market is open it is allowed once in an interval, usually 10 minutes.
<tr><td>Start Auto Backfill<td>does that again whenever the interval has passed.
<tr><td>Try SnapFeed<td>closes this window and opens the snapshot feed.
<tr><td>Menu<td>checks your favourites or the Nifty stocks, or deletes the newest bar of every stock.
</table>
<h2>When something fails</h2>
<p>A stock whose bars could not be fetched turns grey, and keeps the history it had. After three failures in a row the
feed stops and shows why: press <b>Stop Feeding</b>, and start it again. If you closed the charting program, close this
window too and open it anew.
)page";

constexpr const char* snapshotHelp = R"page(<title>Brackmoor - AmiBroker Feed Help</title><h1>The snapshot feed</h1>
<p>It keeps the 1-minute bars of all stocks in its list current in the charting program.
<table>
<tr><td>Add, Remove<td>change the list, which is remembered. A click on a name marks it blue, for removing.
<tr><td>Backfill &amp; Start Feed All<td>fetches the missing bars, and then takes a snapshot every 8 seconds. A stock that
is new, or a week behind, is written anew: weekly bars for the oldest past, then daily, 15-minute and 1-minute ones.
<tr><td>Start Feeding Only Active<td>feeds just the chart in front, every 3 seconds.
<tr><td>Open In Amibroker<td>fills what the chosen stock lacks and brings its chart to the front; so do Enter and a
double click.
<tr><td>Menu<td>deletes a stock, or its newest bar, in the charting program. <b>Adjust</b> puts the day's official high,
low and close into the day's bars.
</table>
<p>Five minutes after the market's close the feed stops, and adjusts by itself. A stock whose bars could not be fetched
turns grey: it keeps the history it had, and is fed again after the next backfill.
)page";

}

Reply minuteFeedHelpPage(const Call&)
{
    return browserPage(minuteHelp);
}

Reply snapshotFeedHelpPage(const Call&)
{
    return browserPage(snapshotHelp);
}

}
