#include "main/favorites/Favorites.h"

#include "main/Program.h"
#include "main/favorites/frmFavorites.h"
#include "main/filters/Filters.h"
#include "main/hooks/Hooks.h"
#include "platform/files/Files.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

namespace {

/// The file's names that the dialog did not offer, each followed by a bar: a stock may be missing from the data files
/// for some days.
std::string favoritesBeside(const std::string& file, const desktop::ListView& offered)
{
    const std::string stored = files::exists(file) ? files::read(file) : "";
    std::string names;
    for (std::string_view line : files::linesIn(stored, files::EmptyLines::skip)) {
        for (std::string_view name : text::split(line, "|")) {
            const std::string_view symbol = name.ends_with(".NS") ? name.substr(0, name.size() - 3) : name;
            if (!text::trim(name).empty() && !offered.find(symbol))
                names.append(name).append("|");
        }
    }
    return names;
}

Task<void> chooseFavorites(Program& program)
{
    Suite& suite = program.suite;
    frmFavorites dialog(suite);
    dialog.LoadFavoritesSettings(program.scripts);
    suite.common.PostServerLog("Favorite - Settings", 4);
    co_await dialog.showDialog(program.watch().asWindow());
    if (!dialog.OKClicked)
        co_return;

    std::string line = "|";
    for (const desktop::ListRow& row : dialog.lv->rows())
        if (row.checked())
            line += row.key() + "|";
    const std::string file = suite.config.FavoriteFile();
    files::saveLines(file, {line + favoritesBeside(file, *dialog.lv)});
    for (Script& stock : program.scripts) // New files may have come while the user chose.
        if (const desktop::ListRow* row = dialog.lv->find(stock.iName))
            stock.inFavorite = row->checked();
    if (suite.config.Favorite() == 1)
        program.filters.ApplyFilter();
}

Task<void> deleteAllFavorites(Program& program)
{
    Suite& suite = program.suite;
    if (!co_await suite.confirm("Are you sure you want to delete all from favorites?"))
        co_return;
    files::saveLines(suite.config.FavoriteFile(), {"|"});
    suite.common.WriteIniValue("Favorites", "", "Settings");
    program.scripts.MakeAllUnFavorite();
    if (suite.config.Favorite() == 1)
        program.filters.FilterFavoriteStocks();
    program.watch().ShowMessage("Favorite list successfully deleted");
}

}

void plugInFavorites(Program& program)
{
    program.hooks.menus.add({
        {1, "mnuAddToFavorites", "Favorite List...", "Ctrl+F8", [&] { return chooseFavorites(program); }},
        {1, "mnuDeleteAllFromFavorites", "Delete All From Favorites", [&] { return deleteAllFavorites(program); }},
        {1,
         "mnuShowFavorites",
         "View Favorites",
         "F8",
         [&] { program.filters.FilterFavoriteStocks(); },
         {.checked = [&] { return program.suite.config.Favorite() == 1; }}},
    });
}
