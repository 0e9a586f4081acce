#pragma once
// A view of the market watch is a column profile: which columns it shows, in which order and how wide. Each has a
// section in fox/Columns.ini: under 1, 2, 3 … the key of the column that stands there, under that key its width.

#include <string_view>

#include "platform/desktop/ListView.h"

class Suite;

/// Lays out the columns as the view was saved. One without a saved profile shows all columns, equally wide.
void ApplyColumnProfile(const Suite& suite, std::string_view view, desktop::ListView& list);

/// An error when the file can't be written.
void SaveColumnProfile(const Suite& suite, std::string_view view, const desktop::ListView& list);
