#include "chartfeed/broker/Connecting.h"
#include "chartfeed/test/Fixture.h"
#include "chartfeed/windows/frmSelectList.h"

namespace {

using testing::ElementsAre;
using testing::StartsWith;

TEST_F(FeedProgram, ItWritesTheFormatsAndLeavesAShownChartingProgramAlone)
{
    EXPECT_EQ(open("#Feeding").caption(), "AmiBroker Feed - Brackmoor");
    EXPECT_EQ(status(), "Market is Running...");
    EXPECT_EQ(files::read(folder / "fox/hollet3.format"),
              "# Format definition file generated automatically\r\n# by Brackmoor AmriBroker ASCII Import Wizard\r\n"
              "$FORMAT Ticker,Date_YMD,Time,Close\r\n$SKIPLINES 1\r\n$SEPARATOR ,\r\n$CONT 1\r\n$GROUP 1\r\n"
              "$AUTOADD 1\r\n$DEBUG 1\r\n");
    EXPECT_FALSE(window->menus()("mnurClickAAN").enabled());
    EXPECT_TRUE(runToEnd(AB().Visible()));

    runToEnd(AB().Open("ACC"));
    runToEnd(CreateBroker(session(), nullptr));
    runToEnd(AB().restart(folder / "fox/broker"));
    EXPECT_EQ(runToEnd(AB().ActiveDocument()), "ACC") << "the same process";
}

TEST_F(FeedProgram, EachWindowHasItsHelpPage)
{
    for (const Kind& kind : {frmhollet, frmfennick3, frmfennickDay})
        EXPECT_THAT(runToEnd(suite.request.GetText(config.WebUrl().append(kind.helpPage), "", 10)),
                    testing::HasSubstr("Feed Help"));
}

TEST_F(FeedProgram, WithoutAChartingProgramItOffersTheDownload)
{
    files::remove(folder / "fox/broker");
    screen.answer = false;
    open("#Feeding2", "~");
    EXPECT_THAT(screen.boxes.at(0).text, StartsWith("AmiBroker not found in system..."));
    EXPECT_EQ(status(), "Please add Stocks using Add Stocks Button");
    for (const char* caption : {"Start Feeding Only Active", "Backfill && Start Feed All", "Open In Amibroker"})
        EXPECT_FALSE(button(*window, caption).isEnabled()) << caption;
}

TEST_F(FeedProgram, TheSnapshotListIsEditedAndKept)
{
    const auto saved = [&] { return files::read(config.fennickListFile()); };
    open("#Feeding2", "~SBIN~GONE~acc~M&M~");
    EXPECT_THAT(window->lv->names(), ElementsAre("M&M", "SBIN"));

    window->menus()("mnuAddSelected").click();
    auto& picker = dynamic_cast<frmSelectList&>(*desktop::loadedWindows().back());
    EXPECT_FALSE(picker.lv->find("SBIN"));
    for (const char* name : {"RELIANCE", "ACC", "RELIANCE"})
        picker.lv->onClick(picker.lv->find(name), 0);
    click(picker, "&OK");
    settle();
    EXPECT_EQ(saved(), "~M&M~SBIN~ACC~\r\n");

    window->lv->onClick(window->lv->find("SBIN"), 0);
    choose("mnuRemoveOnlySelected");
    EXPECT_EQ(saved(), "~M&M~ACC~\r\n");

    push("Start Feeding Only Active");
    choose("mnuRemoveAllStocks");
    EXPECT_EQ(screen.boxes.back().text, "Please stop the feed and try again");
    push("Stop Feeding Only Active");
    choose("mnuRemoveAllStocks");
    EXPECT_EQ(saved(), "~\r\n");
}

TEST_F(FeedProgram, TrySnapFeedHandsOverAndARunningFeedAsksBeforeItCloses)
{
    const desktop::WindowRef<frmFeed> first = &open("#Feeding");
    click(*window, "Try SnapFeed");
    waitFor([&] { return status() == "Closing..."; });
    clock.advance(1s);
    EXPECT_FALSE(first);
    const desktop::WindowRef<frmFeed> second = window = &dynamic_cast<frmFeed&>(*desktop::loadedWindows().back());
    EXPECT_EQ(window->caption(), "AmiBroker Snapfeed - Brackmoor");

    push("Backfill && Start Feed All");
    screen.answer = false;
    push("E&xit");
    EXPECT_TRUE(session().cmdBackFillAll.running);
    screen.answer = true;
    push("E&xit");
    clock.advance(2s);
    EXPECT_FALSE(second);
}

// As when the window that hands over goes meanwhile. Unseen, this one would keep any later feed from starting.
TEST_F(FeedProgram, AWindowWhoseOpeningIsGivenUpDoesNotStayUnseen)
{
    events::Tasks owner;
    owner.start(frmFeed::open(sibling, frmfennick3));
    ASSERT_EQ(desktop::loadedWindows().size(), 1);
    const desktop::WindowRef<desktop::Window> unseen = desktop::loadedWindows().back();
    owner.stop();
    EXPECT_FALSE(unseen);
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

TEST_F(AfterTheClose, TheAdjustmentChangesThreeFiguresOfTodaysBars)
{
    open("#Feeding2");
    EXPECT_FALSE(button(*window, "Start Feeding Only Active").isEnabled());
    store("ACC,2025/06/11,09:16,5,9,4,5,1\nACC,2025/06/11,09:17,5,6,3,5,1\nACC,2025/06/11,09:18,5,6,4,5,1\n"
          "M&M,2025/06/11,09:16,5,6,4,5,1\nRELIANCE,2025/06/10,15:30,5,6,4,5,1\nNIRVANA,2025/06/11,09:16,5,6,4,5,1\n"
          "OTHER,2025/06/11,09:16,5,6,4,5,1");
    runToEnd(AB().RemoveQuotation("M&M", bars("M&M").back()));
    choose("mnuUpdateClosePrice");
    EXPECT_EQ(status(), "Adjusted High, Low & Close Prices...");
    const server::Quote day = quote("ACC");
    EXPECT_EQ(stored("ACC"), "11 09:16,5," + text::fromNumber(day.high) + ",4,5,1 11 09:17,5,6," +
                                 text::fromNumber(day.low) + ",5,1 11 09:18,5,6,4," + text::fromNumber(day.price) +
                                 ",1 ");
    EXPECT_EQ(stored("RELIANCE"), "10 15:30,5,6,4,5,1 ");
    EXPECT_EQ(stored("OTHER"), "11 09:16,5,6,4,5,1 ");
    EXPECT_EQ(stored("NIRVANA"), "11 09:16,5,6,4,5,1 ") << "its price is yesterday's";
}

TEST_F(AfterTheClose, ABackfillWithoutQuotesLeavesTheLastCloseAlone)
{
    open("#Feeding2", "~ACC~");
    store("ACC,2025/06/11,15:30,5,6,4,5,1");
    scripts.Item("ACC").dHigh = scripts.Item("ACC").Price = 7; // as saved at noon
    for (const char* page : {"/190/feed1.php", "/190/feed2.php", "/190/feed3.php"})
        server.fail(page, server::Fault::errorPage());
    push("Backfill All");
    EXPECT_EQ(stored("ACC"), "11 15:30,5,6,4,5,1 ");
    server.heal();
    pass(10s);
    push("Backfill All");
    EXPECT_EQ(bars("ACC").back().iclose, quote("ACC").price);
}

TEST_F(AfterTheClose, TheDayWindowDeletesUnderItsOwnTickers)
{
    open("#Feeding3");
    const char* names[] = {"ACC", "ACC - D", "SBIN - D", "OTHER - D"};
    for (const std::string name : names)
        for (const char* day : {"06", "09", "10"})
            store(name + ",2025/06/" + day + ",00:00,5,6,4,5,1");
    const auto counts = [&] {
        std::string result;
        for (const char* name : names)
            result += std::to_string(bars(name, 0).size());
        return result;
    };
    select("ACC");
    choose("mnuDeleteLastCandleStock");
    EXPECT_EQ(counts(), "3233");
    choose("mnuRemoveLastCancle");
    EXPECT_EQ(counts(), "3123");
    EXPECT_EQ(stored("ACC - D"), "06 00:00,5,6,4,5,1 ");
    choose("mnuDeleteStock");
    EXPECT_EQ(counts(), "3023");
    choose("mnuDeleteStock");
    EXPECT_EQ(screen.boxes.back().text, "ACC failed to remove in AmiBroker. Please try again");
}

}
