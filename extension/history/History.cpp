#include "extension/history/History.h"

#include <algorithm>

#include "extension/common/Server.h"
#include "platform/files/Files.h"
#include "platform/text/Lakh.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"
#include "shared/stock/RunningBar.h"

namespace extension {

namespace {

using Figure = PeriodFigures::Figure;

Figure field(std::string_view line, int index)
{
    return text::number(text::piece(line, ',', index));
}

bool isReadable(std::string_view history)
{
    return std::ranges::any_of(files::linesIn(history, files::EmptyLines::skip),
                               [](std::string_view line) { return field(line, 4) && field(line, 6); });
}

Figure against(Figure value, Figure level)
{
    return value && level && *level != 0 ? Figure((*value / *level - 1) * 100) : std::nullopt;
}

/// The newest day of the server's history. Some hours after the close the server adds the day, and nobody tells this
/// program.
Task<std::int64_t> newestDay(Suite& suite)
{
    const Configuration& config = suite.config;
    co_await suite.marketTime.confirm();
    std::int64_t newest = config.DOxa123Date1;
    if (newest >= config.Files123Date || suite.marketTime.session() != MarketTime::Session::after)
        co_return newest;
    const std::string later =
        co_await fetchPage(suite, "datelist.php", "table=doxa&date=" + std::to_string(newest), 60);
    for (const std::string_view day : text::split(text::trim(later), ",")) {
        if (day.empty())
            continue;
        if (!text::number(day))
            throw unreadableReply();
        newest = std::max(newest, text::whole(*text::number(day)));
    }
    co_return newest;
}

}

Task<History> fetchHistory(Suite& suite, int days)
{
    const std::string count = std::to_string(days);
    const Moment since = text::fromDays(suite.marketTime.today() - days);
    const std::string name = "HISTORY." + text::format(since, "yyyymmdd") + "." + count;
    const std::string path = suite.config.fireDir() + name;
    History history{files::readOrEmpty(path), text::whole(text::leadingNumber(files::readOrEmpty(path + ".day")))};
    const bool hasCopy = isReadable(history.text);
    std::int64_t lastDay = 0;
    try {
        lastDay = co_await newestDay(suite);
    } catch (const Error&) {
        if (!hasCopy)
            throw;
        co_return history;
    }
    if (hasCopy && history.lastDay == lastDay)
        co_return history;
    history = {co_await fetchPage(suite, "geteq.php", "days=" + count, 60), lastDay};
    if (!isReadable(history.text))
        throw unreadableReply();
    keepCopy(suite, name, history.text);
    keepCopy(suite, name + ".day", std::to_string(lastDay));
    co_return history;
}

void deleteHistoryFiles(const Configuration& config)
{
    Common::DeleteFile(config.fireDir() + "HISTORY.*");
}

PeriodFigures::PeriodFigures(std::string_view line, const Script& stock, bool liveDay)
    : open(field(line, 1)), high(field(line, 2)), low(field(line, 3)), close(field(line, 4)), gain(field(line, 5)),
      volume(field(line, 6)), ma(field(line, 7)), dChange(stock.dChange), dChangePerc(stock.dChangePerc)
{
    const Figure reference = close && gain ? Figure(*close - *gain) : std::nullopt; // the close before the period
    if (volume)
        *volume /= text::lakh;
    if (const std::optional<RunningBar> today = liveDay ? barOfDay(stock) : std::nullopt) {
        close = today->close;
        gain = reference ? Figure(today->close - *reference) : std::nullopt;
        if (high)
            high = std::max(*high, today->high);
        if (low)
            low = std::min(*low, today->low);
        if (volume)
            *volume += today->volume;
    }
    gainPerc = against(close, reference);
    if (high && low)
        hlPerc = *high > 0 && *low > 0 ? against(high, low) : 0;
    hpPerc = against(close, high);
    lpPerc = against(close, low);
    if (ma)
        maPerc = against(close, text::round2(*ma));
}

}
