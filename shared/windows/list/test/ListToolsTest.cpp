// Header clicks, keys and the stock menus.

#include <QTest>

#include "platform/desktop/Clipboard.h"
#include "platform/files/Files.h"
#include "shared/settings/windows/Look.h"
#include "shared/windows/list/test/ListWindow.h"

using namespace std::chrono_literals;
using ListToolsTest = ListWindow;

TEST_F(ListToolsTest, EachHeaderRuleHasItsOrders)
{
    const struct {
        HeaderRule rule;
        const char* clicks; // "+" ascending, "-" descending; "wait" lets eleven seconds pass
    } cases[] = {
        {HeaderRule::toggle, "Price- Price+ Name- wait Call+ Change%-"},
        {HeaderRule::descendingFirst, "Name+ Name- Price- wait Price+ Call- Change%- Name+"},
        {HeaderRule::figuresDescending, "Call+ Call- Price- wait Price+ Change%- Name+"},
        {HeaderRule::tenSeconds, "Name+ Name- Change%- Change%+ Change%- wait Change%- Price- wait Price- Price+ "
                                 "Name+ wait Name- Call+ Call-"},
    };
    for (const auto& [rule, clicks] : cases) {
        frmStocks window(suite, actions, rule);
        std::string seen;
        for (std::string_view click : text::split(clicks, " ")) {
            clock.advance(click == "wait" ? 11s : 4s);
            if (click != "wait") {
                click.remove_suffix(1);
                window.lv->onHeaderClick(window.lv->column(click));
            }
            const bool up = window.lv->sortOrder() == desktop::SortOrder::ascending;
            seen += std::string(click) + (click == "wait" ? " " : up ? "+ " : "- ");
        }
        EXPECT_EQ(text::trim(seen), clicks);
    }
}

TEST_F(ListToolsTest, LargePricesAndLossesSortBySizeAndEmptyCellsStandLast)
{
    frmStocks window(suite, actions, HeaderRule::descendingFirst);
    const std::pair<const char*, const char*> clicks[] = {
        {"Price", "MRF ACC M&M"}, {"Change%", "ACC M&M MRF"}, {"Call", "MRF M&M ACC"}, {"Call", "M&M MRF ACC"}};
    for (auto [key, expected] : clicks) {
        window.lv->onHeaderClick(window.lv->column(key));
        EXPECT_EQ(window.names(), expected) << key;
    }
}

TEST_F(ListToolsTest, MenusAndKeysActOnTheCurrentStock)
{
    std::vector<std::string> done;
    auto note = [](std::vector<std::string>* notes, std::string tag, std::string name) -> Task<void> {
        notes->push_back(tag + " " + name);
        co_return;
    };
    for (const std::string& tag : {std::string("BUY"), {"B2"}, {"EW"}, {"DMAOXA"}, StockActions::barTag(300)})
        actions.set(tag, std::bind_front(note, &done, tag));
    frmStocks window(suite, actions);
    window.lv->onDoubleClick = [&](desktop::ListRow& row, int) { done.push_back("open " + row.text()); };
    window.setCaption("Stocks");
    window.show();
    dialog("Stocks");
    window.lv->setCurrent(*window.lv->find("M&M"));

    press(window, Qt::Key_B, Qt::ControlModifier); // Minute bars need their source.
    EXPECT_FALSE(window.menus()("mnurClickE15").enabled());
    suite.config.useYahoo = true;
    press(window, Qt::Key_B, Qt::ControlModifier);
    press(window, Qt::Key_Return);
    for (const char* entry : {"mnurClickBUY", "mnuExcel200", "mnuExcel1000", "mnuBar300"})
        window.menus()(entry).click();
    EXPECT_THAT(done, testing::ElementsAre("B2 M&M", "open M&M", "BUY M&M", "EW M&M", "DMAOXA M&M",
                                           StockActions::barTag(300) + " M&M"));
    press(window, Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(desktop::copiedText(), "M&M");

    done.clear();
    window.lv->clear();
    press(window, Qt::Key_Return);
    window.menus()("mnurClickBUY").click();
    window.lv->onHeaderClick(1);
    EXPECT_THAT(done, testing::IsEmpty());
}

TEST_F(ListToolsTest, AnOpenListFollowsEachThemeThatAnotherProgramStores)
{
    files::remove(suite.config.ColorsIniFile()); // as before the first start
    Look look(suite);
    frmStocks window(suite, actions);
    int told = 0;
    window.tools.onColorsChanged = [&] { ++told; };
    for (const auto [back, red] : {std::pair{desktop::black, 0x4080ff}, {desktop::white, 0x0000a0}}) {
        ColorSettings theme;
        theme.colors.BackColor = back;
        theme.colors.RedColor = red;
        WriteColorSettings(suite, "frmGoogle", theme);
        ASSERT_TRUE(QTest::qWaitFor([&] { return isLookDark() == (back == desktop::black); }, 30000));
        EXPECT_EQ(told, 0) << "another window's colours";

        WriteColorSettings(suite, "frmStocks", theme);
        ASSERT_TRUE(QTest::qWaitFor([&] { return told > 0; }, 30000));
        EXPECT_EQ(std::exchange(told, 0), 1);
        EXPECT_EQ(window.lv->look().backColor, back);
        EXPECT_EQ(window.lv->find("MRF")->color(2), red);
    }
}
