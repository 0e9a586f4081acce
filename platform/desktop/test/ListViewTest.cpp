#include "platform/desktop/ListView.h"

#include <QApplication>
#include <QHeaderView>
#include <QPaintEvent>
#include <QScreen>
#include <QScrollBar>
#include <QTest>
#include <gmock/gmock.h>
#include <random>

#include "platform/desktop/Strings.h"
#include "platform/text/Error.h"

using namespace desktop;
using testing::ElementsAre;

namespace {

std::vector<std::string> names(const ListView& list)
{
    std::vector<std::string> names;
    for (int i = 0; i < list.count(); ++i)
        names.push_back(list.row(i).text());
    return names;
}

void settle()
{
    QCoreApplication::processEvents();
}

void show(ListView& list, int width = 400, int height = 300)
{
    list.resize(width, height);
    list.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&list));
    QTest::qWait(20);
}

/// Brings to the screen at once what the event loop would paint next.
void paint(ListView& list)
{
    QCoreApplication::processEvents();
    QEvent update(QEvent::UpdateRequest);
    QCoreApplication::sendEvent(&list, &update);
}

/// Moves the mouse with the left button held, without touching the display's only pointer.
void dragMouse(QWidget* widget, QPoint position)
{
    QMouseEvent move(QEvent::MouseMove, position, widget->mapToGlobal(position), Qt::NoButton, Qt::LeftButton, {});
    QCoreApplication::sendEvent(widget, &move);
}

/// Where a cell is, in the viewport.
QPoint cellAt(const ListView& list, int row, int column)
{
    return {list.header()->sectionViewportPosition(column) + list.header()->sectionSize(column) / 2,
            row * list.rowHeight() - list.verticalScrollBar()->value() + list.rowHeight() / 2};
}

struct SortCase {
    const char* what;
    std::vector<std::string> values; // of rows "0", "1" ...
    SortOrder order;
    SortBy by;
    std::string expected; // the rows' names
};

TEST(ListView, SortsFiguresBySizeAndTextsAfterThem)
{
    using enum SortOrder;
    const SortCase cases[] = {
        {"figures", {"9", "100000.5", "-3", "12"}, ascending, SortBy::value, "2031"},
        {"figures down", {"9", "100000.5", "-3", "12"}, descending, SortBy::value, "1302"},
        {"percentages", {"-0.67%", "12.00%", "1.5%"}, descending, SortBy::value, "120"},
        {"texts after figures", {"BUY", "3", "", "Apple", "1"}, ascending, SortBy::value, "41302"},
        {"texts after figures, down", {"BUY", "3", "", "apple", "1"}, descending, SortBy::value, "14032"},
        {"equal ones keep their order", {"1", "2", "1.00", "2.0"}, descending, SortBy::value, "1302"},
        {"as text", {"9", "100", "b", "A"}, ascending, SortBy::text, "1032"},
        {"dates", {"2026-12-24", "2025-01-31", "2026-02-01"}, descending, SortBy::value, "021"},
        {"dates, day first", {"31-Jul-2025", ".", "28-Aug-2025", "26-Jun-2025"}, ascending, SortBy::value, "3021"},
    };
    for (const SortCase& c : cases) {
        ListView list;
        list.addColumn({.key = "Name"});
        list.addColumn({.key = "Value"});
        for (std::size_t i = 0; i < c.values.size(); ++i)
            list.add("", std::to_string(i)).setText(1, c.values[i]);
        list.sort(1, c.order, c.by);
        std::string order;
        for (const std::string& name : names(list))
            order += name;
        EXPECT_EQ(order, c.expected) << c.what;
    }
}

TEST(ListView, LaterRowsGoToTheirPlaceAndChangedOnesStay)
{
    ListView list;
    list.addColumn({.key = "Name"});
    list.addColumn({.key = "Value"});
    for (const char* name : {"3", "1", "5"})
        list.add(name, name).setText(1, name);
    list.sort(1, SortOrder::ascending);
    list.setCurrent(*list.find("3"));
    list.find("1")->setText(1, "9"); // A live list whose rows jump about could not be read.
    ListRow& four = list.add("4", "4");
    four.setText(1, "4"); // after it was added, as texts are
    settle();
    EXPECT_THAT(names(list), ElementsAre("1", "3", "4", "5"));
    EXPECT_EQ(four.index(), 2);
    EXPECT_EQ(list.current()->key(), "3");

    list.moveRow(four, 0);
    list.add("2", "2");
    settle();
    EXPECT_THAT(names(list), ElementsAre("4", "1", "3", "5", "2"));
    list.moveRow(four, 4);
    EXPECT_THAT(names(list), ElementsAre("1", "3", "5", "2", "4"));
}

TEST(ListView, TheSortMarkStandsOnlyWhileTheRowsAreInThatOrder)
{
    double prices[] = {10, 30, 20};
    ListView list;
    list.addColumn({.key = "Price"});
    list.computeCells<double>([](double price, int, Cell& cell) { cell.set(price, text::Pattern::decimals2); });
    for (const double& price : prices)
        list.add("", "", &price);
    list.sort(0, SortOrder::descending);
    for (auto [price, inOrder] : {std::pair{15.0, true}, {25.0, false}, {20.0, true}}) {
        prices[0] = price;
        list.refresh();
        settle();
        EXPECT_EQ(list.isInOrder(), inOrder) << price;
    }
    EXPECT_EQ(&list.row(2).record<double>(), &prices[0]);
    EXPECT_THROW(list.row(2).record<int>(), Error);
    EXPECT_EQ(std::ranges::count_if(list.rows(), [](const ListRow& row) { return row.text() == "20.00"; }), 2);
}

TEST(ListView, OneRowIsCurrentFromTheFirstOn)
{
    ListView list;
    list.addColumn({.key = "Name"});
    int events = 0;
    list.onCurrent = [&](ListRow&) { ++events; };
    EXPECT_EQ(list.current(), nullptr);
    for (const char* name : {"a", "b", "c"})
        list.add(name, name);
    EXPECT_EQ(list.current()->key(), "a");
    EXPECT_TRUE(list.current()->selected());
    list.setCurrent(*list.find("c"));
    list.remove(*list.find("c"));
    EXPECT_EQ(list.current()->key(), "b");
    EXPECT_THAT(list.selectedRows(), ElementsAre(list.find("b")));
    list.remove(*list.find("a"));
    EXPECT_EQ(list.current()->key(), "b");
    list.remove(*list.find("B")); // Letters' case doesn't matter.
    EXPECT_EQ(list.current(), nullptr);
    EXPECT_EQ(events, 0) << "only the user's own choice is an event";
    list.add("b", "b");
    EXPECT_THROW(list.add("B", "again"), Error);
}

TEST(ListView, SelectionAndScrollingSurviveSortingAndBeingFilledAnew)
{
    ListView list;
    list.addColumn({.key = "Name"});
    list.setMultiSelect(true);
    auto fill = [&] {
        ListView::Filling filling(list);
        list.clear();
        for (int i = 0; i < 100; ++i)
            list.add(std::to_string(i), std::to_string(i));
    };
    fill();
    show(list);
    list.setCurrent(*list.find("40"));
    list.find("42")->setSelected(true);
    list.verticalScrollBar()->setValue(30 * list.rowHeight());

    auto selected = [&] {
        std::string keys;
        for (ListRow* row : list.selectedRows())
            keys += row->key() + " ";
        return keys;
    };
    list.sort(0, SortOrder::descending);
    settle();
    EXPECT_EQ(selected(), "42 40 ");
    EXPECT_EQ(list.verticalScrollBar()->value(), 30 * list.rowHeight());
    fill();
    settle();
    EXPECT_THAT(names(list)[0], "99");
    EXPECT_EQ(selected(), "42 40 ");
    EXPECT_EQ(list.current()->key(), "40");
    EXPECT_EQ(list.verticalScrollBar()->value(), 30 * list.rowHeight());
}

TEST(ListView, RowsAddedToAShownListAreReachedByEveryWay)
{
    ListView list;
    list.setMultiSelect(true);
    list.addColumn({.key = "Name"});
    const auto add = [&] {
        for (int i = 0; i < 50; ++i)
            list.add("", std::to_string(list.count()));
        paint(list);
    };
    add();
    show(list);
    add();
    EXPECT_EQ(list.verticalScrollBar()->maximum(), 100 * list.rowHeight() - list.viewport()->height());
    QTest::keyClick(&list, Qt::Key_End);
    EXPECT_EQ(list.current()->index(), 99);
    add();
    list.scrollIntoView(list.row(149));
    QTest::mouseClick(list.viewport(), Qt::LeftButton, Qt::ShiftModifier, cellAt(list, 149, 0));
    EXPECT_EQ(list.selectedRows().size(), 150u);
    add();
    list.selectAll();
    EXPECT_EQ(list.selectedRows().size(), 200u);
    add();
    list.resize(400, 200);
    paint(list);
    EXPECT_EQ(list.verticalScrollBar()->maximum(), 250 * list.rowHeight() - list.viewport()->height());
}

TEST(ListView, AFewRowsStandAtTheTopAlsoWhenOneMoreComes)
{
    ListView list;
    list.addColumn({.key = "Name"});
    list.add("", "ALL");
    show(list);
    list.add("", "LONGTERM");
    paint(list);
    EXPECT_EQ(list.verticalScrollBar()->value(), 0);
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, cellAt(list, 1, 0));
    EXPECT_EQ(list.current()->text(), "LONGTERM");
}

TEST(ListView, AnEmptyListTakesEveryKey)
{
    ListView list;
    list.addColumn({.key = "Name", .width = 900});
    show(list);
    for (Qt::Key key : {Qt::Key_C, Qt::Key_A, Qt::Key_Insert, Qt::Key_Space, Qt::Key_Down, Qt::Key_End, Qt::Key_F2})
        for (Qt::KeyboardModifier held : {Qt::NoModifier, Qt::ControlModifier, Qt::ShiftModifier}) {
            QKeyEvent press(QEvent::KeyPress, key, held);
            EXPECT_NO_THROW(static_cast<QObject&>(list).event(&press)) << key << " with " << held;
        }
}

TEST(ListView, ColumnsKeepTheirKeysWhateverTheirCaptionPositionAndWidth)
{
    ListView list;
    for (const char* key : {"Name", "Price", "Change%", "Sort"})
        list.addColumn({.key = key, .width = 900});
    list.setCaption(2, "Week%");
    list.setColumnWidth(list.column("change%"), 860.189);
    list.setColumnWidth(3, 0);
    list.setColumnPosition(2, 1);
    EXPECT_THAT(list.columnsInOrder(), ElementsAre(2, 0, 1, 3));
    EXPECT_EQ(list.columnPosition(0), 2);
    EXPECT_EQ(list.columnWidth(2), 860.189); // as it was stored, not as pixels round it
    EXPECT_EQ(list.columnWidth(3), 0);
    EXPECT_EQ(list.column(2).caption, "Week%");
    EXPECT_EQ(list.findColumn("Week%"), -1);
    EXPECT_THROW(list.column("Week%"), Error);
    EXPECT_THROW(list.setColumnWidth(4, 900), Error);

    list.setColumnWidth(1, 1500);
    show(list);
    QWidget* header = list.header()->viewport();
    int edge = list.header()->sectionViewportPosition(0) + list.header()->sectionSize(0) - 1;
    QTest::mousePress(header, Qt::LeftButton, {}, {edge, 8});
    dragMouse(header, {edge + 30, 8});
    QTest::mouseRelease(header, Qt::LeftButton, {}, {edge + 30, 8});
    EXPECT_EQ(list.columnWidth(0), 900 + 30 * 15);
}

TEST(ListView, TellsWhatTheUserDoes)
{
    ListView list;
    list.addColumn({.key = "Name"});
    list.addColumn({.key = "Price", .align = Align::right});
    list.setCheckBoxes(true);
    for (const char* name : {"ACC", "BEL", "CIPLA"})
        list.add(name, name);
    show(list);
    std::vector<std::string> log;
    auto note = [&](const char* event, const ListRow* row, int column) {
        log.push_back(std::string(event) + " " + (row ? row->key() : "none") + " " + std::to_string(column));
    };
    list.onClick = [&](ListRow* row, int column) { note("click", row, column); };
    list.onDoubleClick = [&](ListRow& row, int column) { note("double", &row, column); };
    list.onCheck = [&](ListRow& row) { note("check", &row, row.checked()); };
    list.onCurrent = [&](ListRow& row) { note("current", &row, 0); };
    list.onHeaderClick = [&](int column) { note("header", nullptr, column); };
    list.onRightClick = [&] { note("right", list.current(), 0); };
    list.onKeyDown = [&](Key& key) { key.handled = key.code == 'C'; };

    QWidget* cells = list.viewport();
    QTest::mouseClick(cells, Qt::LeftButton, {}, cellAt(list, 1, 1));
    QTest::mouseDClick(cells, Qt::LeftButton, {}, cellAt(list, 1, 1));
    QTest::mouseRelease(cells, Qt::LeftButton, {}, cellAt(list, 1, 1));
    QTest::mouseClick(cells, Qt::LeftButton, {}, {8, cellAt(list, 1, 0).y()});
    QTest::mouseClick(cells, Qt::RightButton, {}, cellAt(list, 2, 1));
    QTest::mouseClick(cells, Qt::LeftButton, {}, {10, 250});
    QTest::mouseClick(list.header()->viewport(), Qt::LeftButton, {}, {list.header()->sectionSize(0) + 20, 8});
    QTest::keyClick(&list, Qt::Key_A); // begins the name of the first row
    QTest::keyClick(&list, Qt::Key_C); // The window has a use for it: no search.
    QTest::keyClick(&list, Qt::Key_Space);
    EXPECT_THAT(log, ElementsAre("current BEL 0", "click BEL 1", "double BEL 1", "check BEL 1", "current CIPLA 0",
                                 "right CIPLA 0", "click none 0", "header none 1", "current ACC 0", "check ACC 1"));
}

TEST(ListView, RowsAreDraggedOntoOthers)
{
    ListView list;
    list.addColumn({.key = "Name"});
    list.setRowDragging(true);
    for (const char* name : {"a", "b", "c", "d"})
        list.add(name, name);
    show(list);
    list.onDrop = [&](ListRow& dragged, ListRow* target) {
        if (target)
            list.moveRow(dragged, target->index());
    };
    auto drag = [&](QPoint from, QPoint to) {
        QWidget* cells = list.viewport();
        QTest::mousePress(cells, Qt::LeftButton, {}, from);
        dragMouse(cells, from + QPoint(0, 12));
        dragMouse(cells, to);
        QTest::mouseRelease(cells, Qt::LeftButton, {}, to);
    };
    drag(cellAt(list, 0, 0), cellAt(list, 2, 0));
    EXPECT_THAT(names(list), ElementsAre("b", "c", "a", "d"));
    drag(cellAt(list, 3, 0), cellAt(list, 0, 0));
    EXPECT_THAT(names(list), ElementsAre("d", "b", "c", "a"));
    drag(cellAt(list, 0, 0), {20, 250});
    EXPECT_THAT(names(list), ElementsAre("d", "b", "c", "a"));
}

// --- What is on the screen
// ----------------------------------------------------------------------------------------------

using Prices = std::array<double, 12>;

void showPrices(ListView& list, const std::vector<Prices>& stocks)
{
    for (int i = 0; i < 12; ++i)
        list.addColumn({.key = std::to_string(i), .width = 900, .align = Align::right});
    list.computeCells<Prices>([](const Prices& prices, int column, Cell& cell) {
        double price = prices[std::size_t(column)];
        cell.set(price, text::Pattern::decimals2);
        cell.color = price < 0 ? rgb(192, 0, 0) : noColor;
    });
    for (const Prices& prices : stocks)
        list.add("", "", &prices);
}

struct Painted : QObject {
    QRegion region;
    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::Paint)
            region += static_cast<QPaintEvent*>(event)->region();
        return false;
    }
};

TEST(ListView, PaintsExactlyTheCellsThatChanged)
{
    std::vector<Prices> stocks(50);
    ListView list;
    showPrices(list, stocks);
    show(list, 400, 300);
    Painted painted;
    list.viewport()->installEventFilter(&painted);

    auto paints = [&](const QRegion& expected, auto change) {
        // More than once, since a window that other tests push aside is painted for that, too.
        return QTest::qWaitFor([&] {
            change();
            painted.region = {};
            list.refresh();
            paint(list);
            return painted.region == expected;
        });
    };
    int height = list.rowHeight();
    EXPECT_TRUE(paints(QRegion(60, 3 * height, 60, height), [&] {
        stocks[3][1] += 1;
        stocks[40][1] += 1;   // out of sight
        stocks[5][2] = 0.001; // looks the same
    }));
    EXPECT_TRUE(paints({}, [] {}));
}

TEST(ListView, ShowsTheTruthAfterAnyMixOfChangesScrollingAndSorting)
{
    std::mt19937 random(5);
    std::vector<Prices> stocks(60);
    ListView list;
    showPrices(list, stocks);
    show(list, 333, 217);
    auto isTrue = [&] { // The display has what a new painting would give.
        list.raise();   // Windows of other tests may lie over it.
        paint(list);
        QImage fresh(list.viewport()->size(), QImage::Format_RGB32);
        QRect area(list.viewport()->mapTo(&list, QPoint()), fresh.size());
        QImage shown = list.screen()->grabWindow(list.winId()).copy(area).toImage();
        list.viewport()->render(&fresh);
        return shown.convertToFormat(QImage::Format_RGB32) == fresh;
    };
    for (int step = 0; step < 150; ++step) {
        for (int change = 0; change < 20; ++change)
            stocks[random() % 60][random() % 12] = double(random() % 2000) - 1000;
        switch (random() % 5) {
        case 0:
            list.verticalScrollBar()->setValue(int(random() % 900));
            break;
        case 1:
            list.horizontalScrollBar()->setValue(int(random() % 400));
            break;
        case 2:
            list.sort(int(random() % 12), SortOrder::descending);
            break;
        case 3:
            list.setCurrent(list.row(int(random() % 60)));
            break;
        }
        if (random() % 2)
            paint(list); // Painting may come between the change and the refresh.
        list.refresh();
        ASSERT_TRUE(isTrue() || QTest::qWaitFor(isTrue)) << "after step " << step;
    }
}

}
