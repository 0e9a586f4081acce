#include "stickynote/frmSticky.h"

#include <QCursor>
#include <QGuiApplication>
#include <QLabel>
#include <QMouseEvent>
#include <QScreen>
#include <algorithm>

#include "platform/desktop/Strings.h"
#include "platform/text/Numbers.h"
#include "platform/text/Perc.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

using desktop::pixels;
using desktop::rgb;

namespace {

constexpr std::chrono::seconds refreshInterval(6);

constexpr desktop::Color plate = rgb(64, 64, 64);
constexpr desktop::Color yellow = rgb(255, 255, 0);
constexpr desktop::Color rising = rgb(0, 255, 0);
constexpr desktop::Color falling = rgb(255, 128, 128);
constexpr desktop::Color stopped = rgb(144, 144, 144);

// Twips
constexpr int margin = 50;
constexpr int gap = 100;

constexpr std::string_view layoutSection = "Settings";
constexpr std::string_view layoutKey = "StickyHr";

void setColor(QLabel* label, desktop::Color color)
{
    QPalette palette = label->palette();
    palette.setColor(QPalette::WindowText, desktop::toQColor(color));
    label->setPalette(palette);
}

QLabel* makeLabel(QWidget* parent, std::string_view family, double points)
{
    auto* label = new QLabel(parent);
    QFont font(desktop::qt(family));
    font.setPointSizeF(points);
    font.setBold(true);
    label->setFont(font);
    return label;
}

}

frmSticky::frmSticky(Note note, Suite& suite)
    : m_note(std::move(note)), m_suite(suite), m_client(suite.clock), m_timer(suite.clock, [this] {
          if (!isRefreshing())
              m_tasks.start(refresh());
      })
{
}

void frmSticky::onLoad()
{
    setCaption("Sticky - " + m_note.SName);
    setFrame({.border = false, .resizable = false, .taskbar = false});
    setTopMost(true);
    setBackColor(plate);

    lblName = makeLabel(body(), "Calibri", 21.75);
    lblPrice = makeLabel(body(), "Arial Narrow", 36);
    lblChange = makeLabel(body(), "Arial Narrow", 24);
    lblName->setText(desktop::qt(text::replace(m_note.SName, "^", "")));
    lblChange->setToolTip(
        QStringLiteral("Hot Keys: H = Horizontal, V = Vertical, +- = Text Size, X = Close, Double Click = Close"));
    setAttribute(Qt::WA_AlwaysShowToolTips); // The note is seldom the window in use.

    const std::string stored = m_suite.common.ReadIniValue(layoutKey, layoutSection, {}, "1");
    m_layout = text::number(stored).value_or(1) == 1 ? Layout::horizontal : Layout::vertical;
    showPrice(m_note.refreshON);
    placeAtMouse();
    if (!followsPrice()) {
        if (m_suite.marketTime.session() != MarketTime::Session::after)
            return;
        m_tasks.start(refresh());
    }
    m_timer.start(refreshInterval);
}

// --- The price

Task<void> frmSticky::refresh()
{
    Configuration& config = m_suite.config;
    if (config.TakeNewDay()) { // The note goes on like one that was opened before the new day's start.
        m_note.opening = double(config.Files123OpenTime());
        m_note.dClose = 0;
    }
    std::optional<quotes::Day> quote;
    if (co_await isOfToday())
        quote = co_await latestQuote(m_note, m_suite, m_client);
    if (quote && quote->price != m_note.Price && !followsPrice())
        quote.reset(); // The note keeps the price that it came with, which is not the day's last.
    if (quote) {
        m_note.Price = quote->price;
        m_note.quotedAt = m_suite.clock.now();
        m_note.dClose = m_note.dClose > 0 ? m_note.dClose : quote->close;
    }
    showPrice(quote.has_value());
}

/// Whether a price of this moment belongs beside the close that the note compares with. Before the opening the service
/// still tells of the last day.
Task<bool> frmSticky::isOfToday()
{
    const MarketTime& time = m_suite.marketTime;
    const Moment opening = text::fromMinutes(text::whole(m_note.opening));
    // The last close is the one from which the opening's day counts, though that day's files may not be here.
    const std::int64_t day = std::max(m_suite.config.Files123Date, text::days(opening)); // 0 when nobody knows
    co_return co_await time.confirm() && (day == 0 || time.day() <= day) && time.now() >= opening;
}

void frmSticky::showPrice(bool isPresent)
{
    const double change = text::Perc(m_note.Price, m_note.dClose);
    // An old price keeps its texts: the close from which the change counts may have been reset for a new day.
    if (isPresent || lblPrice->text().isEmpty()) {
        lblPrice->setText(desktop::qt(text::fixed(m_note.Price, 2)));
        lblChange->setText(m_note.dClose > 0 ? desktop::qt(text::fixed(change, 2) + "%") : QString());
    }
    setColor(lblName, isPresent ? yellow : stopped);
    setColor(lblPrice, isPresent ? desktop::white : stopped);
    setColor(lblChange, !isPresent ? stopped : change >= 0 ? rising : falling);
    ArrangeLabels();
}

// --- Layout

void frmSticky::ArrangeLabels()
{
    const auto labels = {lblName, lblPrice, lblChange};
    QSize largest;
    for (QLabel* label : labels) {
        label->adjustSize();
        largest = largest.expandedTo(label->size());
    }

    QPoint place(pixels(margin), 0);
    for (QLabel* label : labels) {
        if (m_layout == Layout::horizontal) {
            label->move(place.x(), (largest.height() - label->height()) / 2);
            place.rx() += label->width() + pixels(gap);
        } else {
            label->move(place);
            place.ry() += label->height() - pixels(gap); // into the space below the letters
        }
    }

    const QRect last = lblChange->geometry();
    if (m_layout == Layout::horizontal) {
        Width(desktop::twips(last.x() + last.width()) + margin);
        Height(desktop::twips(largest.height()));
    } else {
        Width(desktop::twips(largest.width()) + 2 * gap);
        Height(desktop::twips(last.y() + last.height()) + gap);
    }
}

/// Window managers find no place for a window without a border: each note would hide the last in the screen's corner.
void frmSticky::placeAtMouse()
{
    const QPoint mouse = QCursor::pos();
    const QScreen* under = QGuiApplication::screenAt(mouse);
    const QRect space = (under ? under : screen())->availableGeometry();
    Left(desktop::twips(std::max(space.x(), std::min(mouse.x(), space.x() + space.width() - width()))));
    Top(desktop::twips(std::max(space.y(), std::min(mouse.y(), space.y() + space.height() - height()))));
}

void frmSticky::chooseLayout(Layout layout)
{
    m_layout = layout;
    ArrangeLabels();
    m_suite.common.StoreChoice(layoutKey, layout == Layout::horizontal ? "1" : "0", layoutSection);
}

void frmSticky::changeTextSize(int points)
{
    for (QLabel* label : {lblName, lblPrice, lblChange}) {
        QFont font = label->font();
        if (font.pointSizeF() + points < 1)
            continue;
        font.setPointSizeF(font.pointSizeF() + points);
        label->setFont(font);
    }
    ArrangeLabels();
}

// --- Keys and mouse. The labels pass their clicks on.

void frmSticky::onKeyDown(desktop::Key& key)
{
    switch (key.code) {
    case desktop::keys::equals:
        return changeTextSize(1);
    case desktop::keys::minus:
        return changeTextSize(-1);
    case 'H':
        return chooseLayout(Layout::horizontal);
    case 'V':
        return chooseLayout(Layout::vertical);
    case 'X':
    case desktop::keys::escape:
    case desktop::keys::del:
    case desktop::keys::end:
        return unload();
    }
}

void frmSticky::mousePressEvent(QMouseEvent* event)
{
    m_grip = event->position().toPoint(); // Not by pos(), which can be the screen's corner until the first move.
}

void frmSticky::mouseMoveEvent(QMouseEvent* event)
{
    if (event->buttons() == Qt::LeftButton)
        move(event->globalPosition().toPoint() - m_grip);
}

void frmSticky::mouseDoubleClickEvent(QMouseEvent*)
{
    unload();
}
