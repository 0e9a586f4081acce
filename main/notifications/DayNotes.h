#pragma once
// The rows of the notifications window, and the file that keeps them for a restart on the same trading day.

#include <cstdint>
#include <string>
#include <vector>

class Configuration;

struct NoteRow {
    static constexpr int listColor = -1;

    std::string name; // of the stock; empty in the rows between groups
    std::string text;
    int color = listColor;

    bool operator==(const NoteRow&) const = default;
};

class DayNotes
{
public:
    explicit DayNotes(const Configuration& config) : m_config(config) {}

    int count() const { return int(m_rows.size()); }
    /// Rows count from 0, the newest, which is at the top.
    const NoteRow& row(int index) const { return m_rows[m_rows.size() - 1 - std::size_t(index)]; }
    void putOnTop(NoteRow row);
    void clear();

    /// Puts the rows of the day's file below those that are here. An Error when it can't be read.
    void load();
    bool loaded() const { return m_loaded; }
    /// Forgets the rows, and that they were loaded.
    void unload();
    /// Replaces the day's file, unless it holds these rows already. Nothing is written before the file was read.
    void save();

    /// The files' day, or the one that the rows were loaded for. A replay has a file of its own.
    std::int64_t day() const;
    std::string file() const;

private:
    const Configuration& m_config;
    std::vector<NoteRow> m_rows; // oldest first, as in the file
    bool m_loaded = false;
    std::int64_t m_day = 0; // of the rows: new files don't make them today's
    std::string m_savedAs;  // empty when the rows have changed since
};
