#include "platform/desktop/Foreground.h"

#include <QCursor>
#include <QEvent>
#include <QGuiApplication>
#include <QWindow>
#include <cstdlib>
#include <string_view>
#include <xcb/xcb.h>

#include "platform/desktop/Window.h"

namespace desktop {

namespace {

/// Raises a window once the window manager has shown it: some put a window that takes no keyboard below the one that
/// has it.
class RaisedOnceShown final : public QObject
{
public:
    using QObject::QObject;
    bool eventFilter(QObject* object, QEvent* event) override
    {
        if (event->type() == QEvent::Expose) {
            auto& window = static_cast<QWindow&>(*object);
            window.raise();
            window.setFlag(Qt::WindowDoesNotAcceptFocus, false);
            sendToDisplay();
            deleteLater();
        }
        return false;
    }
};

}

void takeForeground(QWindow& window)
{
    window.requestActivate();
    if (QGuiApplication::platformName() != QStringLiteral("xcb"))
        return; // Qt's platform for tests offers a connection as well, and has none.
    auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    // Window managers only mark a window as "ready" when a program in the background asks for it. They do as asked when
    // the request comes as a task bar's, which passes on the user's clicks.
    constexpr std::string_view name = "_NET_ACTIVE_WINDOW";
    constexpr std::uint32_t asTaskBar = 2;
    xcb_connection_t* connection = x11->connection();
    auto asked = xcb_intern_atom(connection, 0, name.size(), name.data());
    auto* atom = xcb_intern_atom_reply(connection, asked, nullptr);
    if (!atom)
        return;
    xcb_client_message_event_t message{};
    message.response_type = XCB_CLIENT_MESSAGE;
    message.format = 32;
    message.window = xcb_window_t(window.winId());
    message.type = atom->atom;
    message.data.data32[0] = asTaskBar;
    std::free(atom);
    xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
    xcb_send_event(connection, 0, root, XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT,
                   reinterpret_cast<const char*>(&message));
    xcb_flush(connection);
}

void showWithoutKeyboard(Window& window)
{
    if (window.isVisible())
        return;
    window.load();
    window.winId(); // Makes the handle.
    QWindow* handle = window.windowHandle();
    // Not every window manager heeds the wish to show without activating. A window that takes no keyboard gets none.
    handle->setFlag(Qt::WindowDoesNotAcceptFocus);
    handle->installEventFilter(new RaisedOnceShown(handle));
    window.show();
}

void sendToDisplay()
{
    QCursor::pos();
}

}
