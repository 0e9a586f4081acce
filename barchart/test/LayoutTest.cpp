#include "barchart/drawing/Layout.h"

#include <cmath>

#include "barchart/test/Charts.h"
#include "shared/alerts/Alert.h"

namespace barchart {

namespace {

Surface surface(double width, double height, double dot = 15)
{
    return {width, height, dot, 195, [](std::string_view text) { return 90.0 * double(text.size()); }};
}

std::vector<std::string> days(int count)
{
    std::vector<std::string> rows;
    for (int day = count - 1; day >= 0; --day)
        rows.push_back(std::to_string(20000 + day) + (day == 0 ? ",150,200,100,150,1" : ",145,160,140,155,1"));
    return rows;
}

}

TEST(Layout, NoLabelCoversAnotherOrLeavesTheSurface)
{
    Charts charts("14:50");
    std::vector<std::string> alerts;
    for (int i = 0; i < 12; ++i) // a crowd at the day's high
        alerts.push_back(Alert{.iD = "1", .aName = "ACC", .Price = charts.scripts.Item("ACC").dHigh - i * 0.01}.Row());
    files::replaceLines(charts.suite.config.foxDir() + "alerts.db", alerts);

    for (const char* name : {"ACC", "^NIFTY", "SUVARNA"}) {
        for (int interval : {2, 5, 15, 100, 200}) {
            const auto chart = charts.open(name, interval);
            for (const Surface& size : {surface(20000, 9000), surface(6000, 2700), surface(28800, 15000, 10)}) {
                SCOPED_TRACE(chart->caption() + " " + std::to_string(size.width));
                const Layout layout(*chart, size);
                std::vector<Layout::Label> labels = layout.levelLabels;
                labels.insert(labels.end(), layout.scaleLabels.begin(), layout.scaleLabels.end());
                for (const Layout::Mark& mark : layout.marks)
                    labels.push_back(mark.label);
                labels.insert(labels.end(), {layout.volumeLabel, {"corner", layout.corner}, {"frame", layout.frame}});
                for (const Layout::Label& label : labels) {
                    const Box& box = label.box;
                    EXPECT_TRUE(box.left >= 0 && box.top >= 0 && box.right() <= size.width &&
                                box.bottom() <= size.height)
                        << label.text;
                    for (const Layout::Label& other : labels)
                        EXPECT_TRUE(&other == &label || !box.overlaps(other.box)) << label.text << ", " << other.text;
                }
                for (std::size_t i = 0; size.height >= 9000 && i < chart->levels().size(); ++i) {
                    const Layout::Label& label = layout.levelLabels[i];
                    EXPECT_TRUE(label.box.width > 0 || chart->levels()[i].isNumber()) << label.text;
                }
                EXPECT_LT(layout.x(int(chart->bars().size()) - 1), layout.frame.right());
                EXPECT_GT(layout.x(layout.firstBar()), layout.frame.left);
                EXPECT_EQ(std::fmod(layout.pitch(), size.dot), 0);
            }
        }
    }
}

TEST(Layout, AGannPriceGivesWayToAnAlert)
{
    Charts charts;
    const auto chart = charts.chartOf(days(50));
    const double price = chart->grid()[3] + 0.01;
    files::replaceLines(charts.suite.config.foxDir() + "alerts.db",
                        {Alert{.iD = "1", .aName = "TEST", .Price = price}.Row()});
    chart->Resize();
    const Layout layout(*chart, surface(20000, 9000));
    ASSERT_EQ(chart->levels()[4].kind, Level::Kind::alert);
    const Box& box = layout.levelLabels[4].box;
    EXPECT_NEAR(box.top + box.height / 2, layout.PriceToY(price), 0.1);
    EXPECT_EQ(layout.levelLabels[3].box.width, 0);
    EXPECT_GT(layout.levelLabels[2].box.width, 0);
}

TEST(Layout, APressBetweenTwoBarsBelongsToTheNearerAndPicksTheNearerEnd)
{
    Charts charts;
    const auto chart = charts.chartOf(days(200));
    const Layout layout(*chart, surface(Layout(*chart, surface(1, 1)).naturalWidth(), 9000));
    EXPECT_EQ(layout.pitch(), 75);
    EXPECT_EQ(layout.firstBar(), 0);
    EXPECT_EQ(layout.hit({layout.x(7) + 37, 3000}).index, 7);
    EXPECT_EQ(layout.hit({layout.x(7) + 38, 3000}).index, 8);
    EXPECT_EQ(layout.hit({layout.x(7), layout.volumeBand.top}).what, Hit::What::volumeCell);
    EXPECT_EQ(layout.hit({layout.x(199) + 60, 3000}).what, Hit::What::surface);
    EXPECT_TRUE(layout.lineAt(DrawnLine::Kind::horizontal, 7, layout.PriceToY(150)).atHigh);
    EXPECT_FALSE(layout.lineAt(DrawnLine::Kind::horizontal, 7, layout.PriceToY(150) + 1).atHigh);
}

TEST(Layout, ATrendLineKeepsItsEndUnlessItWasDrawnToTheEdge)
{
    Charts charts;
    const auto chart = charts.chartOf(days(50));
    const Layout wide(*chart, surface(20000, 9000));
    const DrawnLine start = wide.lineAt(DrawnLine::Kind::trend, 10, 0);
    const DrawnLine inside = wide.endedAt(start, {wide.x(30), wide.PriceToY(170)});
    const DrawnLine toEdge = wide.endedAt(start, {99999, wide.PriceToY(175)});
    EXPECT_EQ(inside, (DrawnLine{DrawnLine::Kind::trend, 20010, true, 1500, 170}));
    EXPECT_NEAR(wide.YToPrice(wide.place(toEdge).segment->to.y), 175, 0.02);
    const double slope = 15 / ((wide.frame.right() - wide.x(10)) / wide.pitch()); // a bar

    for (int count : {80, 200}) {
        const auto grown = charts.chartOf(days(count));
        const Layout layout(*grown, surface(20000, 6000));
        EXPECT_NEAR(layout.place(inside).segment->to.x, layout.x(30), 0.1);
        const Point end = layout.place(toEdge).segment->to;
        EXPECT_NEAR(layout.YToPrice(end.y), 160 + slope * (end.x - layout.x(10)) / layout.pitch(), 0.05);
        if (count == 80)
            EXPECT_NEAR(end.x, layout.frame.right(), 0.1);
        else
            EXPECT_NEAR(end.y, layout.frame.top, 0.1);
    }
}

TEST(Layout, LabelsOfLevelsCanBeReadOnBothGrounds)
{
    const auto light = [](Color color) {
        double sum = 0.05;
        for (const auto& [shift, part] : {std::pair(0, 0.2126), {8, 0.7152}, {16, 0.0722}}) {
            const double value = ((color >> shift) & 0xFF) / 255.0;
            sum += part * (value <= 0.03928 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4));
        }
        return sum;
    };
    for (const Color ground : {colors::white, colors::gray})
        for (const Color level : {colors::brightGreen, colors::orange})
            EXPECT_GE(light(ground) / light(colors::ink(level)), 4.5) << std::hex << ground << " " << level;
}

TEST(Layout, APriceThatNeverMovedStandsInTheMiddle)
{
    Charts charts;
    const auto chart = charts.chartOf({"20249,50,50,50,50,0"});
    const Layout layout(*chart, surface(20000, 9000));
    EXPECT_EQ(layout.PriceToY(50), layout.frame.top + layout.frame.height / 2);
    EXPECT_EQ(layout.volumeBand.height, 0);
}

}
