#pragma once
// What isn't in the price files yet: the feed's prices, and the running day or week.

#include "platform/events/Task.h"
#include "shared/pricefiles/tables/CRows.h"
#include "shared/stock/PriceTime.h"

class Scripts;

namespace scanner {

/// Whether the data files are behind the market: from its start until those of the evening have come.
bool needsLivePrices(const Suite& suite);

/// Whether this program's prices are those of a past day, after a sleep too.
Task<bool> dataIsOld(Suite& suite);

/// The first day whose minutes count. That is the day of the data files from its open on; before it any day counts.
std::int64_t dayOfMinutes(const Suite& suite);
/// For the user, when no stock has minutes of the files' day.
std::string noMinutes(const Suite& suite);

enum class Records { keep, reload }; // from the data files, before the prices go in

/// False when the feed brought no price: then the records stay as they are.
Task<bool> fetchLivePrices(Scripts& scripts, Records records = Records::keep);

/// When a window takes live prices, and what it says of them.
class PriceWatch
{
public:
    explicit PriceWatch(Scripts& scripts) : m_scripts(scripts) {}

    /// True from the bell until the closing prices were taken.
    bool isDue() const;
    /// Does `fetchLivePrices` unless the records have the closing prices already. False when it fails.
    Task<bool> take();

    /// For a status panel: "10:35 AM", "10-06 03:30 PM" for another day's, or that the live prices are missing.
    std::string time() const;
    /// The notice of a window that takes prices only at the user's command: today's trading has begun without them, or
    /// the newest didn't come. Else empty.
    std::string oldNotice() const;

private:
    PriceTime timeOfRecords() const;

    Scripts& m_scripts;
    bool m_failed = false;
};

/// Whether a weekly row is that of the week in which the day lies.
bool isWeekOf(std::int64_t week, std::int64_t day);

/// Puts the running day or week on top of a table of past ones, unless the table reaches it already or it has not
/// begun. True when a row was added. A stored row of the running week makes way.
bool addLiveRow(CRows& table, int interval, const Script& stock, const Suite& suite,
                CRows::Profile profile = CRows::Profile::full);

}
