#pragma once
// What `Office` and the bridge say to each other: a request, then its reply. Both are rows of cells. The first row is
// the head: the request's `Call` with its arguments, or the reply's error (none: it is empty). Cells of a sheet follow.

#include <cstdint>
#include <cstring>
#include <optional>
#include <string_view>
#include <utility>

#include "platform/spreadsheet/Cell.h"

namespace spreadsheet::wire {

enum class Call {
    reach,  // a row when LibreOffice is there, else none after a short pause
    isOpen, // path: a row when it is
    open,   // path
    closeSpreadsheets,
    quitIfIdle,
    // The first argument of these is the workbook's path.
    sheets,      // a row of names
    activeSheet, // a row of one name
    activate,    // sheet
    read,        // sheet, row, column, rows, columns
    write,       // sheet, row, column
};

/// The bridge's argument, behind the pipe's name, for a LibreOffice that no user sees.
inline constexpr std::string_view unseen = "unseen";

using Count = std::uint32_t;

template <class Plain>
void put(std::string& bytes, Plain value)
{
    bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}

template <class Plain>
Plain take(std::string_view& bytes)
{
    Plain value{};
    bytes.remove_prefix(bytes.copy(reinterpret_cast<char*>(&value), sizeof value));
    return value;
}

inline std::string encode(const Row& head, const Rows& rows)
{
    std::string bytes(sizeof(Count), '\0');
    auto putRow = [&bytes](const Row& row) {
        put(bytes, Count(row.size()));
        for (const Cell& cell : row) {
            put(bytes, std::uint8_t(cell.index()));
            if (const auto* words = std::get_if<std::string>(&cell)) {
                put(bytes, Count(words->size()));
                bytes += *words;
            } else if (const auto* number = std::get_if<double>(&cell)) {
                put(bytes, *number);
            } else if (const auto* when = std::get_if<Moment>(&cell)) {
                put(bytes, *when);
            }
        }
    };
    putRow(head);
    for (const Row& row : rows)
        putRow(row);
    const auto length = Count(bytes.size() - sizeof(Count));
    std::memcpy(bytes.data(), &length, sizeof length);
    return bytes;
}

inline Cell takeCell(std::string_view& bytes)
{
    switch (take<std::uint8_t>(bytes)) { // in the order of the variant
    case 0: {
        const auto length = take<Count>(bytes);
        std::string words(bytes.substr(0, length));
        bytes.remove_prefix(words.size());
        return words;
    }
    case 1:
        return take<double>(bytes);
    case 2:
        return take<Moment>(bytes);
    default:
        return Faulty();
    }
}

struct Message {
    Row head;
    Rows rows;
};

/// Takes the first message out of what has arrived; nothing while that isn't whole.
inline std::optional<Message> takeMessage(std::string& arrived)
{
    std::string_view bytes = arrived;
    const auto length = take<Count>(bytes);
    if (arrived.size() < sizeof(Count) + length)
        return {};
    bytes = bytes.substr(0, length);
    auto takeRow = [&bytes] {
        Row row;
        for (auto cells = take<Count>(bytes); cells > 0 && !bytes.empty(); --cells)
            row.push_back(takeCell(bytes));
        return row;
    };
    Message message{takeRow()};
    while (!bytes.empty())
        message.rows.push_back(takeRow());
    arrived.erase(0, sizeof(Count) + length);
    return message;
}

}
