#include <filesystem>

#include "main/formulas/FormulaTools.h"
#include "main/test/MainWindowTest.h"
#include "main/tradebook/frmTrade.h"
#include "main/tradebook/frmTradeBook.h"
#include "main/views/test/Columns.h"
#include "platform/desktop/Menu.h"
#include "shared/settings/windows/ColorSettings.h"
#include "shared/settings/windows/Look.h"

using namespace std::chrono_literals;
using Field = TradeBookLine::Field;
using desktop::qt;

namespace {

struct TradeWindowsTest : MainWindowTest {
    TradeWindowsTest()
    {
        open();
        stock = window->selected();
    }

    static frmTrade& entry() { return dynamic_cast<frmTrade&>(dialog("Brackmoor - Trade")); }
    static void confirm(frmTrade& trade)
    {
        click(trade, "&OK");
        QTest::qWait(1);
    }
    std::vector<TradeBookLine> stored(Trades which) { return TradeFile(suite.config, which).load(); }
    void store(std::string name)
    {
        appendTrade(suite, Trades::open,
                    *TradeBookLine::read(name + "|BUY|100|100|110|||1500||-3000|||30|0|why|2025-06-01"));
    }
    void openBook()
    {
        clickMenu("mnutradebookOpen");
        book = &dynamic_cast<frmTradeBook&>(dialog("Brackmoor tradebook - Open Positions"));
        list = book->findChild<desktop::ListView*>();
    }
    void choose(std::string_view name)
    {
        book->menus()(name).click();
        QTest::qWait(1);
    }
    std::string lastBox() const { return screen.boxes.empty() ? "" : screen.boxes.back().text; }

    Script* stock = nullptr;
    frmTradeBook* book = nullptr;
    desktop::ListView* list = nullptr;
};

}

TEST_F(TradeWindowsTest, F1RecordsABuyOfTheSelectedStock)
{
    suite.config.LogLevel = 3;
    suite.common.WriteIniValue("maxTradeGain", "50000.5", "Settings");
    press(Qt::Key_F1);
    frmTrade& trade = entry();
    EXPECT_TRUE(waitFor([&] { return trade.txtTargetGain->hasFocus(); }));
    EXPECT_EQ(desktop::utf8(trade.txtTargetGain->selectedText()), "50000");
    trade.txtReason->setText(qt("why"));
    confirm(trade);

    const std::string price = text::format(stock->Price, text::Pattern::decimals2);
    ASSERT_EQ(stored(Trades::open).size(), 1u);
    EXPECT_EQ(stored(Trades::open)[0].plain(Field::Date), stock->iName + "|BUY|1|" + price + "|" + price +
                                                              "|||50000||-8000|||0|0|why|" +
                                                              text::format(clock.now(), "yyyy-mm-dd"));
    EXPECT_TRUE(waitFor([&] { return text::contains(text::join(server.logLines(), "\n"), "TradeBook"); }));
}

TEST_F(TradeWindowsTest, AnAdministratorBuysInThePortfolioProgram)
{
    suite.config.AdminUser = true;
    events::SystemClock real;
    programs::Programs portfolio(real, root(), "TUPKA");
    programs::Topic& topic = portfolio.serve("DDELink");
    clickMenu("mnutradebookBuy");
    EXPECT_EQ(events::runToEnd(topic.next()), "BUY|" + stock->iName + "|" + text::fromNumber(stock->Price));
    clickMenu("mnutradebookSell");
    EXPECT_EQ(desktop::utf8(entry().cboTrade->currentText()), "SELL");
}

TEST_F(TradeWindowsTest, ACommandForAnUnknownStockAsksForItsPriceAndTellsAFailedAppend)
{
    send("BUY|ELSE|abc|");
    EXPECT_TRUE(waitFor([&] { return screen.boxes.size() == 1; }));

    send("SELL|ELSE|1234.5|a hunch");
    frmTrade& trade = entry();
    trade.chkClosed->click();
    EXPECT_EQ(lastBox(), "Please enter correct Close price.");
    EXPECT_FALSE(trade.chkClosed->isChecked());
    EXPECT_TRUE(trade.txtClosePrice->hasFocus());
    EXPECT_EQ(desktop::utf8(trade.txtReason->text()), "a hunch");

    trade.txtClosePrice->setText(qt("1200"));
    files::makeFolder(folder / "fox/otradebook.db");
    confirm(trade);
    EXPECT_TRUE(lastBox().ends_with("The trade was not recorded.")) << lastBox();
}

TEST_F(TradeWindowsTest, AStockWithoutAPriceIsNotRecordedAsATotalLoss)
{
    send("BUY|SUPTA|50|");
    confirm(entry());
    EXPECT_EQ(lastBox(), "Please enter correct Close price.");
    EXPECT_TRUE(stored(Trades::open).empty());
}

TEST_F(TradeWindowsTest, ATrackerAndAViewEnterTradesAtTheirOwnPrices)
{
    auto sellIn = [&](std::string_view caption) {
        desktop::Window& from = dialog(caption);
        auto* rows = from.findChild<desktop::ListView*>();
        rows->setCurrent(*rows->find("ACC"));
        from.menus()("mnurClickSELL").click();
        confirm(entry());
        return stored(Trades::open).back().plain(Field::TradePrice);
    };
    program.refresh.stop();
    scripts.Item("ACC").Price = 2400.5;
    program.formulaTools.OpenCodeTracker("Price > 0", "All");
    EXPECT_EQ(sellIn("All - Code Tracker"), "ACC|SELL|1|2400.50");

    writeView(suite, 1, {"Target~Price + 100~#,##0.00~900"});
    clickMenu("mnuMiTupka");
    EXPECT_EQ(sellIn("TUPKA - View1 - Mine - Brackmoor"), "ACC|SELL|1|2500.50");
}

TEST_F(TradeWindowsTest, ANewTradeIsCheckedAndMayBeClosedAtOnce)
{
    openBook();
    choose("mnuNew");
    frmTrade& trade = entry();
    confirm(trade);
    EXPECT_EQ(lastBox(), "Please enter Script Name.");
    trade.txtName->setText(qt("ELSE"));
    confirm(trade);
    EXPECT_EQ(lastBox(), "Please Select Trade.");
    trade.cboTrade->setCurrentIndex(1);
    const std::tuple<QLineEdit*, std::string_view, std::string_view> faults[] = {
        {trade.txtQuantity, "ten", "Please enter correct Quantity."},
        {trade.txtQuantity, "0", "Please enter Quantity more than 0."},
        {trade.txtTradePrice, "12x", "Please enter correct Trade Price."},
        {trade.txtTargetStop, " ", "Please enter correct Target Stop Amount."},
        {trade.txtClosePrice, "", "Please enter correct Close price."},
    };
    for (const auto& [box, typed, message] : faults) {
        box->setText(qt(typed));
        confirm(trade);
        EXPECT_EQ(lastBox(), message);
        box->setText(qt("10"));
    }

    trade.txtQuantity->setText(qt("0"));
    desktop::Window message;
    start(message.showDialog(&trade));
    ASSERT_TRUE(QTest::qWaitForWindowActive(&message));
    message.hide();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&trade));
    QTest::qWait(1);
    EXPECT_EQ(trade.txtTargetGain->text(), u"100") << "It stays as it was before the message";
    trade.txtQuantity->setText(qt("10"));

    for (const bool sure : {false, true}) {
        screen.answer = sure;
        trade.chkClosed->click();
        EXPECT_EQ(trade.txtClosePrice->isEnabled(), !sure);
    }
    confirm(trade);
    EXPECT_EQ(list->count(), 0);
    choose("mnuMyClosedTrades");
    ASSERT_EQ(list->count(), 1);
    EXPECT_EQ(list->row(0).text(Field::Messages), "TRADE CLOSED");
    choose("mnuDelete");
    EXPECT_TRUE(stored(Trades::closed).empty());
}

TEST_F(TradeWindowsTest, AnEditFindsItsTradeAfterAnotherOneCameIn)
{
    store("FIRST");
    store("SECOND");
    openBook();
    list->setCurrent(list->row(1));
    choose("mnuEdit");
    frmTrade& edited = entry();
    store("THIRD");
    book->RefreshTradeBook();
    edited.txtQuantity->setText(qt("7"));
    confirm(edited);
    EXPECT_EQ(list->current()->text(Field::Quantity), "7");

    choose("mnuEdit");
    frmTrade& closed = entry();
    closed.chkClosed->click();
    confirm(closed);
    choose("mnuExit");
    ASSERT_EQ(stored(Trades::open).size(), 2u);
    EXPECT_EQ(stored(Trades::open)[1][Field::Name], "THIRD");
    EXPECT_EQ(stored(Trades::closed).at(0).plain(Field::Quantity), "SECOND|BUY|7");
    EXPECT_EQ(stored(Trades::closed).at(0)[Field::Date], "2025-06-01");
}

TEST_F(TradeWindowsTest, RefreshesKeepFiveSecondsApartAndTheFilterFollowsThePrices)
{
    program.refresh.stop();
    store(stock->iName);
    store("ELSE");
    stock->Price = 110;
    openBook();
    book->AddFreeScript(scripts.FormatScript("Price > 115 AND Name <> \"\""));
    book->ApplyFilter();
    const desktop::Color plain = list->row(0).color(0);

    stock->Price = 120;
    clock.advance(1500ms);
    press(Qt::Key_Space);
    EXPECT_EQ(book->statusBar().text(1), "refreshing in next 4 seconds...");
    EXPECT_EQ(list->row(0).text(Field::Gain), "937.00");
    clock.advance(3500ms);
    EXPECT_EQ(list->row(0).text(Field::Gain), "1934.00");
    EXPECT_EQ(list->row(0).text(Field::Messages), "TARGET PRICE HIT. PLEASE EXIT");
    EXPECT_EQ(list->row(0).color(0), GridColors().BlueColor);
    EXPECT_EQ(list->row(1).color(0), plain);

    choose("mnuAutoRefresh");
    stock->Price = 60;
    clock.advance(10s);
    EXPECT_EQ(list->row(0).text(Field::Messages), "STOP PRICE HIT. PLEASE EXIT");
    EXPECT_EQ(list->row(0).color(0), plain);
}

TEST_F(TradeWindowsTest, OpenedBeforeTheMarketItFollowsThePricesAndTellsTheirTime)
{
    program.refresh.stop();
    suite.config.RefreshON = false;
    store(stock->iName);
    openBook();

    suite.config.RefreshON = true;
    stock->Price = 120;
    clock.advance(10s);
    EXPECT_EQ(list->row(0).text(Field::Price), "120.00");
    EXPECT_EQ(book->statusBar().text(1), "Refreshed at 10:30");
    clock.advance(5min);
    EXPECT_EQ(book->statusBar().text(1), "Old prices: none since 10:30");
}

TEST_F(TradeWindowsTest, AThemeChangesNothingButColours)
{
    const Look look(suite);
    openBook();
    choose("mnuMyClosedTrades");
    ColorSettings theme;
    theme.colors.BackColor = desktop::rgb(1, 2, 3);
    WriteColorSettings(suite, "frmTradeBook", theme);
    ASSERT_TRUE(QTest::qWaitFor([&] { return list->look().backColor == theme.colors.BackColor; }, 30000));
    EXPECT_EQ(book->caption(), "Brackmoor tradebook - Closed Position");
}
