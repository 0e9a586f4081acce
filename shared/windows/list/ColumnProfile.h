#pragma once
// Which columns a list shows, in which order and how wide. A profile is a section of an ini file: under 1, 2, 3 … the
// key of the column that stands there, under that key its width in twips; 0 hides it. A window's layout holds one, and
// so does each of the views that some windows offer.

#include <string>

#include "platform/files/IniFile.h"

namespace desktop {
class ListView;
}
class Suite;

struct ColumnProfile {
    std::string section;
    std::string file; // empty: fox/Columns.ini
};

enum class Apply {
    widthsAndOrder,
    widths,
    onlyThese, // widths and order; columns that the profile gives no width are hidden
};

/// Keys that the list has no column for, and widths that are no numbers, are passed over.
void ApplyColumnProfile(const Suite& suite, const ColumnProfile& profile, desktop::ListView& list,
                        Apply apply = Apply::widthsAndOrder);

/// The keys of a profile, for a file that holds more than that.
files::IniEntries profileEntries(const desktop::ListView& list);

/// Stores the list's columns as a profile: first the entries of `further`, then the columns, then the key "Set". An
/// error when the file can't be written.
void SaveColumnProfile(const Suite& suite, const ColumnProfile& profile, const desktop::ListView& list,
                       files::IniEntries further = {});

/// Whether the section is marked as saved, by its key "Set".
bool IsSaved(const Suite& suite, const ColumnProfile& profile);

/// Shows all columns in the order they were added, equally wide.
void ResetColumns(desktop::ListView& list, double width);

inline constexpr double defaultColumnWidth = 900; // twips
