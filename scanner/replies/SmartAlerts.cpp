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
#include "shared/stock/Scripts.h"

namespace scanner {

namespace {

enum class Step { livePrices = 1, signals, reply };

std::vector<WeeklySignal> signalsOf(const Scripts& scripts, const Script& stock, const dfile& file)
{
    constexpr int rows = 70;
    CRows weeks(scripts.market());
    TechParams& tp = weeks.tp; // for the live week alone
    tp.i12EMA = 12, tp.i26EMA = 26, tp.i9EMA = 9;
    tp.i5EMA = 6, tp.i20EMA = 60;
    tp.iK = 26, tp.iD = 6, tp.iRSI = 14;
    weeks.LoadFileC(file.FilePathWOxa() + ".C", rows);
    if (weeks.Count() == 0)
        throw Error(errors::fileNotFound, "There is no weekly chart. Please Update DB first.");
    const bool live = addLiveWeek(weeks, stock, scripts.market().suite.config.Files123Date);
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

/// When the feed's page refuses, the prices serve that the main program saved a moment ago.
Task<void> takeLivePrices(Scripts& scripts)
{
    try {
        scripts.applyFeed(co_await scripts.GetDataString(), true);
    } catch (const NoPage& error) {
        if (error.status() == 0)
            throw;
    }
}

Task<void> makeAlerts(Suite& suite, Scripts& scripts, Show show, Step& step)
{
    if (suite.config.DOxa123Date1 != suite.config.Files123Date)
        co_await takeLivePrices(scripts);

    step = Step::signals;
    const std::int64_t today = Configuration::GetDays(suite.clock.now());
    std::vector<std::string> lines;
    StockLoop loop(suite, scripts, show);
    loop.keepOnly([](const Script& stock) { return stock.inFuture && stock.iName != "JUSTDIAL"; });
    const Failures failures = co_await loop.run("Loading Smart Alert: ", [&](Script& stock, dfile& file) {
        for (const WeeklySignal& signal : signalsOf(scripts, stock, file))
            lines.push_back(EncodeText(suite.config, alertFor(stock, signal, lines.size() + 1, today).Row()));
    });
    failures.throwIfAllOf(loop.count());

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
    const Outcome outcome = co_await withProgress("Loading Smart Alerts...",
                                                  [&](Show show) { return makeAlerts(suite, scripts, show, step); });
    if (outcome.error)
        co_await suite.tell("Error: " + *outcome.error + " (" + std::to_string(int(step)) + ")");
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
