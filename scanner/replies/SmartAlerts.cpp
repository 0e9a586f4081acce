#include "scanner/replies/SmartAlerts.h"

#include <QRandomGenerator>
#include <QString>
#include <algorithm>

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "scanner/loop/Live.h"
#include "scanner/loop/Progress.h"
#include "scanner/replies/Replies.h"
#include "scanner/replies/WeeklySignals.h"
#include "shared/settings/Scramble.h"
#include "shared/settings/Suite.h"
#include "shared/stock/FreshQuotes.h"
#include "shared/stock/Scripts.h"

namespace scanner {

namespace {

enum class Step { livePrices = 1, signals, reply };

/// The weekly cache; or the table of the price file, if weeks have ended since the cache was built. The running week
/// must not follow a gap.
Task<CRows> pastWeeks(const Scripts& scripts, dfile& file)
{
    constexpr int rows = 70;
    const Configuration& config = scripts.market().suite.config;
    CRows weeks(scripts.market());
    weeks.LoadFileC(file.FilePathWOxa() + ".C", rows);
    if (weeks.Count() == 0)
        throw Error(errors::fileNotFound, "There is no weekly chart. Please Update DB first.");
    if (weeks.Item(1).idate >= config.WOxa123Date1)
        co_return weeks;

    co_await file.Update(interval::weekly);
    CRows current(scripts.market());
    current.tp.SetBuildParameters();
    current.Load(file.FilePathWOxa(), config.NumberOfRows);
    co_return current;
}

std::vector<WeeklySignal> signalsOf(CRows weeks, const Script& stock, const Suite& suite)
{
    TechParams& tp = weeks.tp; // for the live week alone
    tp.i12EMA = 12, tp.i26EMA = 26, tp.i9EMA = 9;
    tp.i5EMA = 6, tp.i20EMA = 60;
    tp.iK = 26, tp.iD = 6, tp.iRSI = 14;
    const bool live = addLiveRow(weeks, interval::weekly, stock, suite);
    return weeklySignals(weeks, live ? 2 : 1, stock);
}

Alert alertFor(const Script& stock, const WeeklySignal& signal, std::size_t number, std::int64_t today)
{
    constexpr std::size_t firstId = 100000;
    constexpr int daysValid = 2;
    Alert alert;
    alert.iD = "K" + std::to_string(firstId + number);
    alert.aType = Alert::smart;
    alert.aName = stock.iName;
    alert.Price = signal.price;
    alert.Created = today;
    alert.Expired = today + daysValid;
    alert.Status = 1;
    alert.CROSS = signal.cross;
    alert.Text1 =
        (signal.cross == Alert::north ? "North" : "South") + (" Cross " + text::fromNumber(signal.price)) + " - SAlert";
    alert.Text2 = signal.text;
    return alert;
}

Task<void> addAlerts(const Scripts& scripts, const Script& stock, dfile& file, std::vector<std::string>& lines)
{
    const Suite& suite = scripts.market().suite;
    CRows weeks = co_await pastWeeks(scripts, file);
    const std::int64_t today = suite.marketTime.today();
    for (const WeeklySignal& signal : signalsOf(std::move(weeks), stock, suite))
        lines.push_back(EncodeText(suite.config, alertFor(stock, signal, lines.size() + 1, today).Row()));
}

Task<void> makeAlerts(Suite& suite, Scripts& scripts, Show show, Step& step, Failures& failures)
{
    if (needsLivePrices(suite) && !PriceTime(suite, scripts).isFinal())
        co_await refreshQuotes(scripts, true); // The prices that the main program has saved may be hours old.

    step = Step::signals;
    std::vector<std::string> lines;
    StockLoop loop(suite, scripts, show);
    loop.keepOnly([](const Script& stock) { return stock.inFuture && stock.iName != "JUSTDIAL"; });
    failures = co_await loop.run("Loading Smart Alert: ",
                                 [&](Script& stock, dfile& file) { return addAlerts(scripts, stock, file, lines); });
    failures.throwIfAllOf(loop.count());
    co_await loop.requireNewest(interval::weekly);

    step = Step::reply;
    files::replaceLines(suite.config.fireDir() + "SAlerts.txt", lines);
    show(std::to_string(lines.size()) + " Alerts created...");
    sendReply(suite, "LOADSMARTALERTS|0");
    co_await suite.common.WaitSeconds(1);
}

}

Task<void> SmartAlerts(Suite& suite, Scripts& scripts)
{
    Step step = Step::livePrices;
    Failures failures;
    const Outcome outcome = co_await withProgress(
        "Loading Smart Alerts...", [&](Show show) { return makeAlerts(suite, scripts, show, step, failures); });
    if (outcome.error)
        co_await suite.tell("Error: " + *outcome.error + " (" + std::to_string(int(step)) + ")");
    else if (outcome.done)
        co_await tellFailures(suite, "Smart alerts loaded", failures);
}

std::string EncodeText(const Configuration& config, std::string_view text)
{
    constexpr int payload = 300; // twice the longest alert
    const auto shift = char32_t(text::wholeInt(text::strictNumber(config.setting(defaults::LineShift))));
    std::u32string shifted = QString::fromUtf8(text.data(), qsizetype(text.size())).toStdU32String();
    for (char32_t& character : shifted)
        character += shift;
    const int filler = std::max(0, payload - int(shifted.size()));
    return settings::reversed(RandomDigits(filler) + QString::fromStdU32String(shifted).toStdString() +
                              text::format(filler, "000"));
}

std::string RandomDigits(int count)
{
    std::string digits;
    while (std::ssize(digits) < count)
        digits += char('0' + text::whole(QRandomGenerator::global()->bounded(9.0)));
    return digits;
}

}
