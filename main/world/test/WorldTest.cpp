#include <gmock/gmock.h>

#include "main/test/MainWindowTest.h"
#include "main/world/frmWorld.h"
#include "server/market/World.h"

using namespace std::chrono_literals;
using testing::StartsWith;

namespace {

struct WorldTest : MainWindowTest {
    WorldTest()
    {
        open();
        program.refresh.RefreshInterval(0);
    }

    void openWorld()
    {
        clickMenu("mnudailyWorld");
        world = &static_cast<frmWorld&>(dialog("Brackmoor - Global"));
        list = world->findChild<desktop::ListView*>();
        settle();
    }
    void settle()
    {
        waitFor([&] { return !world->busy(); });
    }
    std::string cell(std::string_view symbol, std::string_view column) const
    {
        return list->find(symbol)->text(list->column(column));
    }
    std::string priceInJapan() const
    {
        return text::format(server::worldQuote(server::worldIndices()[0], server.now()).price,
                            text::Pattern::decimals2);
    }

    frmWorld* world = nullptr;
    desktop::ListView* list = nullptr;
};

TEST_F(WorldTest, ItShowsItsQuotesEveryMinuteAndClosesAlone)
{
    openWorld();
    EXPECT_EQ(cell("^N225", "Index"), "Japan");
    const std::string first = priceInJapan();
    EXPECT_EQ(cell("^N225", "Price"), first);
    EXPECT_EQ(cell("^NIFTY", "Change%"), lv->find("^NIFTY")->text(lv->column("Change%")));
    EXPECT_EQ(server.count("/public/finance?NIFTY"), 0);
    EXPECT_EQ(world->statusBar().text(1), "last refreshed 10:30:00");

    server.setTime("10:31");
    clock.advance(1min);
    settle();
    EXPECT_EQ(cell("^N225", "Price"), priceInJapan());
    EXPECT_NE(priceInJapan(), first);

    server.fail("/public/finance?TOKYO", server::Fault::errorPage());
    press(*world, Qt::Key_Space);
    settle();
    EXPECT_EQ(world->statusBar().text(1), "last refreshed 10:31:00, 1 failed") << "It has an older quote.";
    server.fail("/public/finance", server::Fault::errorPage());
    press(*world, Qt::Key_Space);
    settle();
    EXPECT_EQ(world->statusBar().text(1), "quotes are not available...");
    EXPECT_EQ(cell("^N225", "Price"), priceInJapan());

    server.heal();
    clock.advance(2min);
    settle();
    EXPECT_EQ(world->statusBar().text(1), "last refreshed 10:33:00. ^NIFTY: Old prices: none since 10:30");

    clickMenu("mnudailyWorld");
    EXPECT_EQ(shown().size(), 2u);
    world->RefreshSheet();
    world->close();
    waitFor([&] { return shown().size() == 1; });
    EXPECT_TRUE(window->isVisible());
}

TEST_F(WorldTest, AtTheWeekendItRefreshesOnce)
{
    suite.config.ServerTime += 72 * 60;
    openWorld();
    EXPECT_TRUE(world->menus()("mnuStop").checked());
    EXPECT_EQ(cell("^N225", "Price"), priceInJapan());
}

TEST_F(WorldTest, TheFilesCellsStandUntilAQuoteComes)
{
    files::replace(suite.config.WorldFile(),
                   "A,First,1234.50,Sell,-0.35%,0.35%,Buy,7,8,too many\r\n\r\n,,\r\nA,Again\r\nB\r\n");
    server.fail("/public/finance", server::Fault::empty());
    openWorld();
    ASSERT_EQ(list->count(), 3);
    EXPECT_EQ(cell("A", "Index") + cell("A", "Price") + list->row(1).text(1), "First1234.50");
    const GridColors colors;
    for (auto [column, color] :
         {std::pair{3, colors.RedColor}, {4, colors.RedColor}, {5, colors.GreenColor}, {6, colors.GreenColor}})
        EXPECT_EQ(list->row(0).color(column), color) << column;
}

TEST_F(WorldTest, ABadDownloadDoesNotStay)
{
    for (const server::Fault& fault : {server::Fault::empty(), server::Fault::errorPage()}) {
        server.fail("/190/in/dWorld.txt", fault, 1);
        screen.boxes.clear();
        openWorld();
        EXPECT_THAT(screen.boxes.at(0).text, StartsWith("File not found."));
        EXPECT_TRUE(files::list(folder / "fire", "dworld*").empty());
    }
    openWorld();
    EXPECT_GT(list->count(), 10);
}

}
