#pragma once
// The list of the portfolio window and of the paper trades. Its cells are computed from its positions.

#include "platform/events/Task.h"
#include "portfolio/positions/Position.h"
#include "shared/windows/list/ListTools.h"

class Scripts;

namespace portfolio {

class PositionList
{
public:
    enum class Kind { boxes, paper };
    /// Adds the columns.
    PositionList(desktop::ListView& list, const ListTools& tools, Kind kind);
    PositionList(const PositionList&) = delete;

    /// Replaces all rows. The current row and the selection, unless that is very large, stay with their trades.
    void show(std::vector<Position> positions, std::int64_t today);
    /// After changing a position, refresh the list.
    std::span<Position> positions() { return m_positions; }

    const Position* current() const;
    Ids selectedIds() const;
    /// Nothing happens when the trade has no row.
    void select(std::int64_t id);

    /// Asks for each row's quote by itself, as a stock record does, and marks the row green or red. Returns the prices
    /// that came.
    Task<Quotes> updateEach(const Scripts& scripts, int tickSource, std::function<void(std::string_view)> progress);

    struct Column;

private:
    void compute(const Position& position, const Column& column, desktop::Cell& cell) const;

    desktop::ListView& m_list;
    const ListTools& m_tools;
    const Kind m_kind;
    std::vector<const Column*> m_columns;
    std::vector<Position> m_positions;
    std::int64_t m_today = 0;
};

}
