#include "main/notifications/frmNotifySettings.h"

#include <QFrame>
#include <QLabel>
#include <QMouseEvent>
#include <QPushButton>
#include <algorithm>

#include "main/notifications/NotifySwitches.h"
#include "platform/desktop/Strings.h"
#include "shared/settings/windows/DialogParts.h"

using desktop::pixels;

namespace {

constexpr double columnWidth = 4500; // twips
constexpr double entryHeight = 220;
constexpr int fontSize = 10;

/// The room above the first row of a group, in twips.
double AddTop(int row)
{
    if (row == 3)
        return 80;
    return row == 5 || row == 14 || row == 23 ? 100 : 0;
}

const NotifyCondition& condition(int number)
{
    return *std::ranges::find(notifyConditions(), number, &NotifyCondition::number);
}

QFrame* line(QFrame::Shape shape)
{
    auto* line = new QFrame;
    line->setFrameStyle(int(shape) | int(QFrame::Plain));
    line->setForegroundRole(QPalette::Mid);
    return line;
}

}

frmNotifySettings::frmNotifySettings(NotifySwitches& switches)
    : m_switches(switches), m_entries(NotifySwitches::removeAll + 1)
{
    setCaption("Notification Settings - Brackmoor");
    setFrame({.resizable = false});
}

void frmNotifySettings::onLoad()
{
    m_dailyTitle = addTitle("Daily Indicators", "Click for Daily File");
    m_weeklyTitle = addTitle("Weekly Indicators", "Click for Weekly File");
    auto column = [this](QLabel* title, int offset) {
        auto* rows = new QVBoxLayout;
        rows->addWidget(title);
        for (int row = 1; row <= NotifyCondition::perPeriod; ++row) {
            const NotifyCondition& each = condition(offset + row);
            const std::string caption =
                (row < 10 ? "  " : " ") + std::to_string(row) + ". " + std::string(each.caption);
            rows->addSpacing(pixels(AddTop(row)));
            rows->addWidget(addEntry(each.number, caption, each.toolTip));
        }
        return rows;
    };
    auto* columns = new QHBoxLayout;
    columns->addLayout(column(m_dailyTitle, 0));
    columns->addWidget(line(QFrame::VLine));
    columns->addLayout(column(m_weeklyTitle, NotifyCondition::perPeriod));

    QVBoxLayout* layout = dialogLayout(*this);
    layout->setSpacing(0);
    layout->addLayout(columns);
    layout->addSpacing(pixels(100));
    layout->addWidget(line(QFrame::HLine));
    layout->addSpacing(pixels(100));
    for (int number = 2 * NotifyCondition::perPeriod + 1; number <= NotifyCondition::last; ++number)
        layout->addWidget(addEntry(number, condition(number).caption));
    layout->addSpacing(pixels(150));
    layout->addWidget(addEntry(NotifySwitches::removeAll, "Notifications - Remove All"));

    auto* cmdClose = new QPushButton(QStringLiteral("Close"));
    layout->addSpacing(pixels(100));
    layout->addLayout(buttonRow({cmdClose}));
    setCancelButton(cmdClose);
    desktop::on(cmdClose, &QPushButton::clicked, [this] { unload(); });
    showChoice();
}

QLabel* frmNotifySettings::addTitle(const char* caption, const char* toolTip)
{
    auto* title = new QLabel(desktop::qt(caption));
    QFont font = title->font();
    font.setBold(true);
    title->setFont(font);
    title->setToolTip(desktop::qt(toolTip));
    title->setAlignment(Qt::AlignCenter);
    title->setMargin(4);
    title->setMinimumWidth(pixels(columnWidth));
    title->setCursor(Qt::PointingHandCursor);
    title->installEventFilter(this);
    return title;
}

QLabel* frmNotifySettings::addEntry(int number, std::string_view caption, std::string_view toolTip)
{
    auto* entry = new QLabel(desktop::qt(caption));
    QFont font(QStringLiteral("Courier New"), fontSize);
    font.setStyleHint(QFont::Monospace);
    entry->setFont(font);
    entry->setTextFormat(Qt::PlainText);
    entry->setToolTip(desktop::qt(toolTip));
    entry->setMinimumHeight(pixels(entryHeight));
    entry->setAutoFillBackground(true);
    if (number > 2 * NotifyCondition::perPeriod)
        entry->setAlignment(Qt::AlignCenter);
    entry->installEventFilter(this);
    return m_entries[std::size_t(number)] = entry;
}

void frmNotifySettings::pick(int number)
{
    m_switches.pick(number);
    m_hovered = nullptr; // An entry that was just cleared looks it.
    showChoice();
}

void frmNotifySettings::showChoice()
{
    for (int number = 1; number <= NotifySwitches::removeAll; ++number) {
        QLabel* entry = Filter(number);
        const bool chosen = m_switches.NotifyFlags[std::size_t(number)];
        QPalette colors = palette();
        colors.setColor(QPalette::Window, colors.color(QPalette::Base));
        if (chosen || entry == m_hovered) {
            colors.setColor(QPalette::Window,
                            chosen ? colors.color(QPalette::Active, QPalette::Highlight) : Qt::yellow);
            colors.setColor(QPalette::WindowText, chosen ? Qt::white : Qt::black);
        }
        entry->setBackgroundRole(QPalette::Window);
        entry->setPalette(colors);
    }
}

void frmNotifySettings::onKeyDown(desktop::Key& key)
{
    if (key.is('R', desktop::keys::ctrl)) {
        key.handled = true;
        pick(NotifySwitches::removeAll);
    }
}

bool frmNotifySettings::eventFilter(QObject* object, QEvent* event)
{
    const auto entry = std::ranges::find(m_entries, object);
    const bool isEntry = entry != m_entries.end();
    const QEvent::Type type = event->type();
    if (isEntry && (type == QEvent::Enter || type == QEvent::Leave)) {
        m_hovered = type == QEvent::Enter ? object : nullptr;
        showChoice();
    } else if (type == QEvent::MouseButtonPress && static_cast<QMouseEvent*>(event)->button() == Qt::LeftButton) {
        if (isEntry)
            pick(int(entry - m_entries.begin()));
        else if (object == m_dailyTitle && onDaily)
            events::guarded(onDaily);
        else if (object == m_weeklyTitle && onWeekly)
            events::guarded(onWeekly);
    }
    return Window::eventFilter(object, event);
}
