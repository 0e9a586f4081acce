#include "scanner/scans/RowChoices.h"

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "scanner/loop/Live.h"
#include "shared/pricefiles/dfile.h"
#include "shared/settings/Suite.h"

namespace scanner {

std::vector<std::string> rowChoices(const Suite& suite, const dfile& index, int minutes)
{
    std::vector<std::string> choices;
    if (!files::exists(index.FilePath(minutes)))
        return choices;
    const bool intraday = minutes < interval::daily;
    const auto add = [&](std::int64_t date) {
        choices.push_back(text::format(double(choices.size() + 1), text::Pattern::twoDigits) + ". " +
                          text::format(Configuration::GetDate(date), intraday ? "MMM dd, hh:mm" : "MMMM dd"));
    };

    PriceFile file(index.FilePath(minutes));
    const dRow* row = file.next();
    const std::int64_t today = suite.config.Files123Date;
    const std::int64_t lastWeek = Configuration::GetWeeks(Configuration::GetDate(suite.config.DOxa123Date1));
    const bool hasBegun = needsLivePrices(suite) || (minutes == interval::weekly && isWeekOf(lastWeek, today));
    if (!intraday && row && row->idate < today && hasBegun) {
        add(today); // the live row that the scan adds
        if (minutes == interval::weekly && isWeekOf(row->idate, today))
            row = file.next();
    }
    for (int left = intraday ? 31 : 30; row && left > 0; row = file.next(), --left)
        add(row->idate);
    return choices;
}

}
