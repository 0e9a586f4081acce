// The dialogs that ask for a text, a colour, a look or a code.

#include <QLineEdit>

#include "shared/settings/windows/ColorSettings.h"
#include "shared/settings/windows/ConfirmationCode.h"
#include "shared/settings/windows/InUse.h"
#include "shared/settings/windows/Look.h"
#include "shared/settings/windows/frmColors.h"
#include "shared/settings/windows/frmInput.h"
#include "shared/settings/windows/test/Dialogs.h"

using namespace std::chrono_literals;
using desktop::rgb;
using testing::Optional;

namespace {

using DialogsTest = Dialogs;

Task<std::optional<std::string>> askName(std::string proposed)
{
    frmInput input;
    input.setCaption("Code Save As");
    input.txtBox->setText(desktop::qt(proposed));
    input.SelectAll();
    co_await input.showDialog();
    if (!input.OK)
        co_return std::nullopt;
    co_return desktop::utf8(input.txtBox->text());
}

TEST_F(DialogsTest, InputTakesWhatIsTypedInPlaceOfTheProposedText)
{
    auto answer = start(askName("RSI above 60"));
    type(dialog("Code Save As"), "Gap up");
    press(dialog("Code Save As"), Qt::Key_Return);
    EXPECT_THAT(answerOf(answer), Optional(std::string("Gap up")));

    answer = start(askName("x"));
    type(dialog("Code Save As"), std::string(60, 'a').c_str());
    click(dialog("Code Save As"), "&OK");
    EXPECT_THAT(answerOf(answer), Optional(std::string(50, 'a')));

    answer = start(askName("x"));
    press(dialog("Code Save As"), Qt::Key_Delete);
    press(dialog("Code Save As"), Qt::Key_Return);
    EXPECT_THAT(answerOf(answer), Optional(std::string()));

    answer = start(askName("x"));
    press(dialog("Code Save As"), Qt::Key_Escape);
    EXPECT_EQ(answerOf(answer), std::nullopt);
}

TEST_F(DialogsTest, TheSuiteIsInUseForAnHourAfterAKeyAndWhileAnEntryIsOpen)
{
    events::TestClock& clock = installation.clock;
    InUse use(suite);
    EXPECT_FALSE(isInUse(suite));
    auto answer = start(askName("half typed"));
    desktop::Window& entry = dialog("Code Save As");
    clock.advance(3h);
    EXPECT_TRUE(isInUse(suite));
    clock.advance(30s);
    press(entry, Qt::Key_Escape);
    answerOf(answer);
    clock.advance(1h);
    EXPECT_TRUE(isInUse(suite));

    start(suite.tell("A message box is no entry."));
    message();
    clock.advance(1min);
    EXPECT_FALSE(isInUse(suite));
}

Task<desktop::Color> askColor()
{
    frmColors colors;
    co_await colors.showDialog();
    co_return colors.SelectedColor;
}

TEST_F(DialogsTest, PaletteWorksByMouseAndByKeys)
{
    auto answer = start(askColor());
    QTest::mouseClick(dialog("Colors").childAt(QPoint(40, 40)), Qt::LeftButton);
    EXPECT_EQ(answerOf(answer), desktop::white);

    answer = start(askColor());
    for (int key : {Qt::Key_Up, Qt::Key_Down, Qt::Key_Right, Qt::Key_Right, Qt::Key_Left, Qt::Key_Return})
        press(dialog("Colors"), key);
    EXPECT_EQ(answerOf(answer), rgb(128, 255, 128));

    answer = start(askColor());
    for (int key : {Qt::Key_Right, Qt::Key_Tab, Qt::Key_Return}) // to Cancel
        press(dialog("Colors"), key);
    EXPECT_EQ(answerOf(answer), desktop::noColor);

    answer = start(askColor());
    press(dialog("Colors"), Qt::Key_Escape);
    EXPECT_EQ(answerOf(answer), desktop::noColor);
}

class FontColorsTest : public Dialogs
{
protected:
    std::string stored(const char* key, const char* section = "frmNotify")
    {
        return suite.common.ReadIniValue(key, section, suite.config.ColorsIniFile(), "-");
    }
    std::shared_ptr<std::optional<bool>> open() { return start(EditFontColors(suite, "frmNotify")); }
    static desktop::Window& editor() { return dialog("Font & Colors"); }
    static desktop::ListView& preview() { return *editor().findChild<desktop::ListView*>(); }
};

TEST_F(FontColorsTest, AChangeShowsAtOnceInThePreviewAndInListsAfterOK)
{
    auto answer = open();
    press(editor(), Qt::Key_N, Qt::AltModifier); // "Green Color"
    for (int key : {Qt::Key_Right, Qt::Key_Right, Qt::Key_Space})
        press(dialog("Green Color"), key);
    EXPECT_EQ(preview().row(1).color(2), rgb(255, 192, 192));
    click(editor(), "Bac&k Color");
    press(dialog("Back Color"), Qt::Key_Down);
    press(dialog("Back Color"), Qt::Key_Return);
    click(editor(), "&Bold");
    click(editor(), "&Italic");
    click(editor(), "&Italic");
    press(editor(), Qt::Key_S, Qt::AltModifier); // the size, to its last entry
    press(editor(), Qt::Key_End);
    EXPECT_EQ(preview().look().backColor, rgb(224, 224, 224));
    EXPECT_EQ(preview().look().fontSize, 12);
    EXPECT_EQ(stored("BackColor"), "-");
    press(editor(), Qt::Key_Return);
    EXPECT_TRUE(answerOf(answer));

    desktop::ListView list;
    GridColors colors = ApplyColorSettings(suite, "frmNotify", list);
    EXPECT_EQ(colors.GreenColor, rgb(255, 192, 192));
    EXPECT_EQ(list.look().backColor, rgb(224, 224, 224));
    EXPECT_EQ(list.look().fontSize, 12);
    EXPECT_TRUE(list.look().bold);
    EXPECT_FALSE(list.look().italic);
    EXPECT_EQ(stored("FontSize"), "4");
    EXPECT_EQ(stored("FontName"), "Calibri");
}

TEST_F(FontColorsTest, CancelStoresNothing)
{
    auto answer = open();
    click(editor(), "&Grid Lines");
    EXPECT_TRUE(preview().look().gridLines);
    press(editor(), Qt::Key_Escape);
    EXPECT_FALSE(answerOf(answer));
    EXPECT_FALSE(files::exists(suite.config.ColorsIniFile()));
}

TEST_F(FontColorsTest, TheDefaultLookIsStoredOnYesAndTakenOver)
{
    auto answer = open();
    click(editor(), "&Grid Lines");
    click(editor(), "Set &Default");
    press(message(), Qt::Key_Escape);
    editor();
    EXPECT_EQ(stored("GridLines", "Default"), "-");
    click(editor(), "Set &Default");
    press(message(), Qt::Key_Return);
    editor();
    EXPECT_EQ(stored("GridLines", "Default"), "1");
    EXPECT_EQ(stored("GridLines"), "-");

    click(editor(), "&Grid Lines");
    click(editor(), "&Use Default");
    EXPECT_TRUE(preview().look().gridLines);
    click(editor(), "&OK");
    EXPECT_TRUE(answerOf(answer));
    EXPECT_EQ(stored("GridLines"), "1");
}

TEST_F(FontColorsTest, AFileThatCantBeWrittenIsToldAndNotReportedAsStored)
{
    files::makeFolder(suite.config.ColorsIniFile()); // in the file's place
    auto answer = open();
    click(editor(), "&OK");
    press(message(), Qt::Key_Return);
    press(editor(), Qt::Key_Escape);
    EXPECT_FALSE(answerOf(answer));
}

TEST_F(FontColorsTest, MissingAndDamagedValuesHaveTheirDefaults)
{
    EXPECT_EQ(ReadColorSettings(suite, "frmNotify").colors, GridColors());
    files::writeIni(suite.config.ColorsIniFile(), "frmNotify",
                    {{"UpColor", "255"},
                     {"RedColor", "reddish"},
                     {"BlueColor", "99999999999"},
                     {"FontSize", "2 or so"},
                     {"Bold", "True"},
                     {"Italic", "-1"}});
    ColorSettings read = ReadColorSettings(suite, "frmNotify");
    EXPECT_EQ(read.colors.GreenColor, 255);
    EXPECT_EQ(read.colors.RedColor, 192);
    EXPECT_EQ(read.colors.BlueColor, 16711680);
    EXPECT_EQ(read.look().fontSize, 10);
    EXPECT_TRUE(read.Bold && read.Italic && !read.GridLines);
}

TEST_F(DialogsTest, WindowsAreAsDarkAsTheMarketWatch)
{
    for (desktop::Color back : {rgb(27, 32, 38), desktop::white}) {
        ColorSettings settings;
        settings.colors.BackColor = back;
        WriteColorSettings(suite, "frmGoogle", settings);
        ApplyLook(suite);
        QPalette palette = QApplication::palette();
        bool isDark = palette.color(QPalette::Window).lightness() < palette.color(QPalette::WindowText).lightness();
        EXPECT_EQ(isDark, back != desktop::white);
    }
}

TEST_F(DialogsTest, ConfirmationTakesOnlyTheCodeThatItShows)
{
    // 10:30:00: the first of the codes
    auto answer = start(AskConfirmationCode(suite, 3));
    for (const char* wrong : {"", "k7r", "K7"}) {
        type(dialog("Confirmation"), wrong);
        press(dialog("Confirmation"), Qt::Key_Return);
        press(message(), Qt::Key_Return);
    }
    type(dialog("Confirmation"), "K7RM"); // The box takes no fourth character.
    press(dialog("Confirmation"), Qt::Key_Return);
    EXPECT_TRUE(answerOf(answer));

    answer = start(AskConfirmationCode(suite, 10));
    press(dialog("Confirmation"), Qt::Key_Escape);
    press(message(), Qt::Key_Return);
    EXPECT_FALSE(answerOf(answer));

    suite.config.AdminUser = true;
    EXPECT_TRUE(events::runToEnd(AskConfirmationCode(suite, 3)));
}

}
