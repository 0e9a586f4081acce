#include "portfolio/positions/PositionList.h"

#include <cmath>

#include "portfolio/store/Names.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

namespace portfolio {

using desktop::ListRow;
using text::Pattern;
using Figure = std::optional<double>;
using Days = std::int64_t;

namespace {

enum class Look {
    units,
    price,  // with four decimals for a fund
    amount, // with two, always
    whole,
    change, // in the colour of its sign
    percent,
};

Figure when(bool known, Figure figure)
{
    return known ? figure : std::nullopt;
}

Figure percentFrom(double level, const Position& position)
{
    return when(position.LTP > 0 && level > 0, Perc(position.LTP, level));
}

std::string statusName(int status)
{
    return status >= 0 && status < std::ssize(StatusNames) ? std::string(StatusNames[status]) : "";
}

}

struct PositionList::Column {
    const char* key;
    const char* inBoxes;
    const char* onPaper; // null: the paper trades don't have it
    double width;
    Look look = {};
    Figure (*figure)(const Position&) = nullptr;
    std::string (*text)(const Position&, Days today) = nullptr; // in place of a figure
};

namespace {

constexpr PositionList::Column words(const char* key, const char* inBoxes, const char* onPaper, double width,
                                     std::string (*text)(const Position&, Days today))
{
    return {key, inBoxes, onPaper, width, {}, nullptr, text};
}

using P = Position;
using enum Look;

constexpr PositionList::Column columns[] = {
    {"enName", "Name", "Name", 1500}, // the row's own text
    {"enQuantity", "Quantity", "Quantity", 1000, units, [](const P& p) { return Figure(p.quantity); }},
    {"enTradePrice", "At Price", "At Price", 1150, price, [](const P& p) { return Figure(p.tradePrice); }},
    words("enDate", "Date", "Date", 1200,
          [](const P& p, Days) { return text::format(text::fromDays(p.tradeDate), "yyyy-mm-dd"); }),
    words("enDays", "Days", "Days", 700, [](const P& p, Days today) { return text::fromNumber(today - p.tradeDate); }),
    {"enGain", "Gain", "Gain", 1450, change, [](const P& p) { return when(p.isPriced(), p.Gain()); }},
    {"enGainPerc", "Gain%", "Gain%", 1000, percent, [](const P& p) { return when(p.isPriced(), p.GainPerc()); }},
    {"enLTP", "LTP", "LTP", 1150, price, [](const P& p) { return when(p.LTP > 0, p.LTP); }},
    {"enLDCPerc", "LDC%", "LDC%", 1000, percent, [](const P& p) { return when(p.hasDaysChange(), p.ldcPerc); }},
    {"enDayGain", "DayGain", nullptr, 1350, change, [](const P& p) { return when(p.hasDaysChange(), p.dayGain); }},
    words("enStatus", "Status", "Status", 1000, [](const P& p, Days) { return statusName(p.status); }),
    words("enAccount", "Account", "Comments", 1150, [](const P& p, Days) { return p.account; }),
    {"enClosePrice", "Close Price", "Close Price", 1200, amount, [](const P& p) { return Figure(p.closePrice); }},
    words("enCloseDays", "Close Days", "Close Days", 1200,
          [](const P& p, Days today) { return text::fromNumber(p.tradeDate + p.closeDays - today); }),
    words("enTradeID", "TradeID", "TradeID", 1500, [](const P& p, Days) { return text::fromNumber(p.tradeID); }),
    {"enInvested", "Invested", "Invested", 1200, whole, [](const P& p) { return Figure(p.quantity * p.tradePrice); }},
    {"enValue", "Value", nullptr, 1200, whole, [](const P& p) { return Figure(p.value); }},
    {"en50DMAPerc", "50DMA%", "50DMA%", 1000, percent, [](const P& p) { return when(p.LTP > 0, p.i50Perc); }},
    {"en200DMAPerc", "200DMA%", "200DMA%", 1200, percent, [](const P& p) { return when(p.LTP > 0, p.i200Perc); }},
    {"en52WHPerc", "52WH%", "52WH%", 1000, percent, [](const P& p) { return when(p.LTP > 0, p.i52Perc); }},
    {"enHP", "HP", nullptr, 1150, amount, [](const P& p) { return when(p.range.hp > 0, p.range.hp); }},
    {"enHPPerc", "HP%", nullptr, 1000, percent, [](const P& p) { return percentFrom(p.range.hp, p); }},
    {"enLP", "LP", nullptr, 1150, amount, [](const P& p) { return when(p.range.lp > 0, p.range.lp); }},
    {"enLPPerc", "LP%", nullptr, 1000, percent, [](const P& p) { return percentFrom(p.range.lp, p); }},
    words("enNotify", "Notice", "Notice", 2400, [](const P& p, Days) { return p.isOfLastDay ? p.notice : ""; }),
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

}

PositionList::PositionList(desktop::ListView& list, const ListTools& tools, Kind kind)
    : m_list(list), m_tools(tools), m_kind(kind)
{
    for (const Column& column : columns) {
        const char* caption = kind == Kind::boxes ? column.inBoxes : column.onPaper;
        if (!caption)
            continue;
        list.addColumn(
            {column.key, caption, column.width, &column == columns ? desktop::Align::left : desktop::Align::right});
        m_columns.push_back(&column);
    }
    list.computeCells<Position>([this](const Position& position, int column, desktop::Cell& cell) {
        compute(position, *m_columns[static_cast<std::size_t>(column)], cell);
    });
}

void PositionList::compute(const Position& position, const Column& column, desktop::Cell& cell) const
{
    cell.color = colorOf(position.mark, m_tools.colors());
    if (column.text)
        return cell.set(column.text(position, m_today));
    const Figure figure = column.figure ? column.figure(position) : std::nullopt;
    if (!figure)
        return;
    const bool fund = m_kind == Kind::boxes && hasFourDecimals(position.iname);
    switch (column.look) {
    case units:
        if (const std::string plain = text::fromNumber(*figure);
            m_kind == Kind::paper || (!fund && !text::contains(plain, ".")))
            return cell.set(plain);
        return cell.set(*figure, Pattern::decimals4);
    case price:
        return cell.set(*figure, fund ? Pattern::decimals4 : Pattern::decimals2);
    case amount:
        return cell.set(*figure, Pattern::decimals2);
    case whole:
        return cell.set(std::nearbyint(*figure), Pattern::whole);
    case change:
        return m_tools.setChange(cell, *figure);
    case percent:
        return m_tools.setChange(cell, *figure, "%");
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

Task<Quotes> PositionList::updateEach(const Scripts& scripts, int tickSource,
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
        const bool came = co_await stock.Update(tickSource, true, true);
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
