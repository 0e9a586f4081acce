#pragma once
// Where everything of a chart stands, in twips from the top left corner, and what lies under a point. Knows no widget.
//
//     scale labels | the frame: bars, levels, the user's lines | level labels
//                  | time labels                               |
//                  | the volume band                           | its maximum, the corner picture
//
// Bars stand 75 twips apart. On a surface with room to spare they spread, by whole dots of the screen; on a narrow one
// the oldest leave the frame to the left. Bars and lines are placed when they are asked for, so a tick needs no new
// layout.

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "barchart/chart/Chart.h"

namespace barchart {

struct Point {
    double x = 0;
    double y = 0;
};

struct Box {
    double left = 0;
    double top = 0;
    double width = 0;
    double height = 0;

    double right() const { return left + width; }
    double bottom() const { return top + height; }
    bool contains(Point point) const
    {
        return point.x >= left && point.x < right() && point.y >= top && point.y < bottom();
    }
    bool overlaps(const Box& other) const;
    Box grown(double by) const { return {left - by, top - by, width + 2 * by, height + 2 * by}; }
};

struct Segment {
    Point from;
    Point to;
};

/// What a chart is drawn on.
struct Surface {
    double width = 0;
    double height = 0;
    double dot = 15; // the size of the screen's smallest point
    double textHeight = 0;
    std::function<double(std::string_view)> textWidth;
};

/// What takes the mouse at a point. Lines and bodies never do.
struct Hit {
    enum class What {
        surface,
        priceCell, // `index` is the bar's
        volumeCell,
        levelLabel,   // the level's
        scaleLabel,   // the grid price's
        deleteHandle, // the line's
        alertHandle,
        endHandle,
        volumeLabel,
        corner,
    };
    What what = What::surface;
    int index = 0;
};

class Layout
{
public:
    /// Good until the chart's layout changes.
    Layout(const Chart& chart, const Surface& surface);

    struct Label {
        std::string text;
        Box box; // empty where another label needs the place
    };
    struct Mark {
        int bar;
        bool isHour;
        Label label;
    };
    static constexpr std::string_view gannLetters = "Gann Prices"; // one below the other

    Box frame;
    Box volumeBand;
    Box gannCaption;
    Box corner;
    std::vector<Label> scaleLabels; // one for each price of the chart's grid
    std::vector<Label> levelLabels; // one for each level
    std::vector<Mark> marks;
    Label volumeLabel;

    /// The width at which all bars show, 75 twips apart.
    double naturalWidth() const { return m_naturalWidth; }
    double pitch() const { return m_pitch; }
    int firstBar() const { return m_firstBar; } // the oldest in the frame

    double x(int bar) const { return m_firstX + (bar - m_firstBar) * m_pitch; } // of its middle
    /// The bars whose places reach between the two: from, to (not included).
    std::pair<int, int> barsBetween(double left, double right) const;
    double PriceToY(double price) const;
    double YToPrice(double y) const; // with two decimals
    double volumeToY(double volume) const;

    // --- The user's lines

    /// A line from the bar's high or low, whichever is nearer to `y`.
    DrawnLine lineAt(DrawnLine::Kind kind, int bar, double y) const;
    /// The trend line with its free end at a point, which the frame's right and bottom edges stop.
    DrawnLine endedAt(DrawnLine line, Point end) const;

    /// What shows of a line: nothing where it lies outside the frame.
    struct PlacedLine {
        std::optional<Segment> segment;
        std::optional<Box> deleteHandle;
        std::optional<Box> otherHandle; // a horizontal line's for an alert, a trend line's at its end
    };
    PlacedLine place(const DrawnLine& line) const;

    Hit hit(Point point) const;

private:
    void placeFrame(const Surface& surface);
    void placeScaleLabels(const Surface& surface);
    void placeLevelLabels(const Surface& surface);
    void placeMarks(const Surface& surface);

    const Chart& m_chart;
    double m_top = 0; // prices at the frame's edges
    double m_bottom = 0;
    double m_pitch = 0;
    double m_firstX = 0;
    int m_firstBar = 0;
    double m_naturalWidth = 0;
};

}
