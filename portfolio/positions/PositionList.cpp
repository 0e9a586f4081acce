#include "portfolio/positions/PositionList.h"

#include <cmath>

#include "platform/text/Error.h"
#include "portfolio/quotes/QuoteService.h"
#include "portfolio/store/Names.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

namespace portfolio {

using desktop::ListRow;
using text::Pattern;

enum class PositionList::Field : std::uint8_t {
    name,
    quantity,
    tradePrice,
    date,
    days,
    gain,
    gainPerc,
    ltp,
    ldcPerc,
    dayGain,
    status,
    account,
    closePrice,
    closeDays,
    tradeID,
    invested,
    value,
    i50Perc,
    i200Perc,
    i52Perc,
    hp,
    hpPerc,
    lp,
    lpPerc,
    notice,
};

namespace {

using enum PositionList::Field;

struct Column {
    PositionList::Field field;
    const char* key;
    const char* inBoxes;
    const char* onPaper; // null: the paper trades don't have it
    double width = 1000;
};

constexpr Column columns[] = {
    {name, "enName", "Name", "Name", 1500},
    {quantity, "enQuantity", "Quantity", "Quantity"},
    {tradePrice, "enTradePrice", "At Price", "At Price", 1150},
    {date, "enDate", "Date", "Date", 1200},
    {days, "enDays", "Days", "Days", 700},
    {gain, "enGain", "Gain", "Gain", 1450},
    {gainPerc, "enGainPerc", "Gain%", "Gain%"},
    {ltp, "enLTP", "LTP", "LTP", 1150},
    {ldcPerc, "enLDCPerc", "LDC%", "LDC%"},
    {dayGain, "enDayGain", "DayGain", nullptr, 1350},
    {status, "enStatus", "Status", "Status"},
    {account, "enAccount", "Account", "Comments", 1150},
    {closePrice, "enClosePrice", "Close Price", "Close Price", 1200},
    {closeDays, "enCloseDays", "Close Days", "Close Days", 1200},
    {tradeID, "enTradeID", "TradeID", "TradeID", 1500},
    {invested, "enInvested", "Invested", "Invested", 1200},
    {value, "enValue", "Value", nullptr, 1200},
    {i50Perc, "en50DMAPerc", "50DMA%", "50DMA%"},
    {i200Perc, "en200DMAPerc", "200DMA%", "200DMA%", 1200},
    {i52Perc, "en52WHPerc", "52WH%", "52WH%"},
    {hp, "enHP", "HP", nullptr, 1150},
    {hpPerc, "enHPPerc", "HP%", nullptr},
    {lp, "enLP", "LP", nullptr, 1150},
    {lpPerc, "enLPPerc", "LP%", nullptr},
    {notice, "enNotify", "Notice", "Notice", 2400},
};

/// Qt selects rows one by one in a time that grows with their square.
constexpr std::size_t largestSelectionKept = 500;

std::string keyOf(std::int64_t id)
{
    return "K" + std::to_string(id);
}

desktop::Color colorOf(Position::Mark mark, const GridColors& colors)
{
    const desktop::Color all[] = {desktop::noColor, colors.BlueColor, colors.GreenColor, colors.RedColor};
    return all[static_cast<int>(mark)];
}

Task<bool> updated(Script& stock, int tickSource)
{
    try {
        co_return co_await stock.Update(tickSource, true, true);
    } catch (const Error&) {
        co_return false;
    }
}

}

PositionList::PositionList(desktop::ListView& list, const ListTools& tools, Kind kind)
    : m_list(list), m_tools(tools), m_kind(kind)
{
    for (const Column& column : columns) {
        const char* caption = kind == Kind::boxes ? column.inBoxes : column.onPaper;
        if (!caption)
            continue;
        list.addColumn(
            {column.key, caption, column.width, column.field == name ? desktop::Align::left : desktop::Align::right});
        m_fields.push_back(column.field);
    }
    list.computeCells<Position>([this](const Position& position, int column, desktop::Cell& cell) {
        compute(position, m_fields[static_cast<std::size_t>(column)], cell);
    });
}

void PositionList::compute(const Position& position, Field field, desktop::Cell& cell) const
{
    const bool fund = m_kind == Kind::boxes && hasFourDecimals(position.iname);
    const Pattern price = fund ? Pattern::decimals4 : Pattern::decimals2;
    const auto whole = [&](double figure) { cell.set(std::nearbyint(figure), Pattern::whole); };
    const auto percent = [&](std::optional<double> figure, bool known = true) {
        if (figure && known)
            m_tools.setChange(cell, *figure, "%");
    };
    const PriceRange range = position.range.value_or(PriceRange{});
    const bool quoted = position.LTP > 0;

    cell.color = colorOf(position.mark, m_tools.colors());
    switch (field) {
    case name:
        return;
    case quantity:
        if (const std::string plain = text::fromNumber(position.quantity);
            m_kind == Kind::paper || (!fund && !text::contains(plain, ".")))
            return cell.set(plain);
        return cell.set(position.quantity, Pattern::decimals4);
    case tradePrice:
        return cell.set(position.tradePrice, price);
    case date:
        return cell.set(text::format(text::fromDays(position.tradeDate), "yyyy-mm-dd"));
    case days:
        return cell.set(text::fromNumber(m_today - position.tradeDate));
    case gain:
        if (position.isPriced())
            m_tools.setChange(cell, position.Gain());
        return;
    case gainPerc:
        return percent(position.GainPerc(), position.isPriced());
    case ltp:
        if (quoted)
            cell.set(position.LTP, price);
        return;
    case ldcPerc:
        return percent(position.ldcPerc, quoted);
    case dayGain:
        if (quoted)
            m_tools.setChange(cell, position.dayGain);
        return;
    case status:
        return cell.set(position.status >= 0 && position.status < std::ssize(StatusNames) ? StatusNames[position.status]
                                                                                          : "");
    case account:
        return cell.set(position.account);
    case closePrice:
        return cell.set(position.closePrice, Pattern::decimals2);
    case closeDays:
        return cell.set(text::fromNumber(position.tradeDate + position.closeDays - m_today));
    case tradeID:
        return cell.set(text::fromNumber(position.tradeID));
    case invested:
        return whole(position.quantity * position.tradePrice);
    case value:
        return whole(position.value);
    case i50Perc:
        return percent(position.i50Perc, quoted);
    case i200Perc:
        return percent(position.i200Perc, quoted);
    case i52Perc:
        return percent(position.i52Perc, quoted);
    case hp:
    case lp:
        if (position.range)
            cell.set(field == hp ? range.hp : range.lp, Pattern::decimals2);
        return;
    case hpPerc:
    case lpPerc:
        return percent(Perc(position.LTP, field == hpPerc ? range.hp : range.lp), quoted && position.range);
    case notice:
        return cell.set(position.notice);
    }
}

void PositionList::show(std::vector<Position> positions, std::int64_t today)
{
    if (m_list.selectedRows().size() > largestSelectionKept)
        m_list.clearSelection();
    desktop::ListView::Filling filling(m_list);
    m_list.clear();
    m_positions = std::move(positions);
    m_today = today;
    for (const Position& position : m_positions)
        m_list.add(position.iD != 0 ? keyOf(position.iD) : std::to_string(position.status) + " " + position.iname,
                   position.iname, &position);
}

const Position* PositionList::current() const
{
    return m_list.current() ? &m_list.current()->record<Position>() : nullptr;
}

Ids PositionList::selectedIds() const
{
    Ids ids;
    for (const ListRow* row : m_list.selectedRows())
        ids.push_back(row->record<Position>().iD);
    return ids;
}

void PositionList::select(std::int64_t id)
{
    if (ListRow* row = m_list.find(keyOf(id))) {
        m_list.setCurrent(*row);
        m_list.scrollIntoView(*row);
    }
}

Task<Quotes> PositionList::updateEach(const Scripts& scripts, const QuoteService& quotes, int tickSource,
                                      std::function<void(std::string_view)> progress)
{
    const MarketTime& time = scripts.market().suite.marketTime;
    Quotes prices;
    for (int index = 0; index < m_list.count(); ++index) {
        Script stock(scripts.market());
        stock.iName = m_list.row(index).text();
        progress("updating for " + std::to_string(index + 1) + ". " + stock.iName + "...");
        if (text::contains(stock.iName, " "))
            continue;
        stock.YahooName = quotes.GetYahooName(stock.iName);
        const bool came = co_await updated(stock, tickSource);
        const Quote price{stock.Price, stock.dChangePerc, dayOf(time.timeOfQuotes())};
        if (came)
            prices.insert_or_assign(stock.iName, price);

        // By name: the list may have been filled anew meanwhile.
        for (Position& position : m_positions) {
            if (position.iname != stock.iName)
                continue;
            if (!came || position.status != trade::closed)
                position.mark = came ? Position::Mark::green : Position::Mark::red;
            if (!came)
                continue;
            position.setPrice(price);
            position.dayGain = position.quantity * stock.dChange;
            position.i52Perc = stock.d52WHPerc;
            if (m_kind == Kind::paper) {
                position.i50Perc = position.i200Perc = 0;
                position.notice.clear();
            }
        }
        m_list.refresh();
    }
    co_return prices;
}

}
