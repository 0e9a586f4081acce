#include "extension/history/History.h"

#include <algorithm>

#include "extension/common/Server.h"
#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Script.h"

namespace extension {

namespace {

using Figure = PeriodFigures::Figure;

constexpr double lakh = 100000;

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

}

Task<std::string> historyText(Suite& suite, int days)
{
    const std::string count = std::to_string(days);
    const Moment since = text::fromDays(text::days(suite.clock.now()) - days);
    const std::string name = "HISTORY." + text::format(since, "yyyymmdd") + "." + count;
    // The morning's copy lacks the day that the server adds in the evening, when no live prices make up for it.
    const std::string path = suite.config.fireDir() + name, upTo = std::to_string(suite.config.DOxa123Date1);
    std::string history = files::readOrEmpty(path);
    if (isReadable(history) && files::readOrEmpty(path + ".day") == upTo)
        co_return history;
    history = co_await fetchPage(suite, "geteq.php", "days=" + count, 60);
    if (!isReadable(history))
        throw unreadableReply();
    keepCopy(suite, name, history);
    keepCopy(suite, name + ".day", upTo);
    co_return history;
}

void deleteHistoryFiles(const Configuration& config)
{
    Common::DeleteFile(config.fireDir() + "HISTORY.*");
}

bool isLiveDay(const Configuration& config)
{
    return config.Files123Date > config.DOxa123Date1;
}

PeriodFigures::PeriodFigures(std::string_view line, const Script& stock, bool liveDay)
    : open(field(line, 1)), high(field(line, 2)), low(field(line, 3)), close(field(line, 4)), gain(field(line, 5)),
      volume(field(line, 6)), ma(field(line, 7)), dChange(stock.dChange), dChangePerc(stock.dChangePerc)
{
    const Figure reference = close && gain ? Figure(*close - *gain) : std::nullopt; // the close before the period
    if (volume)
        *volume /= lakh;
    if (liveDay && stock.Price > 0 && stock.dHigh > 0 && stock.dLow > 0) {
        close = stock.Price;
        gain = reference ? Figure(stock.Price - *reference) : std::nullopt;
        if (high)
            high = std::max(*high, stock.dHigh);
        if (low)
            low = std::min(*low, stock.dLow);
        if (volume)
            *volume += stock.dVolume;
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
