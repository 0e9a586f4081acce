#pragma once
// Every window of the suite is a class of its own, derived from Window:
//
//     class frmInput : public desktop::Window
//     {
//     public:
//         bool OK = false;
//         desktop::Control<QLineEdit> txtBox{*this};
//
//     protected:
//         void onLoad() override // lays out the controls, in body()
//         {
//             setCaption("SQL Save AS");
//             txtBox = new QLineEdit;
//             auto* cmdOK = desktop::newButton("&OK", [this] { OK = true; hide(); });
//             ...
//             setDefaultButton(cmdOK);
//         }
//     };
//
// A dialog is a local variable of the task that asks; its answer is read from it:
//
//     Task<void> frmSQLFilters::saveAs(std::string name)
//     {
//         frmInput input;
//         input.txtBox->setText(...);    // the first use of a control loads the window
//         co_await input.showDialog(this);
//         if (input.OK) ...
//     }
//
// Any other window belongs to itself, and is gone once it was unloaded:
//
//     m_manager = desktop::makeWindow<frmAlertsManager>(m_suite); // a WindowRef, null again after the unloading
//     m_manager->show();
//
// Hidden is not unloaded: a hidden window keeps what it shows, its timers and its tasks, and keeps the program running.
// A window that waits (for a reply, a dialog, a pause) has `events::Tasks m_tasks` as its last member.

#include <QPointer>
#include <QWidget>
#include <concepts>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/desktop/Colors.h"
#include "platform/desktop/Events.h"
#include "platform/desktop/Keys.h"
#include "platform/desktop/Twips.h"
#include "platform/events/Task.h"

class QAbstractButton;

namespace desktop {

class Menus;
class StatusBar;

enum class WindowState { normal = 0, minimized = 1, maximized = 2 };

/// Who closes a window: its user, by the close box, the window manager or the end of the session; or the program.
enum class ClosedBy { user, program };
enum class Closing { unload, hide, refuse };

/// What a window has around it. Set before it is first shown.
struct Frame {
    bool border = true;
    bool resizable = true;
    bool closeBox = true;
    bool taskbar = true; // a button there
};

class Window : public QWidget
{
public:
    Window();
    ~Window() override;

    /// Runs onLoad once, without showing anything. Showing, hiding and the first use of a Control do it too; a public
    /// function that fills the window begins with it.
    void load();
    /// From its loading to its unloading.
    bool isLoaded() const { return m_life == Life::loaded; }
    bool isUnloaded() const { return m_life == Life::unloaded; }

    /// Asks onClose, then ends the window: it is hidden, a dialog's task goes on, and a window that belongs to itself
    /// is deleted once the event handler or task that did this has returned. An unloaded window isn't used again.
    void unload();

    // show() and hide() are Qt's; both load the window first.

    /// Shows the window as a dialog and waits until it was hidden or unloaded. Centred over its owner, or on the screen
    /// without one, unless a place was set. No other window of the program can be used meanwhile; their timers, lists
    /// and tasks go on.
    Task<void> showDialog(Window* owner = nullptr);

    /// Keeps this window above another one, for windows that are no dialogs. Set before showing.
    void setOwner(Window* owner);

    /// Where the controls are, in a layout or placed. The menu bar stands above it, the status bar below.
    QWidget* body() { return m_body; }
    Menus& menus();
    StatusBar& statusBar();
    /// Shows the text in the first panel of the status bar.
    void ShowMessage(std::string_view text);

    std::string tag;

    std::string caption() const;
    void setCaption(std::string_view caption);
    void setBackColor(Color color);

    // Place and size in twips. They stay those of the normal state while the window is maximised or minimised.
    double Left() const;
    double Top() const;
    double Width() const;
    double Height() const;
    void Left(double twips);
    void Top(double twips);
    void Width(double twips);
    void Height(double twips);
    void centerOnScreen();

    WindowState state() const;
    void setState(WindowState state);
    void setFrame(const Frame& frame);
    void setTopMost(bool topMost);
    bool isTopMost() const;

    /// Shows the window, if need be from its icon, above all others and with the keyboard.
    void toFront();
    /// Asks for attention in the task bar for a time. Nothing while the window is in use.
    void flash(events::milliseconds time);

    /// Enter presses the default button where no other button or text of several lines has the keyboard, Esc the cancel
    /// button, also where it can't be seen.
    void setDefaultButton(QAbstractButton* button);
    void setCancelButton(QAbstractButton* button);

    void setVisible(bool visible) override;

protected:
    /// Lays out and fills the window, once, before anything of it shows.
    virtual void onLoad() {}
    /// Follows the first showing, whether or not the window manager gives the keyboard, and each time the user comes
    /// back to the window.
    virtual void onActivate() {}
    /// The body has a new size; also before the first showing. Not called while the window is minimised.
    virtual void onResize() {}
    /// The window is about to close.
    virtual Closing onClose(ClosedBy) { return Closing::unload; }
    /// The last event of a loaded window.
    virtual void onUnload() {}
    /// Every key pressed in this window, before its controls and menus have it.
    virtual void onKeyDown(Key&) {}

    bool event(QEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void changeEvent(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    template <class T, class... Arguments>
    friend auto makeWindow(Arguments&&... arguments);
    friend class Application;
    enum class Life { made, loaded, unloaded };
    struct Parts;

    void leave(ClosedBy by);
    void belongToItself();
    static void deleteOwnWindows();
    void activated();
    void prepareShowing();
    void sizeToContents();
    void setSize(int width, int height); // pixels
    QRect normalPlace() const;
    void noteNormalPlace();
    Qt::WindowFlags flagsFor(Qt::WindowType type) const;

    Life m_life = Life::made;
    QWidget* m_body;
    std::unique_ptr<Parts> m_parts;
};

/// A control that others use, perhaps before the window was shown: the first use loads the window, whose onLoad makes
/// the control.
template <class T>
class Control
{
public:
    explicit Control(Window& window) : m_window(window) {}
    Control(const Control&) = delete;
    Control& operator=(T* control)
    {
        m_control = control;
        return *this;
    }
    T* get() const
    {
        if (!m_control)
            m_window.load();
        return m_control;
    }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    operator T*() const { return get(); }

private:
    Window& m_window;
    T* m_control = nullptr;
};

/// A window that belongs to itself, as others hold it: null once it was unloaded.
template <class T>
class WindowRef
{
public:
    WindowRef(T* window = nullptr) : m_window(window), m_base(window) {}
    T* get() const { return m_base && !m_base->isUnloaded() ? m_window : nullptr; }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    explicit operator bool() const { return get() != nullptr; }

private:
    T* m_window;
    QPointer<Window> m_base;
};

/// Makes a window that belongs to itself.
template <class T, class... Arguments>
auto makeWindow(Arguments&&... arguments)
{
    auto* window = new T(std::forward<Arguments>(arguments)...);
    window->Window::belongToItself();
    return WindowRef<T>(window);
}

/// The loaded windows of this program, oldest first.
std::vector<Window*> loadedWindows();

/// Brings the window with exactly this caption to the front; false when no loaded one has it.
bool raiseByCaption(std::string_view caption);

}
