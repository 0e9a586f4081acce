#include "shared/settings/windows/frmLoading.h"

#include <QHBoxLayout>
#include <QPainter>
#include <QScreen>
#include <QToolButton>
#include <algorithm>

#include "platform/desktop/Controls.h"
#include "platform/desktop/Strings.h"

namespace {

constexpr int margin = 16; // beside the picture and the text
constexpr int space = 22;  // above and below them
constexpr int border = 1;
constexpr int pictureSize = 34;
const int textWidth = desktop::pixels(5000) - pictureSize - 3 * margin;

/// Three price bars that rise.
class PriceBars : public QWidget
{
public:
    PriceBars() { setFixedSize(pictureSize, pictureSize); }

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        QColor color = palette().color(QPalette::Highlight);
        constexpr QRect bodies[] = {{3, 18, 7, 10}, {14, 12, 7, 11}, {25, 5, 7, 13}};
        for (const QRect& body : bodies) {
            painter.fillRect(body, color);
            painter.fillRect(QRect(body.center().x(), body.top() - 4, 1, body.height() + 8), color);
        }
    }
};

}

frmLoading::frmLoading(std::string_view message, int left, int top, std::function<void()> onStop)
    : m_onStop(std::move(onStop))
{
    setCaption("Loading...");
    setFrame({.border = false, .resizable = false, .closeBox = bool(m_onStop), .taskbar = false});
    setTopMost(true);
    setAttribute(Qt::WA_ShowWithoutActivating); // The user may be typing somewhere.
    load();
    text(message);

    centerOnScreen();
    Top(desktop::twips(screen()->availableGeometry().height() / 4)); // Above where message boxes appear.
    if (left > 0)
        Left(left);
    if (top > 0)
        Top(top);
    show();
    repaint();
}

void frmLoading::onLoad()
{
    QFrame* frame = desktop::newCard(QPalette::PlaceholderText);
    auto* outside = new QHBoxLayout(body());
    outside->setContentsMargins(0, 0, 0, 0);
    outside->addWidget(frame);

    lblMessage = new QLabel;
    lblMessage->setTextFormat(Qt::PlainText); // The text is measured before the application sets this for all labels.
    lblMessage->setWordWrap(true);
    QFont font = lblMessage->font();
    font.setBold(true);
    font.setItalic(true);
    lblMessage->setFont(font);
    auto* inside = new QHBoxLayout(frame);
    inside->setContentsMargins(margin, space, margin, space);
    inside->setSpacing(margin);
    inside->addWidget(new PriceBars);
    inside->addWidget(lblMessage);
    lblMessage->setFixedWidth(textWidth);
    Width(5000);

    if (!m_onStop)
        return;
    auto* cmdStop = new QToolButton(frame);
    cmdStop->setText(QStringLiteral("×"));
    cmdStop->setToolTip(QStringLiteral("Stop"));
    cmdStop->setAutoRaise(true);
    cmdStop->setFocusPolicy(Qt::NoFocus);
    cmdStop->setGeometry(desktop::pixels(5000) - space - border, border, space, space);
    desktop::on(cmdStop, &QToolButton::clicked, m_onStop);
}

desktop::Closing frmLoading::onClose(desktop::ClosedBy by)
{
    if (by == desktop::ClosedBy::program || !m_onStop)
        return desktop::Closing::unload;
    m_onStop();
    return desktop::Closing::refuse; // The window stays until its task has ended.
}

void frmLoading::text(std::string_view message)
{
    lblMessage->setText(desktop::qt(message));
    // Layouts learn of a longer text only from the event loop.
    int height = std::max(lblMessage->heightForWidth(textWidth), pictureSize);
    lblMessage->setFixedHeight(height);
    Height(desktop::twips(height + 2 * (space + border)));
    repaint(); // The task may not come back to the event loop for a while.
}
