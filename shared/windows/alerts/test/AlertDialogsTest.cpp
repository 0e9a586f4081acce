#include <QToolButton>

#include "shared/alerts/Alert.h"
#include "shared/windows/alerts/FormulaFault.h"
#include "shared/windows/alerts/frmAlert.h"
#include "shared/windows/alerts/frmSQL.h"
#include "shared/windows/alerts/frmTextFile.h"
#include "testing/Exchange.h"
#include "testing/WindowDriver.h"

namespace {

struct AlertDialogsTest : testing::Test, Exchange, WindowDriver {
    AlertDialogsTest() { add("^NIFTY").Price = 25000; }
    std::string lastMessage() { return screen.boxes.empty() ? "" : std::exchange(screen.boxes, {}).back().text; }

    NotingScreen& screen = NotingScreen::install(suite);
};

TEST_F(AlertDialogsTest, ThePriceIsANumberBelowALimitThatFollowsTheStock)
{
    const struct {
        double stock;
        const char* typed;
        const char* refusal;
    } cases[] = {
        {250, "0.5", ""},
        {250, "12x", "Please enter numeric Price value"},
        {250, "0", "Please enter Price in range of 1 to 100000"},
        {250, "100000", "Please enter Price in range of 1 to 100000"},
        {138000, "140000", ""},
        {138000, "1400000", "Please enter Price in range of 1 to 276000"},
    };
    for (const auto& row : cases) {
        frmAlert window(suite, row.stock);
        window.loadNew("MRF", row.stock, "", 10);
        window.txtPrice->setText(desktop::qt(row.typed));
        button(window, "Save").click();
        EXPECT_EQ(lastMessage(), row.refusal) << row.typed;
        EXPECT_EQ(window.OKClicked, !*row.refusal) << row.typed;
        EXPECT_EQ(window.expiry(), 20260);
    }
}

TEST_F(AlertDialogsTest, AnEditKeepsADayThatTheListDoesNotOffer)
{
    for (std::int64_t day : {20248, 20255, 20400}) {
        frmAlert window(suite, 250);
        window.loadExisting({.aName = "ACC", .Price = 251.35, .Expired = day, .Text2 = "mine"});
        EXPECT_EQ(window.expiry(), day);
        EXPECT_EQ(window.price(), 251.35);
        EXPECT_EQ(window.message(), "mine");
    }
}

TEST_F(AlertDialogsTest, TheFrequentMessagesSurviveTheirEditor)
{
    files::replaceLines(suite.config.alMessageFile(), {"Book profit", "--- for later", "Stop loss"});
    frmAlert window(suite, 250);
    window.loadNew("ACC", 250, "typed so far", 10);
    start(window.showDialog());
    dialog("New Alert - ACC");
    EXPECT_EQ(window.txtMessage->count(), 2);

    window.txtMessage->parentWidget()->findChild<QToolButton*>({}, Qt::FindDirectChildrenOnly)->click();
    desktop::Window& editor = dialog("Text File");
    type(editor, "buy more");
    click(editor, "Save");
    ASSERT_TRUE(waitFor([&] { return window.txtMessage->count() == 3; }));
    EXPECT_EQ(files::read(suite.config.alMessageFile()),
              "---Add frequently used Alert Messages\r\nBook profit\r\n--- for later\r\nStop loss\r\nbuy more\r\n");
    EXPECT_EQ(window.message(), "typed so far");
    stop();
}

TEST_F(AlertDialogsTest, VerifyNamesTheWordAndMarksItsPlace)
{
    const struct {
        const char* formula;
        const char* marked;
    } cases[] = {
        {"Price > 5\r\n\r\nPrice > dClose", ""},
        {"Name <> \"₹\"\r\nPrice > 5 And Prise < 9", "Prise"},
        {"Price > 5\r\nPrice >\r\nPrice < 9", "Price >"},
    };
    frmSQL window(suite, scripts);
    for (const auto& row : cases) {
        window.formula(row.formula);
        button(window, "&Verify").click();
        EXPECT_EQ(desktop::utf8(window.txtSQL->textCursor().selectedText()), row.marked);
        const std::string told = lastMessage();
        EXPECT_TRUE(text::contains(told, row.marked)) << told;
        EXPECT_EQ(text::contains(told, "Error In Script.\nPlease check"), *row.marked != 0) << told;
    }
}

TEST_F(AlertDialogsTest, AFormulaIsNotRefusedForTheFiguresOfSomeStocks)
{
    Script& old = add("ACC");
    old.DayCloses = "101'102'103";
    old.loadHistory();
    const struct {
        const char* formula;
        bool refused;
    } cases[] = {
        {"Volume / LDV > 0.5", false}, {"(Price - Low) / (High - Low) > 0.5", false}, // No stock has traded today.
        {"Day4Close > 100", false},    {"Day5Close > 100", true},                     // No stock has it.
        {"High(2000) > 100", true},    {"Name * 2 > 100", true},
    };
    for (const auto& row : cases)
        EXPECT_EQ(findFormulaFault(scripts, row.formula).has_value(), row.refused) << row.formula;
}

TEST_F(AlertDialogsTest, ACodeAlertIsTakenOnlyIfItCanWork)
{
    const struct {
        const char* formula;
        const char* told;
    } cases[] = {
        {"Price > 1 & RSI > 40", "This works: RSI14"}, // RSI is the heading of a column.
        {"Price > 1 & Prise > 40", "Prise"},
        {"Price > 1 & Volume / LDV > 2", ""},
        {"Price >", "at the end of the formula: Price >\nError In Script."},
    };
    for (const auto& row : cases) {
        frmSQL window(suite, scripts);
        window.load();
        window.LoadForSQLAlert();
        window.name("up");
        window.formula(row.formula);
        button(window, "&OK").click();
        EXPECT_EQ(window.OKClicked, !*row.told) << row.formula;
        const std::string told = lastMessage();
        EXPECT_TRUE(text::contains(told, row.told) && told.empty() == !*row.told) << told;
    }
}

TEST_F(AlertDialogsTest, ACodeNeedsBothTextsAndKeepsItsLines)
{
    frmSQL window(suite, scripts);
    window.load();
    button(window, "&OK").click();
    EXPECT_EQ(lastMessage(), "Please Add Script Name");
    window.name("up");
    window.formula(" \r\n");
    button(window, "&OK").click();
    EXPECT_EQ(lastMessage(), "Please Add Script");
    EXPECT_FALSE(window.OKClicked);
    window.formula("Price   >  5\r\nPrice < 9");
    button(window, "&OK").click();
    EXPECT_TRUE(window.OKClicked);
    EXPECT_EQ(window.formula(), "Price > 5\r\nPrice < 9");
}

}
