#include "barchart/drawing/Layout.h"

#include <algorithm>
#include <cmath>

#include "platform/text/Numbers.h"

namespace barchart {

namespace {

constexpr double barPitch = 75; // what the lengths of saved lines are measured in
constexpr double widestPitch = 240;
constexpr double leftRoom = 75;   // from the frame to the first bar's middle, at that pitch
constexpr double rightRoom = 335; // from the last bar's middle to the frame, at least

constexpr double topMargin = 150;
constexpr double bottomMargin = 50;
constexpr double volumeHeight = 1080;
constexpr double scaleGap = 70;     // between a scale label and the frame
constexpr double leaderWidth = 200; // between the frame and a level's label
constexpr double sideMargin = 90;
constexpr double labelColumn = 1850; // with the leaders, at least
constexpr double handleSize = 120;
constexpr double handleReach = 30; // They are small, so a near miss counts.

/// The record of a trend line doesn't say whether it was drawn to the frame's edge, but its length does: so many whole
/// bars and the room behind the last one. Such a line grows with the chart.
bool reachesEdge(double length)
{
    return length >= rightRoom && std::fmod(length - rightRoom, barPitch) == 0;
}

Box handleAround(Point middle)
{
    return {middle.x - handleSize / 2, middle.y - handleSize / 2, handleSize, handleSize};
}

/// The part of a line inside a box. The line runs from `from` in steps of `step`, for `steps` of them.
std::optional<Segment> inside(const Box& box, Point from, Point step, double steps)
{
    double first = 0;
    double last = steps;
    const auto keepBetween = [&](double start, double move, double low, double high) {
        if (move == 0)
            return start >= low && start <= high;
        const double a = (low - start) / move;
        const double b = (high - start) / move;
        first = std::max(first, std::min(a, b));
        last = std::min(last, std::max(a, b));
        return first <= last;
    };
    if (!keepBetween(from.x, step.x, box.left, box.right()) || !keepBetween(from.y, step.y, box.top, box.bottom()))
        return std::nullopt;
    return Segment{{from.x + first * step.x, from.y + first * step.y},
                   {from.x + last * step.x, from.y + last * step.y}};
}

Layout::Label measured(std::string text, const Surface& surface)
{
    const double width = surface.textWidth(text);
    return {std::move(text), {0, 0, width, surface.textHeight}};
}

double widest(const std::vector<Layout::Label>& labels)
{
    double width = 0;
    for (const Layout::Label& label : labels)
        width = std::max(width, label.box.width);
    return width;
}

}

bool Box::overlaps(const Box& other) const
{
    constexpr double touching = 0.01;
    return std::min(right(), other.right()) - std::max(left, other.left) > touching &&
           std::min(bottom(), other.bottom()) - std::max(top, other.top) > touching;
}

Layout::Layout(const Chart& chart, const Surface& surface)
    : m_chart(chart), m_top(chart.scale().dMaxPrice), m_bottom(chart.scale().dMinPrice)
{
    if (m_top <= m_bottom) { // A price that never moved stands in the middle.
        m_top += 1;
        m_bottom = m_top - 2;
    }
    for (double price : chart.grid())
        scaleLabels.push_back(measured(text::fixed(price, 2), surface));
    for (const Level& level : chart.levels())
        levelLabels.push_back(measured(level.caption, surface));

    placeFrame(surface);
    placeScaleLabels(surface);
    placeLevelLabels(surface);
    placeMarks(surface);
}

void Layout::placeFrame(const Surface& surface)
{
    gannCaption = {30, 975, 195, surface.textHeight * gannLetters.size()};
    corner = {surface.width - 450 - sideMargin, surface.height - 330 - bottomMargin, 450, 330};

    const double maxVolume = m_chart.scale().dMaxVolume;
    const double band = maxVolume > 0 ? std::min(volumeHeight, surface.height / 5) : 0;
    const double below =
        std::max(band + surface.textHeight + 75, corner.height + surface.textHeight / 2) + bottomMargin;
    const double left = gannCaption.right() + 60 + widest(scaleLabels) + scaleGap;
    const double right = std::max(labelColumn, leaderWidth + widest(levelLabels) + sideMargin);
    frame = {left, topMargin, std::max(surface.width - left - right, leftRoom + rightRoom),
             std::max(surface.height - topMargin - below, surface.textHeight)};
    volumeBand = {frame.left, surface.height - bottomMargin - band, frame.width, band};
    if (maxVolume > 0) {
        volumeLabel = measured(text::fixed(maxVolume / 1000, 2) + "k", surface);
        volumeLabel.box.left = frame.right() + leaderWidth;
        volumeLabel.box.top = volumeBand.top;
    }

    // The same whole number of dots for every bar: uneven gaps would show as stripes.
    const auto wholeDots = [&](double length) { return std::floor(length / surface.dot + 1e-6) * surface.dot; };
    const int count = int(m_chart.bars().size());
    const double ends = (leftRoom + rightRoom) / barPitch; // in bars
    const double needed = std::max(count - 1, 0) + ends;
    m_naturalWidth = left + needed * barPitch + right;
    m_pitch = wholeDots(std::clamp(frame.width / needed, barPitch, widestPitch));
    m_firstBar = std::max(0, int(std::ceil(needed - frame.width / m_pitch - 1e-6)));
    m_firstX = frame.left + leftRoom / barPitch * m_pitch;
}

void Layout::placeScaleLabels(const Surface& surface)
{
    const Box* below = nullptr;
    for (std::size_t i = 0; i < scaleLabels.size(); ++i) {
        Box& box = scaleLabels[i].box;
        box.left = frame.left - scaleGap - box.width;
        box.top = PriceToY(m_chart.grid()[i]) - surface.textHeight / 2;
        if (below && box.overlaps(*below))
            box = {};
        else
            below = &box;
    }
}

/// Each label stands beside its line, or on top of the one below it. A stack that would leave the surface is pressed
/// back down. A bare number pushes nothing aside: it shows where its place is free.
void Layout::placeLevelLabels(const Surface& surface)
{
    const double height = surface.textHeight;
    std::vector<Box*> named;
    std::vector<Box*> numbers;
    for (std::size_t i = 0; i < levelLabels.size(); ++i) {
        const Level& level = m_chart.levels()[i];
        Box& box = levelLabels[i].box;
        box.left = frame.right() + leaderWidth;
        box.top = PriceToY(level.price) - height / 2;
        (level.isNumber() ? numbers : named).push_back(&box);
    }

    double lowest = surface.height;
    for (Box* box : named) {
        box->top = std::min(box->top, lowest);
        lowest = box->top - height;
    }
    double highest = 0;
    for (auto each = named.rbegin(); each != named.rend(); ++each) {
        Box& box = **each;
        box.top = std::max(box.top, highest);
        highest = box.bottom();
        if (box.overlaps(volumeLabel.box))
            volumeLabel.box = {};
        if (box.bottom() > surface.height || box.overlaps(corner))
            box = {};
    }

    std::vector<Box*> taken = std::move(named);
    taken.insert(taken.end(), {&volumeLabel.box, &corner});
    for (Box* box : numbers) {
        if (std::ranges::any_of(taken, [box](const Box* other) { return box->overlaps(*other); }))
            *box = {};
        else
            taken.push_back(box);
    }
}

void Layout::placeMarks(const Surface& surface)
{
    const std::vector<Bar>& bars = m_chart.bars();
    for (int i = m_firstBar; i < int(bars.size()); ++i) {
        const Bar* bar = &bars[std::size_t(i)];
        std::optional<TimeMark> mark = timeMark(*bar, i == m_firstBar ? nullptr : bar - 1, m_chart.interval());
        if (!mark)
            continue;
        Label label = measured(std::move(mark->text), surface);
        label.box.left = x(i) - label.box.width / 2;
        label.box.top = frame.bottom() + 60;
        // Of two that would touch, the date stays, and of two dates the later.
        Box* before = marks.empty() ? nullptr : &marks.back().label.box;
        if (before && before->grown(60).overlaps(label.box))
            (mark->isHour && !marks.back().isHour ? label.box : *before) = {};
        if (before && before->width == 0 && marks.back().bar == m_firstBar)
            marks.pop_back(); // The frame's first bar has a mark only for its label.
        marks.push_back({i, mark->isHour, std::move(label)});
    }
    // The first label may reach under the scale's column.
    if (!marks.empty() && !scaleLabels.empty() && marks.front().label.box.overlaps(scaleLabels.front().box)) {
        Box& first = marks.front().label.box;
        first.left = frame.left;
        if (marks.size() > 1 && first.grown(60).overlaps(marks[1].label.box))
            first = {};
    }
}

// --- Prices and places

std::pair<int, int> Layout::barsBetween(double left, double right) const
{
    const auto barAt = [this](double place) {
        return m_firstBar + int(std::floor((place - m_firstX) / m_pitch + 0.5));
    };
    return {std::max(barAt(left), m_firstBar), std::min(barAt(right) + 1, int(m_chart.bars().size()))};
}

double Layout::PriceToY(double price) const
{
    return frame.top + (m_top - price) * frame.height / (m_top - m_bottom);
}

double Layout::YToPrice(double y) const
{
    return text::round2(m_top - (y - frame.top) * (m_top - m_bottom) / frame.height);
}

double Layout::volumeToY(double volume) const
{
    const double most = m_chart.scale().dMaxVolume;
    return volumeBand.bottom() - (most > 0 ? volume * volumeBand.height / most : 0);
}

// --- The user's lines

DrawnLine Layout::lineAt(DrawnLine::Kind kind, int index, double y) const
{
    const Bar& bar = m_chart.bars().at(std::size_t(index));
    DrawnLine line{kind, barKey(bar.time, m_chart.interval()), y <= PriceToY((bar.high + bar.low) / 2)};
    if (kind == DrawnLine::Kind::trend)
        line.price = line.atHigh ? bar.high : bar.low;
    return line;
}

DrawnLine Layout::endedAt(DrawnLine line, Point end) const
{
    const int bar = m_chart.barOf(line.key).value();
    end.y = std::min(end.y, frame.bottom());
    if (end.x < frame.right()) {
        line.length = std::round((end.x - x(bar)) * barPitch / m_pitch);
        if (reachesEdge(line.length))
            line.length -= 1;
        line.price = YToPrice(end.y);
        return line;
    }
    line.length = double(int(m_chart.bars().size()) - 1 - bar) * barPitch + rightRoom;
    const double start = PriceToY(m_chart.anchorPrice(line));
    const double share = line.length * m_pitch / barPitch / (frame.right() - x(bar)); // The frame may be wider.
    line.price = YToPrice(start + (end.y - start) * share);
    return line;
}

Layout::PlacedLine Layout::place(const DrawnLine& line) const
{
    const std::optional<int> bar = m_chart.barOf(line.key);
    if (!bar)
        return {};
    const Point anchor{x(*bar), PriceToY(m_chart.anchorPrice(line))};
    const Box area = frame.grown(0.01); // A fitted scale has bars that end on its very edge.
    std::optional<Box> atAnchor;
    if (area.contains(anchor))
        atAnchor = handleAround({anchor.x, anchor.y + (line.atHigh ? -handleSize : handleSize) * 0.75});

    if (line.kind == DrawnLine::Kind::horizontal) {
        if (anchor.y < area.top || anchor.y > area.bottom())
            return {};
        return {Segment{{frame.left, anchor.y}, {frame.right(), anchor.y}},
                handleAround({frame.right() - handleSize, anchor.y}), atAnchor};
    }
    const Point step{line.length * m_pitch / barPitch, PriceToY(line.price) - anchor.y};
    const std::optional<Segment> segment = inside(area, anchor, step, reachesEdge(line.length) ? HUGE_VAL : 1);
    return {segment, atAnchor, segment ? std::optional(handleAround(segment->to)) : std::nullopt};
}

Hit Layout::hit(Point point) const
{
    using What = Hit::What;
    const auto isOn = [&](const std::optional<Box>& handle) {
        return handle && handle->grown(handleReach).contains(point);
    };
    const std::vector<DrawnLine>& lines = m_chart.lines();
    for (int i = int(lines.size()) - 1; i >= 0; --i) {
        const DrawnLine& line = lines[std::size_t(i)];
        const PlacedLine placed = place(line);
        if (isOn(placed.deleteHandle))
            return {What::deleteHandle, i};
        if (isOn(placed.otherHandle))
            return {line.kind == DrawnLine::Kind::horizontal ? What::alertHandle : What::endHandle, i};
    }

    for (const auto& [what, labels] : {std::pair(What::levelLabel, &levelLabels), {What::scaleLabel, &scaleLabels}}) {
        const auto label = std::ranges::find_if(*labels, [&](const Label& each) { return each.box.contains(point); });
        if (label != labels->end())
            return {what, int(label - labels->begin())};
    }
    if (volumeLabel.box.contains(point))
        return {What::volumeLabel};
    if (corner.contains(point))
        return {What::corner};

    // The gap between two bars belongs to the nearer one.
    const auto [bar, end] = barsBetween(point.x, point.x);
    if (bar < end && frame.contains(point))
        return {What::priceCell, bar};
    if (bar < end && volumeBand.contains(point))
        return {What::volumeCell, bar};
    return {};
}

}
