#include "standins/notifier/frmCard.h"

#include <QHBoxLayout>

#include "platform/desktop/Controls.h"
#include "platform/desktop/Strings.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/ColorSettings.h"

namespace {

constexpr int cardWidth = 380; // pixels
constexpr int stripeWidth = 5;
constexpr int margin = 12;
constexpr int longestText = 160; // characters: four cards must fit on a small screen

enum class Weight { normal, bold };

QLabel* makeLabel(std::string_view content, Weight weight, const QColor& color)
{
    QString shown = desktop::qt(content);
    if (shown.size() > longestText)
        shown = shown.left(longestText) + QChar(u'…');
    auto* label = new QLabel(shown);
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    QFont font = label->font();
    font.setBold(weight == Weight::bold);
    label->setFont(font);
    QPalette palette = label->palette();
    palette.setColor(QPalette::Text, color);
    label->setPalette(palette);
    label->setForegroundRole(QPalette::Text);
    return label;
}

}

frmCard::frmCard(Suite& suite, Notice notice)
    : m_suite(suite), m_notice(std::move(notice)), m_time(suite.clock, [this] { unload(); })
{
    setCaption(m_notice.title);
    setFrame({.border = false, .resizable = false, .taskbar = false});
    // Bypasses the window manager, so that the card shows on every desktop and above a full screen, and never gets the
    // keyboard.
    setWindowFlags(windowFlags() | Qt::BypassWindowManagerHint | Qt::WindowStaysOnTopHint |
                   Qt::WindowDoesNotAcceptFocus);
    setAttribute(Qt::WA_ShowWithoutActivating);
    setCursor(Qt::PointingHandCursor);
}

/// Invalid when the notice names none.
QColor frmCard::textColor() const
{
    const GridColors colors = ReadColorSettings(m_suite, "frmGoogle").colors;
    if (m_notice.color == "GreenColor")
        return desktop::toQColor(colors.GreenColor);
    if (m_notice.color == "RedColor")
        return desktop::toQColor(colors.RedColor);
    const double number = text::leadingNumber(m_notice.color);
    return number >= 1 && number <= desktop::white ? desktop::toQColor(int(number)) : QColor();
}

void frmCard::onLoad()
{
    const QColor color = textColor();
    const QColor plain = palette().color(QPalette::Text);
    const QColor faint = desktop::mixed(plain, palette().color(QPalette::Base), 0.25);

    QFrame* frame = desktop::newCard(QPalette::PlaceholderText);
    QPalette ground; // Like its texts' colours, it outlasts a change of theme.
    ground.setColor(QPalette::Base, palette().color(QPalette::Base));
    frame->setPalette(ground);
    auto* stripe = new QWidget;
    stripe->setFixedWidth(stripeWidth);
    stripe->setPalette(QPalette(color.isValid() ? color : palette().color(QPalette::Highlight)));
    stripe->setAutoFillBackground(true);
    auto* outside = new QHBoxLayout(body());
    outside->setContentsMargins(0, 0, 0, 0);
    outside->setSpacing(0);
    outside->addWidget(stripe);
    outside->addWidget(frame);

    lblWaiting = makeLabel("", Weight::normal, faint);
    lblWaiting->setAlignment(Qt::AlignRight | Qt::AlignTop);
    lblWaiting->setFixedWidth(lblWaiting->fontMetrics().horizontalAdvance(QStringLiteral("+00000")));
    auto* heading = new QHBoxLayout;
    heading->addWidget(makeLabel(m_notice.title, Weight::bold, plain), 1);
    heading->addWidget(lblWaiting);
    auto* inside = new QVBoxLayout(frame);
    inside->setContentsMargins(margin, margin, margin, margin);
    inside->setSpacing(4);
    inside->addLayout(heading);
    if (!m_notice.text.empty())
        inside->addWidget(makeLabel(m_notice.text, Weight::bold, color.isValid() ? color : plain));
    if (!m_notice.details.empty())
        inside->addWidget(makeLabel(m_notice.details, Weight::normal, faint));

    Width(desktop::twips(cardWidth));
    Height(desktop::twips(outside->totalHeightForWidth(cardWidth)));
    m_time.start(m_notice.time);
}

void frmCard::showWaiting(std::size_t count)
{
    lblWaiting->setText(count ? desktop::qt("+" + std::to_string(count)) : QString());
}

void frmCard::mouseReleaseEvent(QMouseEvent*)
{
    unload();
}
