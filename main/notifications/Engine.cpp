#include "main/notifications/Engine.h"

#include <cmath>
#include <optional>

#include "main/notifications/NotifySwitches.h"
#include "platform/text/Numbers.h"
#include "shared/alerts/Alert.h"
#include "shared/stock/Script.h"

namespace {

using Side = NotifyCondition::Side;
constexpr Side north = NotifyCondition::north;
constexpr Side south = NotifyCondition::south;

struct SpikeWindow {
    int minutes;
    double percent; // a move beyond it is a spike
};
constexpr SpikeWindow spikeWindows[] = {{1, 0.5}, {2, 1}, {15, 2}};
constexpr double pennyPrice = 30; // up to here, a tick or two would be a spike

// Minutes that must have passed since the last such event.
constexpr int quietBeforeExtreme = 3;
constexpr int quietBeforeOpen = 10;
constexpr int quietBeforeTradePrice = 5;

constexpr double leastMomentum = 0.2; // percent
constexpr int momentumLag = 15;       // minutes

std::string AfterDaysText(int days, bool isWeekly)
{
    return " After " + text::fromNumber(std::abs(days)) + (isWeekly ? " week" : " day") +
           (std::abs(days) >= 2 ? "s" : "");
}

/// One look at one stock.
class Look
{
public:
    Look(Script& record, const NotifySwitches& switches, std::int64_t now, const NoteTaker& take)
        : m_record(record), m_switches(switches), m_now(now), m_take(take)
    {
    }

    void spikes();
    void highAndLow();
    void open();
    void chosenConditions();

private:
    bool crossed(double level, Side side) const
    {
        // Without an earlier price, the first one would cross every level below it.
        return side * m_record.xPrice < side * level && side * level <= side * m_record.Price && m_record.xPrice > 0;
    }
    void tradePrice(const NotifyCondition& condition);
    void levelCrossed(const NotifyCondition& condition);
    Alert& note();
    void raise(std::string text, Side side, bool bAlert);

    Script& m_record;
    const NotifySwitches& m_switches;
    std::int64_t m_now;
    const NoteTaker& m_take;
    std::optional<Alert> m_note;
};

/// The note of this look, made when it is first needed, since most looks find nothing. The signals of one look share
/// it: a spike's `Text2` stays for those after it.
Alert& Look::note()
{
    if (!m_note)
        m_note = Alert{.aType = Alert::note, .aName = m_record.iName, .Text2 = m_record.GetNotifications()};
    return *m_note;
}

void Look::raise(std::string text, Side side, bool bAlert)
{
    note().Text1 = std::move(text);
    note().TextColor = side == north ? "GreenColor" : "RedColor";
    m_take(m_record, note(), bAlert);
}

void Look::spikes()
{
    if (m_record.Price <= pennyPrice)
        return;
    std::string_view broken;
    if (m_switches.NotifySpikesHighLowBroken) {
        if (m_record.Price > m_record.xHigh)
            broken = "HIGH BROKEN & ";
        else if (m_record.Price < m_record.xlow)
            broken = "LOW BROKEN && ";
        else
            return;
    }
    for (const SpikeWindow& window : spikeWindows) {
        const int from = m_record.LastMin() - window.minutes;
        if (from < 1 || m_record.Vol(from) == 0)
            continue;
        const double change = m_record.PriceGainPerc(from, m_record.LastMin());
        if (std::abs(change) <= window.percent)
            continue;
        note().Text2 =
            std::string(broken) + "Volume Increased By " + text::fromNumber(m_record.VolSum(-window.minutes, 0));
        raise(text::fromNumber(window.minutes) + " MIN " + (change > 0 ? "NORTH" : "SOUTH") + " SPIKE BY " +
                  text::fixed(change, 2) + "%",
              change > 0 ? north : south, true);
    }
}

void Look::highAndLow()
{
    auto broken = [&](Side side, double extreme, int since, int count) {
        if (extreme == 0 || side * m_record.Price <= side * extreme || m_now - since < quietBeforeExtreme)
            return false;
        raise(text::fromNumber(count + 1) + (side == north ? " HIGH " : " LOW ") + text::fixed(extreme, 2) +
                  " BROKEN AFTER " + text::fromNumber(m_now - since) + " MINUTES",
              side, true);
        return true;
    };
    if (!broken(north, m_record.xHigh, m_record.xHighTime, m_record.HiBC))
        broken(south, m_record.xlow, m_record.xLowTime, m_record.LoBC);
}

void Look::open()
{
    const std::int64_t minutes = m_now - m_record.xOpenBrokenTime;
    if (minutes < quietBeforeOpen)
        return;
    for (Side side : {north, south}) {
        if (crossed(m_record.dOpen, side))
            raise("OPEN " + text::fixed(m_record.dOpen, 2) + " BROKEN IN " + (side == north ? "NORTH" : "SOUTH") +
                      " AFTER " + text::fromNumber(minutes) + " MINUTES",
                  side, true);
    }
}

void Look::chosenConditions()
{
    if (m_record.Price == m_record.xPrice)
        return;
    for (const NotifyCondition& condition : notifyConditions()) {
        if (!m_switches.NotifyFlags[condition.number])
            continue;
        if (condition.kind == NotifyCondition::tradePrice)
            tradePrice(condition);
        else if (crossed(m_record.*condition.level, condition.side))
            levelCrossed(condition);
    }
}

void Look::levelCrossed(const NotifyCondition& condition)
{
    if (m_switches.NotifyFlags[condition.sameAs] || (condition.also && !condition.also(m_record, condition)))
        return;
    std::string text(condition.text);
    if (condition.kind == NotifyCondition::pivot || condition.kind == NotifyCondition::average) {
        if (condition.side * m_record.dChange <= 0)
            return;
        text += text::fromNumber(m_record.*condition.level);
    }
    if (condition.kind == NotifyCondition::average)
        text += AfterDaysText(m_record.*condition.days, condition.weekly());
    raise(std::move(text), condition.side, false);
}

void Look::tradePrice(const NotifyCondition& condition)
{
    const double level = m_record.*condition.level;
    const Side side = condition.side;
    int& lastCrossing = side == north ? m_record.xBPCrossTime : m_record.xSPCrossTime;
    const bool leaves = m_record.xPrice == level && side * m_record.Price > side * level;
    if (level <= 0 || m_now - lastCrossing < quietBeforeTradePrice || !(crossed(level, side) || leaves))
        return;
    if (side * m_record.PriceGainPerc(m_record.LastMin() - momentumLag, 0) < leastMomentum)
        return;
    raise(std::string(condition.text), side, false);
    lastCrossing = static_cast<int>(m_now);
}

}

void DisplayNotifications(Script& record, const NotifySwitches& switches, std::int64_t ServerTime,
                          const NoteTaker& take)
{
    if ((switches.NotifyFavoriteStocks && !record.inFavorite) || (switches.NotifyFutureStocks && !record.inFuture))
        return;
    Look look(record, switches, ServerTime, take);
    if (switches.NotifySpikes || switches.NotifySpikesHighLowBroken)
        look.spikes();
    if (switches.NotifyWhenHighLowBroken)
        look.highAndLow();
    if (switches.NotifyWhenOpenBroken)
        look.open();
    if (switches.indicatorsOn())
        look.chosenConditions();
}
