#include <gmock/gmock.h>

#include "platform/desktop/Menu.h"
#include "shared/settings/windows/frmInput.h"
#include "shared/windows/alerts/frmSQL.h"
#include "shared/windows/filters/frmSQLFilters.h"
#include "testing/Exchange.h"
#include "testing/FileChooser.h"
#include "testing/WindowDriver.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct EditorTest : testing::Test, Exchange, WindowDriver {
    EditorTest()
    {
        suite.config.LogLevel = 0; // There is no server here.
        add("ACC").Price = 250;
        files::replace(file, "a~~~P > 1\r\nb~~~P > 2 && P > 3\r\n\r\nc~~~P > 4\r\n");
    }

    /// With the two members that every host has.
    FilterHost smallHost()
    {
        return {.AddFreeScript = [this](std::string code) { handed = {std::string(text::trim(code))}; },
                .ApplyFilter = [this] { ++applied; }};
    }
    void open(FilterHost host)
    {
        editor.Initialize(std::move(host), scripts);
        editor.toFront();
        dialog(editor.caption());
    }
    void choose(std::string_view entry, int index = 0) { editor.menus()(entry, index).click(); }
    void clickRow(int index, Qt::KeyboardModifiers modifiers = {})
    {
        const int height = editor.lv->rowHeight();
        QTest::mouseClick(editor.lv->viewport(), Qt::LeftButton, modifiers, {20, index * height + height / 2});
    }
    void saveBoxAs(const char* code, const char* name)
    {
        editor.txtSQL->formula(code);
        choose("mnuSave");
        auto& input = static_cast<frmInput&>(dialog("Code Save As"));
        input.txtBox->setText(desktop::qt(name));
        press(input, Qt::Key_Return);
        waitFor([&] { return shown().size() == 1; });
    }
    std::string stored() const { return text::replace(files::read(file), "\r\n", "; "); }
    std::string told() { return screen.boxes.empty() ? "" : std::exchange(screen.boxes, {}).back().text; }

    NotingScreen& screen = NotingScreen::install(suite);
    const std::string file = suite.config.SQLFile();
    std::vector<std::string> handed;
    int applied = 0;
    frmSQLFilters editor{suite};
};

TEST_F(EditorTest, TheBoxReachesTheHostOnlyWhenItWorks)
{
    open(smallHost());
    type(editor, "Price > 1 & Prise > 2");
    press(editor, Qt::Key_Return);
    EXPECT_THAT(told(), testing::AllOf(HasSubstr("\"Prise\""), HasSubstr("Error In Script.")));
    EXPECT_EQ(editor.txtSQL->selectedText(), QLatin1String("Prise"));
    EXPECT_EQ(applied, 0);

    type(editor, "LDH%");
    press(editor, Qt::Key_Return);
    EXPECT_THAT(handed, ElementsAre("Price > 1 And LDHPerc > 2"));
    EXPECT_EQ(applied, 1);

    editor.txtSQL->formula("Price / LDV > 1"); // The one stock there is has no volume.
    press(editor, Qt::Key_Return);
    EXPECT_EQ(told(), "");
    EXPECT_EQ(applied, 2);
}

TEST_F(EditorTest, ClickedRowsApplyTogether)
{
    files::append(file, "broken~~~P >\r\nfailing~~~Call + 1 > 2\r\n");
    FilterHost host = smallHost();
    host.SQLScripts = [this](std::vector<std::string> codes) { handed = std::move(codes); };
    open(host);
    clickRow(2);
    EXPECT_EQ(editor.txtSQL->formula(), "P > 4");
    clickRow(0, Qt::ControlModifier);
    EXPECT_THAT(handed, ElementsAre(" P > 1", " P > 4"));
    EXPECT_EQ(editor.txtSQL->formula(), "");
    for (int faulty : {3, 4}) {
        clickRow(faulty);
        const std::string atTheClick = told();
        EXPECT_THAT(atTheClick, HasSubstr("Error In Script."));
        editor.txtSQL->setFocus(); // It has the row's text now.
        press(editor, Qt::Key_Return);
        EXPECT_EQ(told(), atTheClick);
    }
    EXPECT_EQ(applied, 2);

    open(smallHost());
    clickRow(0);
    clickRow(2, Qt::ControlModifier);
    EXPECT_THAT(handed, ElementsAre("( P > 1) And ( P > 4)"));
    choose("mnuOpenJexFilters");
    EXPECT_EQ(told(), "Try this through Main screen of Brackmoor.");
}

TEST_F(EditorTest, SavingTheBoxNeverDoublesAName)
{
    open(smallHost());
    clickRow(0);
    saveBoxAs("P > 10", "a");
    EXPECT_EQ(told(), "");
    screen.answer = false;
    saveBoxAs("P > 39", "c");
    EXPECT_EQ(stored(), "a~~~P > 10; b~~~P > 2 && P > 3; c~~~P > 4; ");
    screen.answer = true;
    saveBoxAs("P > 40", "c");
    EXPECT_THAT(told(), HasSubstr("already exists"));
    saveBoxAs("P > 50", "C");
    saveBoxAs("P > 60", "");
    EXPECT_EQ(stored(), "~~~P > 60; C~~~P > 50; a~~~P > 10; b~~~P > 2 && P > 3; c~~~P > 40; ");
}

TEST_F(EditorTest, EveryChangeReachesTheFileDownToTheLastEntry)
{
    open(smallHost());
    clickRow(1);
    choose("mnuEdit");
    auto& edit = static_cast<frmSQL&>(dialog("Code - Edit"));
    EXPECT_EQ(edit.formula(), "P > 2\r\nP > 3");
    edit.formula("P > 7\r\n\r\nP > 8");
    click(edit, "&OK");
    waitFor([&] { return shown().size() == 1; });
    choose("mnuMoveFirst");
    EXPECT_EQ(stored(), "b~~~P > 7 && P > 8; a~~~P > 1; c~~~P > 4; ");
    editor.lv->onDrop(editor.lv->row(0), &editor.lv->row(2));
    EXPECT_EQ(stored(), "a~~~P > 1; c~~~P > 4; b~~~P > 7 && P > 8; ");

    editor.txtSQL->setFocus();
    choose("mnuDelete");
    EXPECT_EQ(editor.lv->count(), 3);
    editor.lv->setFocus();
    for (int row = 0; row < 3; ++row)
        choose("mnuDelete");
    EXPECT_EQ(stored(), "");
}

TEST_F(EditorTest, AFileThatCannotBeReadChangesNothing)
{
    const std::string damaged = folder / "Damaged.sql";
    files::replace(damaged, "x~~~P > 9\r\nno separator\r\n");
    open(smallHost());
    choose("mnuOpenFile");
    chooseFile(damaged);
    EXPECT_THAT(told(), HasSubstr("Line 2"));
    choose("mnuSaveFile");
    EXPECT_EQ(stored(), "a~~~P > 1; b~~~P > 2 && P > 3; c~~~P > 4; ");
}

TEST_F(EditorTest, AFileThatCannotBeReadIsNotWrittenOver)
{
    const std::string damaged = folder / "Damaged.sql";
    files::replace(damaged, "x~~~P > 9\r\nno separator\r\n");
    suite.common.WriteIniValue("SQLFile", damaged, "Settings");
    open(smallHost());
    EXPECT_THAT(told(), HasSubstr("Line 2"));
    EXPECT_EQ(editor.caption(), "Code Filters - Brackmoor - New File");
    saveBoxAs("P > 5", "new");
    EXPECT_EQ(files::read(damaged), "x~~~P > 9\r\nno separator\r\n");
    EXPECT_EQ(files::read(folder / "fire/tmpSQL.SQL"), "new~~~P > 5\r\n");
}

TEST_F(EditorTest, ANewListLastsUntilItIsSavedOrGivenUp)
{
    open(smallHost());
    choose("mnuNewFile");
    saveBoxAs("P > 5", "new");
    open(smallHost());
    screen.answer = false;
    choose("mnuFiles", 0);
    EXPECT_THAT(told(), HasSubstr("not yet saved"));
    choose("mnuSaveFile");
    chooseFile(folder / "fox/sqlscripts");
    EXPECT_THAT(told(), HasSubstr("File already exists"));
    EXPECT_THAT(stored(), HasSubstr("a~~~"));

    choose("mnuSaveFile");
    chooseFile(folder / "Swing");
    EXPECT_EQ(files::read(folder / "Swing.SQL"), "new~~~P > 5\r\n");
    EXPECT_EQ(editor.caption(), "Code Filters - Brackmoor - Swing.SQL");
    EXPECT_EQ(editor.menus()("mnuFiles", 1).caption(), "2. Swing.SQL");
    choose("mnuFiles", 0);
    EXPECT_EQ(editor.lv->count(), 3);
    choose("mnuFiles", 1);
    EXPECT_EQ(editor.lv->count(), 1);
}

TEST_F(EditorTest, WhatAnotherEditorWroteIsNotUndone)
{
    open(smallHost());
    desktop::Window other;
    other.setCaption("Other");
    other.toFront();
    dialog("Other");
    files::append(file, "theirs~~~P > 5\r\n");
    editor.toFront();
    EXPECT_TRUE(waitFor([&] { return editor.lv->count() == 4; }));
}

TEST_F(EditorTest, OpenedAgainItKeepsWhatIsBeingTyped)
{
    open(smallHost());
    type(editor, "Price > 1");
    open(smallHost());
    EXPECT_EQ(editor.txtSQL->formula(), "Price > 1");
}

TEST_F(EditorTest, ItClosesWithTheWindowOfItsHost)
{
    auto first = std::make_unique<desktop::Window>(), second = std::make_unique<desktop::Window>();
    for (desktop::Window* window : {first.get(), second.get()}) {
        FilterHost host = smallHost();
        host.window = window;
        open(host);
    }
    first.reset();
    EXPECT_TRUE(editor.isLoaded());
    second.reset();
    EXPECT_TRUE(editor.isUnloaded());
}

}
