#include <gmock/gmock.h>

#include "main/views/OpenedView.h"
#include "main/views/test/Columns.h"
#include "shared/stock/Scripts.h"
#include "testing/Installation.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

struct OpenedViewTest : testing::Test, Installation {
    void open(const std::vector<std::string>& lines)
    {
        writeView(suite, 1, lines);
        reopen();
    }
    void reopen()
    {
        view = OpenedView(suite, scripts, 1);
        row.cells.clear();
    }
    /// The row's cells at that price, joined by "|".
    std::string at(double price)
    {
        stock.Price = price;
        view.RefreshRow(row, [this](const Script&, const std::string& text) { alerts.push_back(text); });
        std::vector<std::string> cells;
        for (int column = 0; column < view.count(); ++column)
            cells.push_back(view.text(row, column));
        return text::join(cells, "|");
    }

    Suite suite{root(), clock};
    Scripts scripts{suite};
    Script& stock = scripts.Add("M&M", "M&M");
    const std::string path = ViewFile::path(suite, 1);
    OpenedView view;
    ViewRow row{&stock};
    std::vector<std::string> alerts;
};

TEST_F(OpenedViewTest, CellsShowTheirValueInTheirFormat)
{
    const std::pair<std::vector<std::string>, std::string> cases[] = {
        {{"Price / 100~0.00%", "Price~0", "Price / 8~", "Price * 100~#,##0"}, "1.10%|110|13.75|11,000"},
        {{"Price > 100~0.00", R"("12"~0.00)", R"(" "~0.00%)"}, "True|12.00|"},
        {{R"(IF2(Price > 100 & Name = "M&M", "Open & Close: 5%", False, "")~0)", R"(Name | " up"~0)"},
         "Open & Close: 5%|M&M up"},
        {{"@%~0.00", "100~0", "@%~0.00%", "@%~0", R"("abc"~0)", "@%~0"}, "0.00|100|10.00%|0|abc|0"},
        {{"100~0", "Price~0.00", "@2%~0", "0~0", "Price~0", "@2%~0"}, "100|110.00|10|0|110|0"},
        {{"1100~#,##0", "@%~0", "99.6~0", "@%~0.00"}, "1,100|-90|100|10.00"},
        {{R"("Buy"~0)", "@BUY~00%", "@sell~0", R"("UP"~0)", R"("sell"~0)", R"("inBuy"~0)"}, "Buy|02|1|UP|sell|inBuy"},
    };
    for (auto [lines, shown] : cases) {
        for (std::string& line : lines)
            line = "Label~" + line + "~1000";
        open(lines);
        EXPECT_EQ(at(110), shown);
        EXPECT_EQ(at(110), shown);
        EXPECT_THAT(view.takeFaults(), IsEmpty());
    }
}

TEST_F(OpenedViewTest, TheSwitchesHoldValuesAndAlertWhenOneAppears)
{
    const std::string above = R"(~IF2(Price > 100, Price, True, " ")~0%~1000~Right~)";
    open({"Plain" + above, "Print" + above + "×", "Keep" + above + "~×", "Alert" + above + "×~~×",
          "Alone" + above + " ~~×", "All" + above + "×~×~×"});
    EXPECT_EQ(at(99), "|||||");
    EXPECT_EQ(at(101), "101%|101%|101%|101%|101%|101%");
    EXPECT_EQ(at(102), "102%|101%|101%|101%|102%|101%");
    EXPECT_EQ(at(98), "||101%|||101%");
    EXPECT_EQ(at(103), "103%|103%|101%|103%|103%|101%");
    EXPECT_THAT(alerts, ElementsAre("M&M: Alert - 101%", "M&M: All - 101%", "M&M: Alert - 103%"));
}

TEST_F(OpenedViewTest, AFailingFormulaBlanksItsCellAndIsToldOnce)
{
    stock.DayCloses = stock.WeekCloses = "99";
    open({"Odd~Sqr(Price - 101)~0~900", "Wrong~Prize + 1~0~900", "Ratio~10 / (Price - 100)~0~900"});
    EXPECT_THAT(view.takeFaults(), ElementsAre(HasSubstr("Prize")));
    EXPECT_EQ(at(101), "0||10");
    EXPECT_EQ(at(100), "||") << "a division by zero is no fault";
    EXPECT_THAT(view.takeFaults(), ElementsAre(HasSubstr("\"Odd\" for M&M")));
    EXPECT_EQ(at(100), "||");
    EXPECT_EQ(at(102), "1||5");
    EXPECT_THAT(view.takeFaults(), IsEmpty());
}

TEST_F(OpenedViewTest, DamagedRowsAreLeftOutAndKeepTheirPlaceInTheFile)
{
    files::replace(path,
                   "[Settings]\r\nColumns=6\r\nC1=Wide~100~0~1e9~left~\xD7~~~~in 1252\r\nC2=broken\r\n"
                   "C3=Gain~@%~0~900\r\nC5=Odd~Price~0~12a\r\nC6=Last~Price~0~900~CENTER~~~~~a~b\r\nC7=Old~1~0~9\r\n");
    reopen();
    EXPECT_EQ(view.takeFaults().size(), 2);
    EXPECT_EQ(at(110), "100|0|110"); // not against a neighbour that was never meant
    EXPECT_EQ(view.column(0).Length, 32767);
    EXPECT_TRUE(view.column(0).PrintFirst);

    view.SaveWidths({700, 900, 2000});
    view.SaveWidths({700, 900, 2100});
    EXPECT_THAT(linesOfView(suite, 1),
                ElementsAre("Wide~100~0~700~left~×~~~~in 1252", "broken~~~~~~~~~", "Gain~@%~0~900~~~~~~",
                            "Odd~Price~0~12a~~~~~~", "Last~Price~0~2100~CENTER~~~~~a~b"));
}

TEST_F(OpenedViewTest, WidthsNeverReachRowsThatTheEditorChangedMeanwhile)
{
    open({"A~1~0~500", "B~2~0~600"});
    writeView(suite, 1, {"B~2~0~600", "A~1~0~500"});
    view.SaveWidths({1500, 1600});
    EXPECT_THAT(linesOfView(suite, 1), ElementsAre("B~2~0~600~~~~~~", "A~1~0~500~~~~~~"));
}

TEST_F(OpenedViewTest, AViewHasAtMostFiftyColumns)
{
    open(std::vector<std::string>(60, "A~1~0~500"));
    EXPECT_EQ(view.count(), 50);
}

TEST(ViewColors, WordsDecideBeforeTheSign)
{
    for (const char* green : {"Buy", "inBUY", "up -3", "+1", "0.00%", "abc"})
        EXPECT_TRUE(OpenedView::isGreen(green)) << green;
    for (const char* red : {"Sell", "down 3", "-0.50%"})
        EXPECT_FALSE(OpenedView::isGreen(red)) << red;
}

}
