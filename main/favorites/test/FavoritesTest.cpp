#include <QToolButton>

#include "main/test/MainWindowTest.h"

namespace {

struct FavoritesTest : MainWindowTest {
    FavoritesTest()
    {
        files::replace(file, "|M&M.NS|SUSPENDED|^NIFTY|\r\n");
        scripts.LoadFiles();
        open();
    }

    desktop::Window& chooser()
    {
        clickMenu("mnuAddToFavorites");
        return dialog("Favorites Settings");
    }

    const std::string file = suite.config.FavoriteFile();
};

TEST_F(FavoritesTest, TheChosenOnesAreStoredAndShownAtOnce)
{
    press(Qt::Key_F8);
    EXPECT_EQ(lv->count(), 2);
    EXPECT_EQ(status(StatusPanel::favorites), "Showing Favorites...");
    EXPECT_TRUE(menu("mnuFilterFavoriteStocks").checked());

    desktop::Window& form = chooser();
    auto* list = form.findChild<desktop::ListView*>();
    ASSERT_EQ(list->count(), scripts.Count());
    for (std::string_view name : {"SUVARNA", "M&M"}) {
        desktop::ListRow& row = *list->find(name);
        const int place = row.index();
        list->onClick(&row, 0);
        EXPECT_EQ(row.index(), place);
    }
    EXPECT_EQ(list->find("SUVARNA")->toolTip(), "Uncheck to Remove from Favorite");
    click(form, "&OK");
    waitFor([&] { return scripts.Item("SUVARNA").inFavorite; });

    EXPECT_EQ(files::read(file), "|^NIFTY|SUVARNA|SUSPENDED|\r\n");
    EXPECT_EQ(lv->count(), 2);
    EXPECT_TRUE(lv->find("SUVARNA"));
}

TEST_F(FavoritesTest, OneThatTheMorningsFilesLackStaysUnlessItIsUnticked)
{
    desktop::Window& form = chooser();
    for (const char* name : {"^NIFTY", "M&M"})
        scripts.Remove(name);
    auto* list = form.findChild<desktop::ListView*>();
    list->onClick(list->find("M&M"), 0);
    click(form, "&OK");
    waitFor([&] { return files::read(file) == "|^NIFTY|SUSPENDED|\r\n"; });
}

TEST_F(FavoritesTest, CancelChangesNothing)
{
    const std::string before = files::read(file);
    desktop::Window& form = chooser();
    form.findChildren<QToolButton*>().at(0)->click();
    EXPECT_TRUE(form.findChild<desktop::ListView*>()->find("SUVARNA")->checked());
    const QPointer<QWidget> alive = &form;
    click(form, "&Cancel");
    waitFor([&] { return !alive; });
    EXPECT_EQ(files::read(file), before);
    EXPECT_FALSE(scripts.Item("SUVARNA").inFavorite);
}

TEST_F(FavoritesTest, DeletedOnesDoNotComeBack)
{
    clickMenu("mnuShowFavorites");
    screen.answer = false;
    clickMenu("mnuDeleteAllFromFavorites");
    EXPECT_EQ(lv->count(), 2);

    screen.answer = true;
    clickMenu("mnuDeleteAllFromFavorites");
    EXPECT_EQ(lv->count(), scripts.Count());
    EXPECT_EQ(status(), "Favorite list successfully deleted");
    EXPECT_EQ(status(StatusPanel::favorites), "Click to Favorite ");
    scripts.LoadFiles();
    EXPECT_FALSE(scripts.Item("^NIFTY").inFavorite);
}

}
