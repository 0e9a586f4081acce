#pragma once
// Price files: one stock's bars of one interval as text lines, the newest first. They are replaced as a whole, never
// changed in place, so a reader in another program sees the old file or the new one.
//
// The chart-table cache of a price file lies beside it and has ".C" behind its name.

#include <string>
#include <string_view>

#include "shared/pricefiles/dRow.h"

/// Reads a price file as far as its rows are wanted:
///
///     PriceFile file(path);
///     while (const dRow* row = file.next())
///         if (row->idate <= known) break;
class PriceFile
{
public:
    /// A missing file is an error.
    explicit PriceFile(const std::string& path);
    PriceFile(const PriceFile&) = delete;

    /// The next older row, valid until the next call; null at the end. Empty lines are skipped; another line that is no
    /// price row is an error.
    const dRow* next();
    /// The text of the row that `next` gave last, or of the line that it could not read.
    std::string_view line() const { return m_line; }

private:
    std::string m_text;
    std::string_view m_rest;
    std::string_view m_line;
    dRow m_row;
};
