// The chart's window and the stock list, with real clicks and keys.

#include <QMenu>

#include "barchart/test/Charts.h"
#include "barchart/windows/Headline.h"
#include "barchart/windows/frmStockList.h"
#include "barchart/windows/frmWendle3.h"
#include "platform/desktop/Clipboard.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "platform/text/Numbers.h"
#include "shared/alerts/Alerts.h"
#include "shared/windows/alerts/frmAlert.h"
#include "testing/Recorder.h"
#include "testing/WindowDriver.h"

namespace barchart {

using testing::HasSubstr;

namespace {

struct Windows : testing::Test, Charts, WindowDriver {
    explicit Windows(const char* at = "10:30") : Charts(at) {}
    ~Windows() override
    {
        while (!desktop::loadedWindows().empty())
            desktop::loadedWindows().back()->unload();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }

    frmWendle3& show(const std::string& name, int interval, bool live = true)
    {
        finish(OpenChartWindow(program, name, interval));
        window = dynamic_cast<frmWendle3*>(&dialog(windowCaption(name, interval, live)));
        waitFor([&] { return !chart().isTicking(); });
        return *window;
    }
    Chart& chart() { return *window->chart(); }
    void pass(std::chrono::seconds time)
    {
        const std::shared_ptr<Chart> shown = window->chart(); // Another one may take its place.
        Charts::pass(*shown, time);
    }
    const Layout& layout() { return window->BarChart1->geometryOfChart(); }
    std::string message() { return window->statusBar().text(frmWendle3::message); }
    void choose(std::string_view entry)
    {
        if (QWidget* menu = QApplication::activePopupWidget())
            menu->close();
        window->menus()(entry).click();
    }

    static QPoint inPixels(Point point) { return {desktop::pixels(point.x), desktop::pixels(point.y)}; }
    static Point middle(const Box& box) { return {box.left + box.width / 2, box.top + box.height / 2}; }
    Point at(int bar, double price) { return {layout().x(bar), layout().PriceToY(price)}; }
    void clickAt(Point point) { QTest::mouseClick(window->BarChart1, Qt::LeftButton, {}, inPixels(point)); }
    void moveTo(Point point)
    {
        QMouseEvent move(QEvent::MouseMove, inPixels(point), inPixels(point), Qt::NoButton, {}, {});
        QCoreApplication::sendEvent(window->BarChart1, &move);
    }
    void saveAlert(const char* message)
    {
        auto& form = dynamic_cast<frmAlert&>(dialog("New Alert - ACC"));
        form.txtMessage->setEditText(QString::fromUtf8(message));
        click(form, "Save");
    }

    frmStockList& openList(int type)
    {
        choose("mnuList" + std::to_string(type));
        return dynamic_cast<frmStockList&>(dialog(program.stockList->caption()));
    }
    bool shows(frmStockList& list, const std::string& caption)
    {
        return waitFor([&] {
            frmWendle3* shown = list.chartWindow();
            return shown && shown->isVisible() && shown->caption().starts_with(caption);
        });
    }

    frmWendle3* window = nullptr;
    Recorder recorder{suite, {suite.config.BrackmoorExe(), suite.config.WendleExe()}};
};

}

TEST_F(Windows, TheCommandOpensOneWindowAndAFailureIsToldOnce)
{
    const auto serve = [&](const char* command) {
        return events::runToEnd(
            start::serve(sibling, wendle, Common::ScrambleText(command, suite.config.commandKey())));
    };
    serve("BAR|UNKNOWN|100");
    EXPECT_EQ(screen.boxes.size(), 1u);
    EXPECT_TRUE(desktop::loadedWindows().empty());

    server.fail("/190/log123.php", server::Fault::status(500));
    EXPECT_TRUE(serve("BAR|ACC|5"));
    window = dynamic_cast<frmWendle3*>(&dialog("ACC - 5MIN WENDLE - LIVE - Brackmoor"));
    EXPECT_EQ(screen.boxes.size(), 1u);
    EXPECT_EQ(window->statusBar().text(frmWendle3::intervalName), "5MIN");
    EXPECT_TRUE(window->menus().find("mnurClickPELMAR"));
    EXPECT_FALSE(window->menus().find("mnurClickSCREENER"));
    choose("mnuBarDefault");
    EXPECT_EQ(recorder.next(), "wendle ~BAR|ACC|2");

    press(*window, Qt::Key_Escape);
    EXPECT_EQ(message(), "Press Esc again you exit");
    clock.advance(3s);
    press(*window, Qt::Key_Escape);
    EXPECT_TRUE(window->isLoaded());
    press(*window, Qt::Key_Escape);
    EXPECT_TRUE(desktop::loadedWindows().empty());
}

TEST_F(Windows, TicksReachTheHeadlineAndTheHoveredBarIsTheOneTraded)
{
    show("ACC", 5);
    pass(70s);
    EXPECT_EQ(window->headline->content().price, "ACC - " + text::fixed(chart().bars().back().close, 2));
    EXPECT_EQ(window->headline->content().signals, signalsOf(chart().record()));

    const Bar bar = chart().bars()[20];
    moveTo(at(20, bar.close));
    EXPECT_EQ(message(), readout(bar, 5));
    choose("mnurClickSELL");
    EXPECT_EQ(recorder.next(), "Brackmoor SELL|ACC|" + text::fromNumber(bar.low) + "|");

    suite.config.AdminUser = true;
    press(*window, Qt::Key_F1);
    press(*window, Qt::Key_R);
    EXPECT_EQ(desktop::copiedText(), "10:31AM:  BUY  ACC");
}

TEST_F(Windows, OfAPastDayTheySaySoAndTakeNoMorePrices)
{
    const struct {
        Moment openedAt;
        int interval;
        bool live;
    } cases[] = {{text::moment(2025, 6, 11, 10, 30), 100, true},
                 {text::moment(2025, 6, 11, 10, 30), 5, true},
                 {text::moment(2025, 6, 11, 16, 0), 5, false}};
    for (const auto& row : cases) {
        SCOPED_TRACE(text::format(row.openedAt, "hh:mm ") + std::to_string(row.interval));
        clock.set(row.openedAt);
        server.setTime(row.openedAt);
        events::runToEnd(suite.config.SyncServerTime());
        show("ACC", row.interval, row.live);
        const std::vector<Bar> before = chart().bars();

        // Asleep until the next morning.
        server.setTime(server.now() + 24h);
        clock.set(clock.now() + 24h);
        pass(21s);
        EXPECT_TRUE(waitFor([&] { return message().starts_with("Old prices: this window is of 11-06."); }));
        EXPECT_EQ(window->caption(), windowCaption("ACC", row.interval, false));
        EXPECT_EQ(chart().bars(), before);
        choose("mnuList0");
        EXPECT_FALSE(program.stockList) << "It would show the new day's figures under the old date";
        window->unload();
    }
}

struct BeforeTheFiles : Windows {
    BeforeTheFiles() : Windows("08:50")
    {
        announce(today - 1);
        suite.config.GetIniSettings();
    }
    /// As the main program does, once it has that day's files.
    void announce(std::int64_t day) { files::writeIni(iniFile(), "Settings", "Files123Date", std::to_string(day)); }

    const std::int64_t today = suite.config.Files123Date;
};

TEST_F(BeforeTheFiles, AChartGoesOnWithThemAsItsUserLeftIt)
{
    show("ACC", 5, false);
    press(*window, Qt::Key_Equal);
    press(*window, Qt::Key_X, Qt::ControlModifier);
    const Scale scale = chart().scale();
    pass(21min);
    EXPECT_THAT(message(), testing::StartsWith("Old prices: this window is of 10-06."));

    announce(today);
    pass(21s);
    EXPECT_TRUE(waitFor([&] { return window->caption() == windowCaption("ACC", 5, true); }));
    EXPECT_EQ(chart().scale().dMaxPrice, scale.dMaxPrice);
    EXPECT_TRUE(chart().hidesIndicatorLines());
    pass(6min);
    EXPECT_EQ(text::format(chart().bars().back().time, "dd.mm hh:mm"), "11.06 09:20");
}

TEST_F(BeforeTheFiles, ADailyChartKeepsYesterdayUntilItsFileHasIt)
{
    show("ACC", interval::daily, false);
    const std::vector<Bar> before = chart().bars();
    const std::string path = priceFile("ACC", interval::daily);
    const std::vector<std::string> rows = files::lines(path, files::EmptyLines::skip);
    files::replaceLines(path, {rows.begin() + 1, rows.end()}); // as the evening left it
    server.fail("/190/getoxa123.php", server::Fault::status(500));
    hurries = true;

    announce(today);
    pass(30min);
    EXPECT_EQ(chart().bars(), before);
    EXPECT_THAT(message(), testing::StartsWith("Old prices: this window is of 10-06."));

    server.heal();
    pass(2min);
    EXPECT_TRUE(waitFor([&] {
        clock.advance(1s);
        return window->caption() == windowCaption("ACC", interval::daily, true);
    }));
    pass(1min);
    ASSERT_GT(chart().bars().size(), 2u);
    EXPECT_EQ(text::format(chart().bars().back().time, "dd.mm"), "11.06");
    EXPECT_EQ(chart().bars().end()[-2], before.back());
}

TEST_F(Windows, DrawnLinesAreAtTheirBarsAfterReopening)
{
    for (int interval : {5, 200}) {
        SCOPED_TRACE(interval);
        show("ACC", interval);
        const int last = int(chart().bars().size()) - 1;
        const double top = chart().scale().dMaxPrice;
        const double centre = (top + chart().scale().dMinPrice) / 2;
        clickAt({layout().x(last), layout().frame.top + 15});
        EXPECT_TRUE(QApplication::activePopupWidget());
        choose("mnuPrintLine");
        clickAt({layout().x(30), layout().frame.bottom() - 30});
        choose("mnuPrintTrendLine");
        moveTo(at(50, top));
        clickAt(at(60, centre));
        // Taken up by its end, and put down further on.
        clickAt(middle(*layout().place(chart().lines()[1]).otherHandle));
        EXPECT_TRUE(window->BarChart1->isDrawing());
        clickAt(at(90, centre));
        window->unload();

        show("ACC", interval);
        ASSERT_EQ(chart().lines().size(), 2u);
        const DrawnLine horizontal = chart().lines()[0];
        const Segment trend = *layout().place(chart().lines()[1]).segment;
        EXPECT_EQ(chart().barOf(horizontal.key), last);
        EXPECT_TRUE(horizontal.atHigh);
        EXPECT_NEAR(trend.from.x, layout().x(30), 1);
        EXPECT_NEAR(trend.from.y, layout().PriceToY(chart().bars()[30].low), 1);
        EXPECT_NEAR(trend.to.x, layout().x(90), 15);
        EXPECT_NEAR(trend.to.y, layout().PriceToY(centre), 15);

        // A new layout drops a line that is being moved, and leaves the saved one.
        clickAt(trend.to);
        press(*window, Qt::Key_R);
        EXPECT_FALSE(window->BarChart1->isDrawing());
        clickAt(middle(*layout().place(horizontal).deleteHandle));
        ASSERT_EQ(chart().lines().size(), 1u);
        EXPECT_EQ(chart().lines()[0].kind, DrawnLine::Kind::trend);
        window->unload();
    }
}

TEST_F(Windows, AnAlertIsAddedOnlyOnceTheMainProgramSaysSo)
{
    show("ACC", 100);
    Alerts alerts(suite, scripts);
    alerts.LoadAlerts(false);
    const Bar bar = chart().bars()[100];
    const DrawnLine line{DrawnLine::Kind::horizontal, barKey(bar.time, 100), true};
    chart().addLine(line);
    const std::size_t levels = chart().levels().size();

    clickAt(middle(*layout().place(line).otherHandle));
    saveAlert("it's a|b");
    EXPECT_EQ(recorder.next(), "Brackmoor ADDALERT|ACC|" + text::fromNumber(bar.high) + "|it's a b|20255");
    chart().Live(false);
    alerts.AddAlert("ACC", 1, "", 20255); // The confirmation of another one.
    clock.advance(31s);
    ASSERT_EQ(screen.boxes.size(), 1u);
    EXPECT_THAT(screen.boxes[0].text, HasSubstr("not confirmed"));
    EXPECT_THAT(message(), testing::Not(HasSubstr("Successfully")));

    clickAt(middle(layout().scaleLabels[3].box));
    const std::string program = suite.config.BrackmoorExe();
    std::filesystem::rename(program, program + ".off");
    saveAlert("typed");
    EXPECT_EQ(screen.boxes.size(), 2u);
    std::filesystem::rename(program + ".off", program);
    click(dialog("New Alert - ACC"), "Save"); // It has stayed open.
    EXPECT_THAT(recorder.next(), HasSubstr("|typed|"));
    alerts.AddAlert("ACC", chart().grid()[3], "", 20255);
    clock.advance(1s);
    EXPECT_EQ(message(), "Alert Added Successfully !!!");
    clock.advance(5s);
    EXPECT_EQ(message(), "Click a bar to draw a line, a price to set an alert");
    EXPECT_EQ(chart().levels().size(), levels + 1);
    EXPECT_EQ(suite.common.ReadIniValue("cAlert", "Settings"), "0");
}

TEST_F(Windows, AnAlertOfTheMainProgramIsALineAndIsDeletedByItsExactPrice)
{
    show("ACC", 100);
    Alerts alerts(suite, scripts);
    alerts.LoadAlerts(false);
    alerts.AddAlert("ACC", 1400.125, "", 0);
    choose("mnuRefreshAlerts");
    const auto find = [&] { return std::ranges::find(chart().levels(), Level::Kind::alert, &Level::kind); };
    ASSERT_NE(find(), chart().levels().end());

    clickAt(middle(layout().levelLabels[std::size_t(find() - chart().levels().begin())].box));
    EXPECT_EQ(recorder.next(), "Brackmoor DELETEALERT|ACC|1400.125|0|0");
    EXPECT_EQ(find(), chart().levels().end());

    choose("mnuRefreshAlerts"); // It is still in the file.
    choose("mnuDeleteAllAlerts");
    EXPECT_EQ(recorder.next(), "Brackmoor DELETEALLALERT|ACC|0|0|0");
    EXPECT_NE(find(), chart().levels().end());
    alerts.DeleteAllAlert("ACC");
    clock.advance(1s);
    EXPECT_EQ(find(), chart().levels().end());
}

TEST_F(Windows, TheStockListWalksThroughChartsAndLeavesTheLastOne)
{
    show("ACC", 100);
    openList(2);
    frmStockList& list = openList(0);
    EXPECT_EQ(list.caption(), "DAILY WENDLE");
    EXPECT_EQ(list.lb->count(), scripts.Count());
    EXPECT_TRUE(window->isLoaded());

    press(list, Qt::Key_Down);
    shows(list, "SBIN - DAILY");
    waitFor([&] { return files::exists(priceFile("RELIANCE", 100)); }); // opened ahead
    press(list, Qt::Key_Up);
    EXPECT_THAT(window->caption(), HasSubstr("ACC - DAILY"));

    press(list, Qt::Key_Return);
    auto& intervals = dynamic_cast<frmStockList&>(dialog("ACC"));
    press(intervals, Qt::Key_Down);
    press(intervals, Qt::Key_Down);
    shows(intervals, "ACC - 15MIN");
    intervals.unload();
    EXPECT_TRUE(list.isEnabled());

    list.unload();
    EXPECT_THAT(desktop::loadedWindows(), testing::ElementsAre(window));
    EXPECT_FALSE(window->InList);
    server.clearLog();
    pass(20s);
    EXPECT_GE(server.count("/public/summary/ACC.NS"), 1);
}

TEST_F(Windows, TheStockListShowsAStockWithoutPricesAsAnEmptyChart)
{
    for (const int interval : {5, 100}) {
        SCOPED_TRACE(interval);
        show("ACC", interval);
        frmStockList& list = openList(0);
        while (list.lb->current()->text() != server::names::neverTraded)
            press(list, Qt::Key_Down);
        EXPECT_TRUE(shows(list, std::string(server::names::neverTraded)));
        EXPECT_EQ(message(), "This stock has no prices yet");
        EXPECT_TRUE(screen.boxes.empty());
        press(list, Qt::Key_Down);
        EXPECT_TRUE(shows(list, list.lb->current()->text()));
        list.unload();
        window->unload();
    }
}

TEST_F(Windows, LoadingAllChartsPassesOverOneThatFailsAndOnlyThreeStayLive)
{
    show("ACC", 100);
    frmStockList& list = openList(0);
    server.fail("/190/getoxa123.php?name=SBIN", server::Fault::errorPage());
    press(list, Qt::Key_F5);
    waitFor([&] { return screen.boxes.size() == 2; });
    EXPECT_EQ(screen.boxes[1].text, "1 of the charts could not be opened.");
    shows(list, list.lb->row(list.lb->count() - 1).text());

    server.clearLog();
    pass(21s);
    std::set<std::string> asked;
    for (const server::Request& request : server.requests()) {
        if (request.path.starts_with("/public/summary/"))
            asked.insert(request.path);
    }
    EXPECT_THAT(asked.size(), testing::AllOf(testing::Ge(1u), testing::Le(3u)));
}

TEST_F(Windows, LoadingAllChartsEndsWithADeadNetwork)
{
    show("ACC", 5);
    frmStockList& list = openList(0);
    const std::string bars = files::read(dfile(suite, "ACC").FilePath(5));
    for (const Script& stock : scripts) // They open on these, and learn only then that nobody answers.
        files::replace(dfile(suite, stock.iName).FilePath(5), bars);
    server.stop();
    press(list, Qt::Key_F5);
    EXPECT_TRUE(waitFor([&] {
        clock.advance(1s);
        return screen.boxes.size() == 2;
    }));
    EXPECT_EQ(screen.boxes.back().text, "The server doesn't answer. The other charts were not loaded.");
}

}
