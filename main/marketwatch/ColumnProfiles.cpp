#include "main/marketwatch/ColumnProfiles.h"

#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"

using desktop::ListView;

namespace {
constexpr double widthWithoutProfile = 1000; // twips
}

void ApplyColumnProfile(const Suite& suite, std::string_view view, ListView& list)
{
    auto read = [&](std::string_view key) { return suite.common.ReadIniValue(key, view, suite.config.ColIniFile()); };
    ListView::Filling quietly(list);
    bool saved = text::leadingNumber(read("Set")) != 0;
    for (int column = 0; column < list.columnCount(); ++column) {
        list.setColumnWidth(column, saved ? 0 : widthWithoutProfile);
        if (!saved)
            list.setColumnPosition(column, column + 1);
    }
    for (int position = 1; saved && position <= list.columnCount(); ++position) {
        std::string key = read(text::fromNumber(position));
        int column = list.findColumn(key);
        if (column < 0)
            continue; // An empty place, or a column of another version.
        list.setColumnPosition(column, position);
        list.setColumnWidth(column, text::leadingNumber(read(key)));
    }
    list.setColumnWidth(list.column("Sort"), 0);
}

void SaveColumnProfile(const Suite& suite, std::string_view view, const ListView& list)
{
    files::IniEntries entries;
    for (int column = 0; column < list.columnCount(); ++column) {
        const std::string& key = list.column(column).key;
        entries.emplace_back(key, text::fromNumber(list.columnWidth(column)));
        entries.emplace_back(text::fromNumber(list.columnPosition(column)), key);
    }
    entries.emplace_back("Set", "1");
    files::writeIni(suite.config.ColIniFile(), view, entries);
}
