#include "shared/windows/list/ColumnProfile.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "platform/desktop/ListView.h"
#include "platform/text/Numbers.h"
#include "shared/settings/IniSection.h"
#include "shared/settings/Suite.h"

using desktop::ListView;

namespace {

struct Place {
    int column;
    int position; // as stored
};

std::string fileOf(const Suite& suite, const ColumnProfile& profile)
{
    return profile.file.empty() ? suite.config.ColIniFile() : profile.file;
}

/// The list's columns in the stored order. Keys that are left from a profile with more columns may name some a second
/// time: the first place counts.
std::vector<Place> placesIn(const files::IniEntries& entries, const ListView& list)
{
    std::map<double, int> stored;
    for (const auto& [key, value] : entries) {
        auto position = text::number(key);
        if (int column = position && *position >= 1 ? list.findColumn(value) : -1; column >= 0)
            stored.emplace(std::floor(*position), column);
    }
    std::vector<Place> places;
    for (auto [position, column] : stored)
        if (std::ranges::find(places, column, &Place::column) == places.end())
            places.push_back({column, int(std::min<double>(position, list.columnCount()))});
    return places;
}

/// Puts the columns in their stored places; the others fill the gaps, in the order they have. A profile may count
/// columns that the list doesn't have (older ones had "Sort"): the columns behind those then move forward as far as
/// needed.
void arrange(ListView& list, const std::vector<Place>& places)
{
    constexpr int gap = -1;
    std::vector<int> order(std::size_t(list.columnCount()), gap);
    std::vector<int> others = list.columnsInOrder();
    int position = list.columnCount() + 1;
    for (auto place = places.rbegin(); place != places.rend(); ++place) {
        position = std::min(place->position, position - 1);
        order[std::size_t(position - 1)] = place->column;
        std::erase(others, place->column);
    }
    auto other = others.begin();
    for (int next = 1; int column : order)
        list.setColumnPosition(column == gap ? *other++ : column, next++);
}

}

void ApplyColumnProfile(const Suite& suite, const ColumnProfile& profile, ListView& list, Apply apply)
{
    const IniSection stored(fileOf(suite, profile), profile.section);
    const std::vector<Place> places = placesIn(stored.entries, list);
    const bool only = apply == Apply::onlyThese;

    ListView::Filling quietly(list);
    for (int column = 0; only && column < list.columnCount(); ++column)
        list.setColumnWidth(column, 0);
    if (apply != Apply::widths)
        arrange(list, places);
    constexpr double widest = 60000;
    const std::string missing = text::fromNumber(only ? 0 : defaultColumnWidth);
    for (const Place& place : places)
        if (auto width = text::number(stored.value(list.column(place.column).key, missing)))
            list.setColumnWidth(place.column, std::clamp(*width, 0.0, widest));
}

files::IniEntries profileEntries(const ListView& list)
{
    files::IniEntries entries;
    for (int column = 0; column < list.columnCount(); ++column) {
        const std::string& key = list.column(column).key;
        if (!key.empty())
            entries.emplace_back(key, text::fromNumber(list.columnWidth(column)));
        entries.emplace_back(text::fromNumber(list.columnPosition(column)), key);
    }
    return entries;
}

void SaveColumnProfile(const Suite& suite, const ColumnProfile& profile, const ListView& list,
                       files::IniEntries further)
{
    std::ranges::move(profileEntries(list), std::back_inserter(further));
    further.emplace_back("Set", "1");
    files::writeIni(fileOf(suite, profile), profile.section, further);
}

bool IsSaved(const Suite& suite, const ColumnProfile& profile)
{
    return text::flag(suite.common.ReadIniValue("Set", profile.section, fileOf(suite, profile)));
}

void ResetColumns(ListView& list, double width)
{
    ListView::Filling quietly(list);
    for (int column = 0; column < list.columnCount(); ++column) {
        list.setColumnPosition(column, column + 1);
        list.setColumnWidth(column, width);
    }
}
