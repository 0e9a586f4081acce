#include "barchart/chart/Chart.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "barchart/chart/GannTable.h"
#include "platform/desktop/Keys.h"
#include "platform/files/FileName.h"
#include "platform/text/Lakh.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/stock/OutsideQuotes.h"
#include "shared/stock/Script.h"

using namespace std::chrono_literals;

namespace barchart {

namespace {

constexpr std::string_view scaleSection = "MINMAX";

Bar barOfRow(const dRow& row, int interval)
{
    return {Configuration::GetDate(row.idate),
            row.iopen,
            row.ihigh,
            row.ilow,
            row.iclose,
            isIntraday(interval) ? row.ivolume : std::round(row.ivolume * text::lakh)};
}

/// How far the scale goes beyond a price that has left it, as a fraction of the price.
double scaleStep(int interval)
{
    return interval == interval::weekly ? 0.01 : interval == interval::daily ? 0.006 : 0.002;
}

}

Chart::Chart(Suite& suite, Scripts& scripts, GannTable& gann, std::string name, int interval)
    : m_suite(suite), m_scripts(scripts), m_gann(gann), m_name(std::move(name)),
      m_interval(interval > interval::daily ? interval::weekly : interval), m_file(suite),
      m_timer(suite.clock, [this] { tick(); }), m_catchUp(suite.clock, [this] { tick(); })
{
}

// --- Bars

std::optional<int> Chart::barOf(std::int64_t key) const
{
    const auto bar = std::ranges::lower_bound(m_bars, key, {}, [this](const Bar& each) { return keyOf(each); });
    if (bar == m_bars.end() || keyOf(*bar) != key)
        return std::nullopt;
    return int(bar - m_bars.begin());
}

bool Chart::isToday(const Bar& bar) const
{
    return text::days(bar.time) == m_suite.config.Files123Date;
}

/// Replaces the bars from `row` on by the live ones.
void Chart::takeOver(std::size_t row)
{
    m_bars.resize(row);
    for (const dRow& live : std::span(m_prices->bars.rows()).subspan(row))
        m_bars.push_back(barOfRow(live, m_interval));
    if (!m_bars.empty())
        takeOpens();
}

/// Takes over the bars from `row` on, which are new or different, and makes room for them on the scales.
void Chart::showFrom(std::size_t row)
{
    const std::size_t count = m_prices->bars.rows().size();
    if (row == count)
        return;
    const bool isFirst = m_bars.empty();
    const bool keepsItsPlace = row + 1 == count && m_bars.size() == count;
    takeOver(row);

    const Scale before = m_scale;
    if (isFirst)
        m_scale = extremes(); // A stock's first trade: the scale of the empty chart would keep its bottom at 0.
    else if (!keepsItsPlace)
        m_scale.dMaxVolume = extremes().dMaxVolume; // A bar made of quotes may have held more than the service's.
    for (; row < count; ++row)
        makeRoom(m_bars[row]);
    if (!keepsItsPlace || m_scale.dMaxPrice != before.dMaxPrice || m_scale.dMinPrice != before.dMinPrice)
        Resize();
    else
        onChange(m_scale.dMaxVolume != before.dMaxVolume ? Change::volumeScale : Change::lastBar);
}

void Chart::setPrice(double price)
{
    if (price > 0)
        m_record->Price = price;
    m_record->Refresh(m_record->Price);
    onChange(Change::lastBar);
}

void Chart::countVolume()
{
    double all = 0, today = 0;
    for (const Bar& bar : m_bars) {
        all += bar.volume;
        today += isIntraday(m_interval) && isToday(bar) ? bar.volume : 0;
    }
    m_averageVolume = m_bars.empty() ? 0 : all / double(m_bars.size());
    if (m_prices->isLive())
        m_record->dVolume = std::max(m_record->dVolume, today / text::lakh);
}

// --- The scale

Scale Chart::extremes() const
{
    if (m_bars.empty())
        return {};
    return {std::ranges::min(m_bars, {}, &Bar::low).low, std::ranges::max(m_bars, {}, &Bar::high).high,
            std::ranges::max(m_bars, {}, &Bar::volume).volume};
}

std::string Chart::scaleKey(std::string_view end) const
{
    return m_name + std::to_string(m_interval) + std::string(end);
}

void Chart::widenBySavedScale()
{
    constexpr double farthest = 2; // times a bar's price: beyond that, the stock was split since.
    const auto saved = [this](std::string_view end) {
        return text::leadingNumber(
            m_suite.common.ReadIniValue(scaleKey(end), scaleSection, m_suite.config.DBIniFile()));
    };
    if (const double top = saved("MAX"); top <= m_scale.dMaxPrice * farthest)
        m_scale.dMaxPrice = std::max(m_scale.dMaxPrice, top);
    if (const double bottom = saved("MIN"); bottom >= m_scale.dMinPrice / farthest && bottom > 0)
        m_scale.dMinPrice = std::min(m_scale.dMinPrice, bottom);
}

void Chart::saveScale(std::string_view end, double price) const
{
    if (!isIntraday(m_interval))
        m_suite.common.WriteIniValue(scaleKey(end), text::fromNumber(price), scaleSection, m_suite.config.DBIniFile());
}

/// Sets the top of the scale a little above the price. Daily and weekly charts store it.
void Chart::SetScaleMax(double price)
{
    m_scale.dMaxPrice = text::round2(price + price * scaleStep(m_interval));
    saveScale("MAX", m_scale.dMaxPrice);
}

void Chart::SetScaleMin(double price)
{
    m_scale.dMinPrice = text::round2(price - price * scaleStep(m_interval));
    saveScale("MIN", m_scale.dMinPrice);
}

void Chart::makeRoom(const Bar& bar)
{
    if (bar.volume > m_scale.dMaxVolume)
        m_scale.dMaxVolume = bar.volume * 1.0003;
    if (bar.high > m_scale.dMaxPrice)
        SetScaleMax(bar.high);
    else if (bar.low < m_scale.dMinPrice)
        SetScaleMin(bar.low);
}

void Chart::FitScale()
{
    if (m_bars.empty())
        return;
    const Scale fitted = extremes();
    m_scale.dMaxPrice = fitted.dMaxPrice;
    m_scale.dMinPrice = fitted.dMinPrice;
    saveScale("MAX", m_scale.dMaxPrice);
    saveScale("MIN", m_scale.dMinPrice);
    if (m_interval == 2 && m_record->dOpen > 0) {
        m_scale.dMaxPrice = std::max(m_scale.dMaxPrice, m_record->dOpen);
        m_scale.dMinPrice = std::min(m_scale.dMinPrice, m_record->dOpen);
    }
    Resize();
}

void Chart::takeChoices(const Chart& before)
{
    const Scale now = extremes(), then = before.extremes();
    if (then.dMinPrice > 0) {
        m_scale.dMaxPrice = std::max(m_scale.dMaxPrice, now.dMaxPrice * before.m_scale.dMaxPrice / then.dMaxPrice);
        m_scale.dMinPrice = std::min(m_scale.dMinPrice, now.dMinPrice * before.m_scale.dMinPrice / then.dMinPrice);
    }
    HideIndicatorLines(before.m_hideLines);
}

void Chart::KeyDown(int code)
{
    if (m_bars.empty())
        return;
    if (code == desktop::keys::equals) {
        SetScaleMax(m_scale.dMaxPrice * 1.005);
        return Resize();
    }
    if (code == desktop::keys::minus) {
        SetScaleMin(m_scale.dMinPrice * 0.995);
        return Resize();
    }
    if (code == 'R' || code == 'P')
        return FitScale();
    if (m_interval != 2)
        return;

    constexpr std::pair<int, events::milliseconds> paces[] = {{'3', 3s}, {'6', 6s}, {'9', 9s}, {'8', 10s}};
    for (const auto& [key, pace] : paces) {
        if (key == code && m_timer.enabled())
            setPace(pace);
    }
    if (code == '8')
        m_suite.config.tickSource = quotes::yahooSummary;
}

// --- Levels

void Chart::Resize()
{
    m_grid.clear();
    if (!m_bars.empty())
        m_grid = m_gann.GannLevels(m_scale.dMinPrice, m_scale.dMaxPrice);
    m_levels = levelsOf({*m_record, m_interval, m_scale, m_grid, m_hideLines, alertLevels(m_suite, m_name)});
    try {
        adaptLines();
        takeLines(LinesFile::read(linesPath(), m_interval));
    } catch (const Error&) {
        m_lines.clear(); // The user learns of the error when drawing a line.
    }
    onChange(Change::layout);
}

void Chart::HideIndicatorLines(bool hide)
{
    m_hideLines = hide;
    Resize();
}

void Chart::hideAlert(double price)
{
    std::erase_if(m_levels,
                  [&](const Level& level) { return level.kind == Level::Kind::alert && level.price == price; });
    onChange(Change::layout);
}

// --- The user's lines

std::string Chart::linesPath() const
{
    const std::string priceFile = m_file.FilePath(m_interval);
    return m_suite.config.DBIniDir() + files::fileName(priceFile);
}

/// After a split, trend lines still end at an old price. A row of the old price file tells how the prices have changed
/// since.
void Chart::adaptLines() const
{
    const std::string ini = m_suite.config.DBIniFile(), path = linesPath(), name = files::fileName(path);
    const std::optional<dRow> old = dRow::read(files::readIni(ini, dfile::oldPrices, name, ""));
    if (!old || wantsOpening() || updateFailure()) // This chart may not have the new prices.
        return;
    files::removeIniKey(ini, dfile::oldPrices, name); // first, so that no line is ever adapted twice
    const auto bar = barOf(barKey(Configuration::GetDate(old->idate), m_interval));
    const double ratio = bar && old->iclose > 0 ? m_bars[std::size_t(*bar)].close / old->iclose : 1;
    if (std::abs(ratio - 1) < 0.01) // Past prices also change without a split, by a late correction.
        return;
    LinesFile file = LinesFile::read(path, m_interval);
    for (DrawnLine& line : file.lines)
        line.price = text::round2(line.price * ratio);
    file.write(path);
}

void Chart::takeLines(const LinesFile& file)
{
    m_lines.clear();
    for (const DrawnLine& line : file.lines) {
        if (barOf(line.key) && std::ranges::find(m_lines, line) == m_lines.end())
            m_lines.push_back(line);
    }
}

void Chart::changeLines(const std::function<void(std::vector<DrawnLine>&)>& change)
{
    LinesFile file = LinesFile::read(linesPath(), m_interval);
    change(file.lines);
    // A line whose bar has left the chart goes. One whose bar is yet to come, on a chart that is behind, stays.
    std::erase_if(file.lines, [this](const DrawnLine& line) {
        return !m_bars.empty() && line.key < keyOf(m_bars.back()) && !barOf(line.key);
    });
    file.write(linesPath());
    takeLines(file);
    onChange(Change::layout);
}

void Chart::addLine(const DrawnLine& line, std::optional<DrawnLine> inPlaceOf)
{
    changeLines([&](std::vector<DrawnLine>& lines) {
        std::erase_if(lines, [&](const DrawnLine& each) { return each == line || each == inPlaceOf; });
        lines.push_back(line);
    });
}

void Chart::removeLine(DrawnLine line)
{
    changeLines([&](std::vector<DrawnLine>& lines) { std::erase(lines, line); });
}

void Chart::removeLines(DrawnLine::Kind kind)
{
    changeLines([&](std::vector<DrawnLine>& lines) {
        std::erase_if(lines, [&](const DrawnLine& line) { return line.kind == kind; });
    });
}

double Chart::anchorPrice(const DrawnLine& line) const
{
    const Bar& bar = m_bars[std::size_t(barOf(line.key).value())];
    return line.atHigh ? bar.high : bar.low;
}

}
