#include "shared/settings/windows/frmAbout.h"

#include <QApplication>
#include <QLabel>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>
#include <algorithm>

#include "platform/desktop/Clipboard.h"
#include "platform/desktop/Controls.h"
#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "shared/settings/Suite.h"

namespace {

/// A text with an action for a double click.
class MessageText : public QLabel
{
public:
    explicit MessageText(std::function<void()> onDoubleClick) : m_onDoubleClick(std::move(onDoubleClick)) {}

protected:
    void mouseDoubleClickEvent(QMouseEvent*) override { m_onDoubleClick(); }

private:
    std::function<void()> m_onDoubleClick;
};

/// Qt breaks a long path or address in few places. Invisible characters make more of them.
QString breakable(QString text)
{
    constexpr int longest = 40;
    int run = 0;
    for (qsizetype i = 0; i < text.size(); ++i) {
        run = text[i].isSpace() ? 0 : run + 1;
        bool afterSeparator = run > longest / 2 && QStringLiteral("/\\&?=,;_-.|").contains(text[i]);
        if (afterSeparator || run > longest) {
            text.insert(++i, QChar(0x200B));
            run = 0;
        }
    }
    return text;
}

/// Places the box below those that are open: in the middle of the screen, one would cover the text of another.
void placeBelowOthers(frmAbout& box)
{
    constexpr int titleBar = 30; // pixels; that of a box which has only just opened isn't known yet
    int top = 0;
    for (desktop::Window* window : desktop::loadedWindows())
        if (dynamic_cast<frmAbout*>(window) && window->isVisible())
            top = std::max(top, window->y() + window->height() + titleBar);
    if (top == 0)
        return;
    box.centerOnScreen();
    const QRect space = box.screen()->availableGeometry();
    box.Top(desktop::twips(top + box.height() + titleBar <= space.bottom() ? top : space.top() + titleBar));
}

}

frmAbout::frmAbout(Suite& suite, MessageBox box)
    : m_suite(suite), m_box(std::move(box)), Timer1(suite.clock, [this] { pressFirst(); })
{
    setCaption(m_box.title);
    setFrame({.resizable = false, .closeBox = false, .taskbar = false});
    setTopMost(true);
}

void frmAbout::onLoad()
{
    // The box appears where the user works, not on the first of several screens.
    if (QWidget* active = QApplication::activeWindow())
        setScreen(active->screen());

    cmdOK = desktop::newButton(m_box.firstButton, [this] { pressFirst(); });
    cmdCancel = desktop::newButton(m_box.secondButton, [this] { answer(false); });
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    if (!m_box.text.empty())
        layout->addWidget(makeText(), 1);
    layout->addLayout(desktop::buttonRow({cmdOK, cmdCancel}));

    // A notice has one button. Esc closes it as well, through the hidden second button.
    cmdCancel->setVisible(!m_box.secondButton.empty());
    setDefaultButton(m_box.secondIsDefault ? cmdCancel : cmdOK);
    setCancelButton(cmdCancel);
    Timer1.start(std::chrono::seconds(m_box.seconds));
    placeBelowOthers(*this);
}

/// The text, as wide as its lines need, within reason. A text that doesn't fit on the screen scrolls.
QWidget* frmAbout::makeText()
{
    auto* text = desktop::inBold(new MessageText([this] { copy(); }));
    text->setText(breakable(desktop::qt(m_box.text)));
    text->setToolTip(QStringLiteral("Ctrl+C Or Double Click to Copy Text"));
    text->setAlignment(Qt::AlignLeft | Qt::AlignTop);

    int em = text->fontMetrics().height();
    int width = std::clamp(text->sizeHint().width() + 1, 20 * em, 34 * em);
    text->setWordWrap(true);
    int height = text->heightForWidth(width);
    int highest = screen()->availableGeometry().height() / 2;
    if (height <= highest) {
        text->setFixedSize(width, std::max(height, 2 * em));
        return text;
    }
    text->setFixedSize(width, height);
    auto* area = new QScrollArea;
    area->setFrameShape(QFrame::NoFrame);
    area->setBackgroundRole(QPalette::Base);
    area->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    area->setFixedSize(width + area->verticalScrollBar()->sizeHint().width() + 8, highest);
    area->setWidget(text);
    return area;
}

void frmAbout::onActivate()
{
    (m_box.secondIsDefault ? cmdCancel : cmdOK)->setFocus();
}

void frmAbout::onKeyDown(desktop::Key& key)
{
    if (key.is('C', desktop::keys::ctrl)) {
        copy();
        key.handled = true;
    }
}

void frmAbout::copy()
{
    desktop::copyText(m_box.text);
}

void frmAbout::pressFirst()
{
    if (m_box.firstButton != "Contact Author")
        answer(true);
    else if (m_tasks.idle()) // The timer may tick again while the messenger is being started.
        m_tasks.start(contactAuthor());
}

/// Opens the messenger. The box stays open when that isn't possible; the user was told why.
Task<void> frmAbout::contactAuthor()
{
    Configuration& config = m_suite.config;
    if (!co_await config.AppExists(config.OstrynExe(), "Brackmoor - Messenger") || !co_await config.InternetCheck())
        co_return;
    m_suite.common.PostServerLog("Contact Author", 3);
    m_suite.common.StartScrambled(config.OstrynExe(), m_suite.common.stampedCommand("MESSENGER", "ABCD"),
                                  programs::WindowStyle::hidden);
    answer(true);
}

void frmAbout::answer(bool first)
{
    Timer1.stop();
    OKClicked = first;
    hide();
}
