#include "main/picker/LabelPicker.h"

#include <QFrame>
#include <QLabel>
#include <QMouseEvent>
#include <algorithm>

#include "platform/desktop/Controls.h"
#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "shared/settings/windows/Look.h"

using desktop::pixels;

namespace {

QFrame* line(QFrame::Shape shape)
{
    auto* line = new QFrame;
    line->setFrameStyle(int(shape) | int(QFrame::Plain));
    line->setForegroundRole(QPalette::Mid);
    return line;
}

}

std::string LabelPicker::numbered(int row, std::string_view caption)
{
    return (row < 10 ? "  " : " ") + std::to_string(row) + ". " + std::string(caption);
}

void LabelPicker::layOut(const Size& size, const Column& daily, const Column& weekly, const std::vector<Entry>& below)
{
    setFrame({.resizable = false});
    m_removeAll = below.back().number;
    m_dailyTitle = makeTitle(daily.title, "Click for Daily File", size);
    m_weeklyTitle = makeTitle(weekly.title, "Click for Weekly File", size);
    auto stack = [&](const std::vector<Entry>& entries, QLabel* title) {
        auto* rows = new QVBoxLayout;
        if (title)
            rows->addWidget(title);
        for (const Entry& entry : entries) {
            QLabel* label = makeEntry(entry, size);
            if (!title)
                label->setAlignment(Qt::AlignCenter);
            rows->addSpacing(pixels(entry.gapAbove));
            rows->addWidget(label);
        }
        return rows;
    };
    auto* columns = new QHBoxLayout;
    columns->addLayout(stack(daily.entries, m_dailyTitle));
    columns->addWidget(line(QFrame::VLine));
    columns->addLayout(stack(weekly.entries, m_weeklyTitle));

    auto* cmdClose = desktop::newButton("Close", [this] { unload(); });
    setCancelButton(cmdClose);

    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->setSpacing(0);
    layout->setContentsMargins(8, 2, 8, 8); // The longest picker just fits a screen of 768 lines.
    layout->addLayout(columns);
    layout->addSpacing(pixels(50));
    layout->addWidget(line(QFrame::HLine));
    layout->addLayout(stack(below, nullptr));
    layout->addSpacing(pixels(50));
    layout->addLayout(desktop::buttonRow({cmdClose}));
    whenColorsChange(*this, [this] { RefreshSelection(); });
    RefreshSelection();
}

QLabel* LabelPicker::makeTitle(std::string_view caption, std::string_view toolTip, const Size& size)
{
    auto* title = desktop::inBold(new QLabel(desktop::qt(caption)));
    title->setToolTip(desktop::qt(toolTip));
    title->setAlignment(Qt::AlignCenter);
    title->setMargin(4);
    title->setMinimumWidth(pixels(size.columnWidth));
    title->setCursor(Qt::PointingHandCursor);
    title->installEventFilter(this);
    return title;
}

QLabel* LabelPicker::makeEntry(const Entry& entry, const Size& size)
{
    auto* label = new QLabel(desktop::qt(entry.caption));
    QFont font(QStringLiteral("Courier New"), size.fontSize);
    font.setStyleHint(QFont::Monospace);
    label->setFont(font);
    label->setToolTip(desktop::qt(entry.toolTip));
    label->setFixedHeight(pixels(size.entryHeight));
    label->setAutoFillBackground(true);
    label->setBackgroundRole(QPalette::Window);
    label->installEventFilter(this);
    return m_entries[entry.number] = label;
}

void LabelPicker::RefreshSelection()
{
    for (const auto& [number, entry] : m_entries) {
        const bool chosen = isChosen(number);
        QPalette colors = palette();
        colors.setColor(QPalette::Window, colors.color(QPalette::Base));
        if (chosen || entry == m_hovered) {
            colors.setColor(QPalette::Window,
                            chosen ? colors.color(QPalette::Active, QPalette::Highlight) : Qt::yellow);
            colors.setColor(QPalette::WindowText, chosen ? Qt::white : Qt::black);
        }
        entry->setPalette(colors);
    }
}

void LabelPicker::onKeyDown(desktop::Key& key)
{
    if (!key.is('R', desktop::keys::ctrl))
        return;
    key.handled = true;
    pick(m_removeAll);
    RefreshSelection();
}

bool LabelPicker::eventFilter(QObject* object, QEvent* event)
{
    const QEvent::Type type = event->type();
    // The second of two quick clicks comes as a double click.
    const bool clicked = (type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick) &&
                         static_cast<QMouseEvent*>(event)->button() == Qt::LeftButton;
    if (!clicked && type != QEvent::Enter && type != QEvent::Leave)
        return Window::eventFilter(object, event);

    const auto entry = std::ranges::find_if(m_entries, [&](const auto& each) { return each.second == object; });
    if (entry != m_entries.end()) {
        // A click takes the yellow away too, so that an entry that it has cleared looks cleared.
        m_hovered = type == QEvent::Enter ? object : nullptr;
        if (clicked)
            events::guarded([&] { pick(entry->first); });
        RefreshSelection();
    } else if (clicked && (object == m_dailyTitle || object == m_weeklyTitle)) {
        events::guarded([&] { onPeriod(object == m_dailyTitle ? Period::daily : Period::weekly); });
    }
    return Window::eventFilter(object, event);
}
