#pragma once
// A custom view as it is stored: fox/View3.ini has a name, a count, and a row of ten fields for each column.

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "platform/events/Task.h"

class Suite;

/// One column as its user wrote it. Nothing is checked here: the editor shows a damaged row too, so it can be mended.
struct ColumnRow {
    enum Field { label, formula, format, width, alignment, printFirst, keepFirst, alertFirst, applyColor, comment };
    static constexpr int fieldCount = 10;
    static constexpr std::string_view mark = "×"; // of a switch that is on

    std::array<std::string, fieldCount> fields;
    int number = 0; // of its key in the file

    /// Missing fields are empty, and the comment takes all that follows the ninth.
    static ColumnRow read(std::string_view line);
    std::string line() const;
    bool isOn(Field field) const { return fields[field] == mark; }
};

struct ViewFile {
    static constexpr int ownViews = 20; // numbered from 1
    static constexpr int online = 22;   // the shared one that was fetched last
    static constexpr int library = 33;  // of existing columns
    static constexpr int mostColumns = 50;

    std::string name;
    std::vector<ColumnRow> rows; // but the empty ones

    static std::string title(int view); // "View3"
    static std::string path(const Suite& suite, int view);
    /// "View3 - Gainers", or the title alone for a view without a name.
    static std::string menuText(const Suite& suite, int view);

    /// A missing file is an empty view; one that can't be read is an error.
    static ViewFile read(const Suite& suite, int view);
    void write(const Suite& suite, int view) const;

    /// Puts the server's view of that id in the place of this one. An error, and the file stays, when there is none.
    static Task<void> download(Suite& suite, std::string id, int view);
    /// An error unless the server has stored it.
    static Task<void> upload(Suite& suite, std::string id, int view);
};

inline constexpr std::string_view libraryId = "000001";
