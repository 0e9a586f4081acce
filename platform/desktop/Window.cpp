#include "platform/desktop/Window.h"

#include <QAbstractButton>
#include <QApplication>
#include <QCloseEvent>
#include <QCursor>
#include <QKeyEvent>
#include <QPushButton>
#include <QScreen>
#include <QTimer>
#include <QToolButton>
#include <QVBoxLayout>
#include <QWindow>
#include <algorithm>
#include <optional>

#include "platform/desktop/Application.h"
#include "platform/desktop/Foreground.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "platform/desktop/Strings.h"

namespace desktop {

namespace {
/// All windows that exist, oldest first.
std::vector<Window*>& windows()
{
    static std::vector<Window*> all;
    return all;
}
}

struct Window::Parts {
    QVBoxLayout* layout;
    std::unique_ptr<Menus> menus;
    StatusBar* statusBar = nullptr;
    QPointer<QAbstractButton> defaultButton;
    QPointer<QAbstractButton> cancelButton;
    QPointer<Window> owner;
    std::optional<events::Answer<bool>> dialogOver; // given when the dialog was hidden
    std::optional<KeepsRunning> keepsRunning;
    Frame frame;
    bool topMost = false;
    bool belongsToItself = false;
    bool leaving = false;
    bool placed = false;           // by the program; else the window manager finds a place
    bool sized = false;            // by the program or the user; else by its contents
    bool inUse = false;            // since its last activation
    std::optional<QPoint> shownAt; // until the window manager has taken it

    // Place and size of the normal state. A window manager first gives a window the size of the whole screen and tells
    // only then that it is maximised, so only what lasts for a moment counts.
    QRect normal;
    QTimer movedLately;
};

Window::Window() : m_body(new QWidget(this)), m_parts(std::make_unique<Parts>())
{
    windows().push_back(this);
    m_parts->layout = new QVBoxLayout(this);
    m_parts->layout->setContentsMargins(0, 0, 0, 0);
    m_parts->layout->setSpacing(0);
    m_parts->layout->addWidget(m_body, 1);
    m_body->installEventFilter(this);
    m_parts->movedLately.setSingleShot(true);
    m_parts->movedLately.setInterval(250);
    m_parts->movedLately.callOnTimeout(this, [this] { noteNormalPlace(); });
}

Window::~Window()
{
    std::erase(windows(), this);
    m_body->removeEventFilter(this);
}

void Window::load()
{
    if (m_life != Life::made)
        return;
    m_life = Life::loaded;
    m_parts->keepsRunning.emplace();
    onLoad();
}

void Window::unload()
{
    leave(ClosedBy::program);
}

void Window::leave(ClosedBy by)
{
    if (m_life == Life::unloaded || m_parts->leaving)
        return; // onClose and onUnload may unload the window themselves.
    if (m_life == Life::loaded) {
        m_parts->leaving = true;
        auto closing = Closing::unload;
        events::guarded([&] { closing = onClose(by); });
        if (closing == Closing::unload)
            events::guarded([&] { onUnload(); });
        m_parts->leaving = false;
        if (closing == Closing::hide)
            hide();
        if (closing != Closing::unload)
            return;
    }
    m_life = Life::unloaded;
    hide();
    m_parts->keepsRunning.reset();
    if (m_parts->belongsToItself)
        deleteLater();
}

void Window::belongToItself()
{
    m_parts->belongsToItself = true;
}

void Window::deleteOwnWindows()
{
    for (bool found = true; found;) {
        auto own = std::ranges::find_if(windows(), [](Window* window) { return window->m_parts->belongsToItself; });
        found = own != windows().end();
        if (found)
            delete *own;
    }
}

Task<void> Window::showDialog(Window* owner)
{
    load();
    if (m_life != Life::loaded)
        co_return;
    setWindowFlags(flagsFor(Qt::Dialog)); // This hides a window that shows already: a task that waited for it goes on.
    if (!m_parts->placed) {
        sizeToContents();
        QRect space = owner && owner->isVisible() ? owner->frameGeometry() : screen()->availableGeometry();
        move(space.center() - rect().center());
    }
    setWindowModality(Qt::ApplicationModal);
    // A dialog without an owner still has to stay above the window that it blocks.
    setOwner(owner ? owner : dynamic_cast<Window*>(QApplication::activeWindow()));
    events::Answer<bool> over;
    m_parts->dialogOver = over;
    // A task that ends here, with the window that asked, takes the open dialog away.
    struct HideAtEnd {
        QPointer<Window> window;
        const events::Answer<bool>& over;
        ~HideAtEnd()
        {
            if (window && window->m_parts->dialogOver && !over.given())
                window->hide();
        }
    } hideAtEnd{this, over};
    show();
    co_await over; // The window may be gone now.
}

void Window::setOwner(Window* owner)
{
    m_parts->owner = owner == this ? nullptr : owner;
}

Qt::WindowFlags Window::flagsFor(Qt::WindowType type) const
{
    const Frame& frame = m_parts->frame;
    Qt::WindowFlags flags = frame.taskbar ? type : Qt::Tool;
    if (!frame.border)
        flags |= Qt::FramelessWindowHint;
    if (!frame.closeBox)
        flags |= Qt::CustomizeWindowHint | Qt::WindowTitleHint;
    if (m_parts->topMost)
        flags |= Qt::WindowStaysOnTopHint;
    return flags;
}

void Window::setFrame(const Frame& frame)
{
    m_parts->frame = frame;
    setWindowFlags(flagsFor(Qt::Window));
}

void Window::sizeToContents()
{
    bool fixed = !m_parts->frame.resizable;
    if (!m_parts->sized) {
        if (fixed) {
            setMinimumSize(0, 0);
            setMaximumSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
        }
        adjustSize();
        resize(size().expandedTo(minimumSizeHint())); // adjustSize stops at two thirds of the screen.
        if (!m_body->layout()) {                      // Controls that were placed say themselves how far they reach.
            m_parts->layout->activate();
            QRect reach = m_body->childrenRect();
            QSize missing = QSize(reach.right() + 8, reach.bottom() + 8) - m_body->size();
            resize((size() + missing.expandedTo({0, 0})).expandedTo({160, 40})); // never too small to be seen
        }
        m_parts->sized = !fixed; // A window of fixed size follows its contents each time it shows.
    }
    if (fixed)
        setFixedSize(size());
}

void Window::prepareShowing()
{
    sizeToContents();
    // The window's place may have been stored on a screen that is gone.
    QRect title(pos(), QSize(width(), 30));
    auto reachable = [&](const QScreen* screen) { return screen->availableGeometry().intersects(title); };
    if (m_parts->placed && std::ranges::none_of(QGuiApplication::screens(), reachable))
        centerOnScreen();

    noteNormalPlace();
    if (m_parts->placed && !m_parts->frame.border)
        m_parts->shownAt = pos();

    winId(); // Makes the window's handle, which knows the owner and sees the keys first.
    QWindow* handle = windowHandle();
    handle->installEventFilter(this);
    Window* owner = m_parts->owner;
    handle->setTransientParent(owner && owner->isVisible() ? owner->windowHandle() : nullptr);
}

void Window::setVisible(bool visible)
{
    load();
    if (visible == isVisible() || (visible && m_life != Life::loaded))
        return;
    if (visible) {
        prepareShowing();
        QWidget::setVisible(true);
        QTimer::singleShot(0, this, [this] { activated(); });
        return;
    }
    QWidget::setVisible(false);
    m_parts->inUse = false;
    if (auto over = std::exchange(m_parts->dialogOver, {})) {
        setWindowModality(Qt::NonModal);
        // The task that waits may destroy this window, which must not happen below the event handler that hid it.
        QTimer::singleShot(0, [over = *over] { over.give(true); });
    }
}

void Window::activated()
{
    if (isVisible() && !std::exchange(m_parts->inUse, true))
        events::guarded([this] { onActivate(); });
}

Menus& Window::menus()
{
    if (!m_parts->menus) {
        auto* bar = new QMenuBar(this);
        bar->setNativeMenuBar(false);
        m_parts->layout->setMenuBar(bar);
        m_parts->menus = std::make_unique<Menus>(bar);
    }
    return *m_parts->menus;
}

StatusBar& Window::statusBar()
{
    if (!m_parts->statusBar) {
        m_parts->statusBar = new StatusBar(this);
        m_parts->layout->addWidget(m_parts->statusBar);
    }
    return *m_parts->statusBar;
}

void Window::ShowMessage(std::string_view text)
{
    statusBar().setText(1, text);
}

std::string Window::caption() const
{
    return utf8(windowTitle());
}

void Window::setCaption(std::string_view caption)
{
    setWindowTitle(qt(caption));
}

void Window::setBackColor(Color color)
{
    QPalette palette = m_body->palette();
    palette.setColor(QPalette::Window, toQColor(color));
    m_body->setPalette(palette);
    m_body->setAutoFillBackground(true);
}

QRect Window::normalPlace() const
{
    return state() == WindowState::normal ? QRect(pos(), size()) : m_parts->normal;
}

void Window::noteNormalPlace()
{
    if (state() == WindowState::normal || m_parts->normal.isNull())
        m_parts->normal = {pos(), size()};
}

double Window::Left() const
{
    return twips(normalPlace().x());
}

double Window::Top() const
{
    return twips(normalPlace().y());
}

double Window::Width() const
{
    return twips(normalPlace().width());
}

double Window::Height() const
{
    return twips(normalPlace().height());
}

void Window::Left(double twips)
{
    m_parts->placed = true;
    move(pixels(twips), y());
}

void Window::Top(double twips)
{
    m_parts->placed = true;
    move(x(), pixels(twips));
}

void Window::Width(double twips)
{
    setSize(pixels(twips), height());
}

void Window::Height(double twips)
{
    setSize(width(), pixels(twips));
}

void Window::setSize(int width, int height)
{
    // Sizes come from files and commands, and every pixel of a window takes memory.
    const QSize largest = screen()->virtualSize().expandedTo({4096, 4096});
    width = std::min(width, largest.width());
    height = std::min(height, largest.height());
    m_parts->sized = true;
    if (m_parts->frame.resizable)
        resize(width, height);
    else
        setFixedSize(std::max(width, 1), std::max(height, 1));
}

void Window::centerOnScreen()
{
    sizeToContents();
    m_parts->placed = true;
    move(screen()->availableGeometry().center() - rect().center());
}

WindowState Window::state() const
{
    return isMinimized() ? WindowState::minimized : isMaximized() ? WindowState::maximized : WindowState::normal;
}

void Window::setState(WindowState state)
{
    noteNormalPlace();
    Qt::WindowStates kept = windowState() & ~(Qt::WindowMinimized | Qt::WindowMaximized);
    setWindowState(state == WindowState::minimized   ? kept | Qt::WindowMinimized
                   : state == WindowState::maximized ? kept | Qt::WindowMaximized
                                                     : kept);
}

void Window::setTopMost(bool topMost)
{
    m_parts->topMost = topMost;
    // Through the handle: Qt's own way takes the window off the screen for a moment.
    overrideWindowFlags(windowFlags().setFlag(Qt::WindowStaysOnTopHint, topMost));
    if (windowHandle())
        windowHandle()->setFlag(Qt::WindowStaysOnTopHint, topMost);
}

bool Window::isTopMost() const
{
    return m_parts->topMost;
}

void Window::toFront()
{
    if (isMinimized())
        setWindowState(windowState() & ~Qt::WindowMinimized);
    show();
    raise();
    takeForeground(*windowHandle());
}

void Window::flash(events::milliseconds time)
{
    QApplication::alert(this, int(time.count()));
    QTimer::singleShot(time + events::milliseconds(50), this, sendToDisplay);
}

void Window::setDefaultButton(QAbstractButton* button)
{
    auto show = [](QAbstractButton* button, bool isDefault) {
        if (auto* push = dynamic_cast<QPushButton*>(button))
            push->setDefault(isDefault);
    };
    show(m_parts->defaultButton, false);
    m_parts->defaultButton = button;
    show(button, true);
}

void Window::setCancelButton(QAbstractButton* button)
{
    m_parts->cancelButton = button;
}

void Window::closeEvent(QCloseEvent* event)
{
    event->ignore(); // `leave` does what is to be done.
    if (event->spontaneous() && !m_parts->frame.closeBox) {
        // Some window managers show a close box all the same. Then it does what Esc does.
        if (m_parts->cancelButton)
            m_parts->cancelButton->click();
        return;
    }
    leave(event->spontaneous() ? ClosedBy::user : ClosedBy::program);
}

bool Window::event(QEvent* event)
{
    if (event->type() == QEvent::Move || event->type() == QEvent::Resize)
        m_parts->movedLately.start();
    return QWidget::event(event);
}

void Window::changeEvent(QEvent* event)
{
    QWidget::changeEvent(event);
    if (event->type() != QEvent::ActivationChange || m_life != Life::loaded)
        return;
    if (!isActiveWindow()) {
        m_parts->inUse = false;
        return;
    }
    // Later, not below this event: Qt goes on to other windows, and onActivate may end a dialog that is among them.
    QTimer::singleShot(0, this, [this] {
        if (isActiveWindow())
            activated();
    });
}

void Window::keyPressEvent(QKeyEvent* event)
{
    // The keys that no control wanted arrive here.
    QPointer<QAbstractButton> button;
    int key = event->key();
    if (key == Qt::Key_Escape) {
        button = m_parts->cancelButton;
    } else if (key == Qt::Key_Return || key == Qt::Key_Enter) {
        QWidget* focus = focusWidget();
        bool onButton = dynamic_cast<QPushButton*>(focus) || dynamic_cast<QToolButton*>(focus);
        button = onButton ? static_cast<QAbstractButton*>(focus) : m_parts->defaultButton.data();
    }
    if (button)
        button->click();
    else
        event->ignore();
}

bool Window::eventFilter(QObject* object, QEvent* event)
{
    if (object == m_body) {
        if (event->type() == QEvent::Resize && m_life == Life::loaded && !isMinimized())
            events::guarded([this] { onResize(); });
        return false;
    }
    // Qt asks where a new window is while the window manager still brings it there. Without a border nothing corrects
    // that, and the next change of size would take the window to the screen's corner.
    if (event->type() == QEvent::Expose && m_parts->shownAt)
        move(*std::exchange(m_parts->shownAt, {}));
    // The window's handle has a key before any control or menu. An open menu or list keeps its keys.
    if (event->type() != QEvent::KeyPress || m_life != Life::loaded || QApplication::activePopupWidget())
        return false;
    Key key = toKey(*static_cast<QKeyEvent*>(event));
    events::guarded([&] { onKeyDown(key); });
    return key.handled;
}

std::vector<Window*> loadedWindows()
{
    std::vector<Window*> loaded;
    std::ranges::copy_if(windows(), std::back_inserter(loaded), &Window::isLoaded);
    return loaded;
}

bool raiseByCaption(std::string_view caption)
{
    Window* found = nullptr;
    for (Window* window : loadedWindows())
        if (window->caption() == caption && (!found || (window->isVisible() && !found->isVisible())))
            found = window;
    if (found)
        found->toFront();
    return found;
}

}
