#include "platform/desktop/Window.h"

#include <QCloseEvent>
#include <QLineEdit>
#include <QPushButton>
#include <QScreen>
#include <QTest>
#include <QVBoxLayout>
#include <gmock/gmock.h>

#include "platform/desktop/Application.h"
#include "platform/desktop/Dialogs.h"
#include "platform/desktop/Foreground.h"
#include "platform/desktop/Monitors.h"
#include "platform/desktop/Strings.h"
#include "platform/events/Clock.h"

using namespace desktop;
using namespace std::chrono_literals;
using testing::ElementsAre;

namespace {

/// Notes what happens to it.
class NoteWindow : public Window
{
public:
    explicit NoteWindow(std::vector<std::string>& log, std::string caption = "Note") : m_log(log), m_caption(caption) {}
    ~NoteWindow() override { m_log.push_back("gone"); }

    Control<QLineEdit> txtName{*this};
    Control<QPushButton> cmdOK{*this};
    Control<QPushButton> cmdCancel{*this};
    Closing whenClosed = Closing::unload;
    std::function<void(Key&)> key;
    std::function<void()> activate;
    std::string answer;

protected:
    void onLoad() override
    {
        m_log.push_back("load");
        setCaption(m_caption);
        txtName = new QLineEdit;
        cmdOK = new QPushButton(QStringLiteral("&OK"));
        cmdCancel = new QPushButton(body()); // Not in the layout and hidden, as windows have one only for Esc.
        cmdCancel->hide();
        auto* layout = new QVBoxLayout(body());
        layout->addWidget(txtName);
        layout->addWidget(cmdOK);
        setDefaultButton(cmdOK);
        setCancelButton(cmdCancel);
        on(cmdOK.get(), &QPushButton::clicked, [this] {
            answer = utf8(txtName->text());
            hide();
        });
        on(cmdCancel.get(), &QPushButton::clicked, [this] { unload(); });
    }
    void onActivate() override
    {
        if (m_log.back() != "activate") // Other programs on the display take the keyboard and give it back.
            m_log.push_back("activate");
        if (activate)
            activate();
    }
    Closing onClose(ClosedBy by) override
    {
        m_log.push_back(by == ClosedBy::user ? "close by user" : "close by program");
        return whenClosed;
    }
    void onUnload() override { m_log.push_back("unload"); }
    void onKeyDown(Key& pressed) override
    {
        if (key)
            key(pressed);
    }

private:
    std::vector<std::string>& m_log;
    std::string m_caption;
};

void settle()
{
    QTest::qWait(30);
}

void press(Window& window, Qt::Key key, Qt::KeyboardModifiers modifiers = {})
{
    QTest::keyClick(window.windowHandle(), key, modifiers); // as the display sends it: the window first
}

void closeByUser(Window& window)
{
    QCloseEvent event;
    QSpontaneKeyEvent::setSpontaneous(&event); // as one that the window manager sends
    qApp->notify(&window, &event);
}

TEST(Window, LoadsOnceAtTheFirstUseOfAControlAndStaysLoadedWhileHidden)
{
    std::vector<std::string> log;
    {
        NoteWindow window(log);
        EXPECT_FALSE(window.isLoaded());
        window.txtName->setText(QStringLiteral("ACC"));
        EXPECT_TRUE(window.isLoaded());
        EXPECT_FALSE(window.isVisible());
        window.show();
        settle();
        window.hide();
        log.push_back("hidden");
        window.show();
        settle();
        EXPECT_EQ(utf8(window.txtName->text()), "ACC");
    }
    EXPECT_THAT(log, ElementsAre("load", "activate", "hidden", "activate", "gone"));
    EXPECT_TRUE(loadedWindows().empty());
}

TEST(Window, ClosingCanBeRefusedOrHideTheWindowAndKnowsWhoCloses)
{
    std::vector<std::string> log;
    auto window = makeWindow<NoteWindow>(log);
    auto* raw = window.get();
    window->show();
    settle();
    log.clear();

    window->whenClosed = Closing::refuse;
    window->unload();
    EXPECT_TRUE(window->isVisible());
    window->whenClosed = Closing::hide;
    closeByUser(*window);
    EXPECT_FALSE(window->isVisible());
    EXPECT_TRUE(window->isLoaded());
    window->whenClosed = Closing::unload;
    window->close();
    EXPECT_FALSE(window);     // Nobody finds it any more,
    raw->tag = "still there"; // but its own event handler may go on.
    settle();
    EXPECT_THAT(log, ElementsAre("close by program", "close by user", "close by program", "unload", "gone"));
}

Task<void> ask(Window* owner, std::vector<std::string>& log, std::string name, std::string* answer)
{
    NoteWindow dialog(log, name);
    co_await dialog.showDialog(owner);
    *answer = name + ":" + dialog.answer;
}

Window* named(std::string_view caption)
{
    for (Window* window : loadedWindows())
        if (window->caption() == caption)
            return window;
    return nullptr;
}

TEST(Window, DialogsAreAwaitedWhileTimersAndOtherTasksGoOnAndEndInAnyOrder)
{
    std::vector<std::string> log;
    std::string first, second;
    int ticks = 0;
    events::SystemClock clock;
    events::Timer timer(clock, [&] { ++ticks; });
    timer.start(5ms);
    NoteWindow owner(log, "Main");
    owner.show();
    events::Tasks tasks;
    tasks.start(ask(&owner, log, "First", &first));
    settle();
    tasks.start(ask(&owner, log, "Second", &second)); // as a timer's message box comes on top of an open dialog
    ticks = 0;
    EXPECT_TRUE(QTest::qWaitFor([&] { return ticks > 2; }));
    EXPECT_EQ(first + second, "");

    auto* below = static_cast<NoteWindow*>(named("First"));
    ASSERT_TRUE(below);
    below->txtName->setText(QStringLiteral("ACC"));
    below->cmdOK->click(); // The first one is answered while the second is open.
    EXPECT_EQ(first, "") << "the task must not go on below the dialog's own event handler";
    settle();
    EXPECT_EQ(first, "First:ACC");
    EXPECT_EQ(second, "");

    closeByUser(*named("Second"));
    settle();
    EXPECT_EQ(second, "Second:");
    EXPECT_TRUE(tasks.idle());
    EXPECT_EQ(loadedWindows(), std::vector<Window*>{&owner});
}

TEST(Window, AnOpenDialogGoesWithTheTaskThatAsked)
{
    std::vector<std::string> log;
    std::string answer;
    {
        events::Tasks tasks;
        tasks.start(ask(nullptr, log, "Question", &answer));
        settle();
        EXPECT_TRUE(named("Question"));
    }
    EXPECT_FALSE(named("Question"));
    settle();
    EXPECT_EQ(answer, "");
}

TEST(Window, ThatBecomesActiveMayEndTheDialogThatWasActive)
{
    std::vector<std::string> log;
    std::string answer;
    events::Tasks tasks;
    NoteWindow window(log);
    window.show();
    settle();
    tasks.start(ask(nullptr, log, "Question", &answer));
    settle();
    ASSERT_TRUE(named("Question"));
    window.activate = [&] { tasks.stop(); };
    // Again and again: a slow window manager gives the keyboard back to the dialog before the window has noticed.
    EXPECT_TRUE(QTest::qWaitFor([&] {
        if (tasks.idle())
            return true;
        QApplication::setActiveWindow(named("Question"));
        QApplication::setActiveWindow(&window);
        return false;
    }));
}

Task<void> show(Window& window, int* answered)
{
    co_await window.showDialog();
    ++*answered;
}

TEST(Window, OneThatShowsAlreadyCanBecomeADialog)
{
    std::vector<std::string> log;
    NoteWindow window(log);
    window.show();
    int first = 0, second = 0;
    events::Tasks tasks;
    tasks.start(show(window, &first));
    settle();
    EXPECT_EQ(first, 0);
    tasks.start(show(window, &second)); // The same one again: the first answer is what it was until now.
    settle();
    EXPECT_EQ(first, 1);
    EXPECT_EQ(second, 0);
    EXPECT_TRUE(window.isVisible());
    window.cmdOK->click();
    settle();
    EXPECT_EQ(second, 1);
}

TEST(Window, SeesKeysBeforeItsControlsAndGivesEnterAndEscToItsButtons)
{
    std::vector<std::string> log;
    NoteWindow window(log);
    window.show();
    settle();
    window.txtName->setFocus();
    std::vector<int> codes;
    window.key = [&](Key& key) {
        codes.push_back(key.code);
        key.handled = key.code == 'X';
    };
    press(window, Qt::Key_X);
    press(window, Qt::Key_Y);
    EXPECT_EQ(utf8(window.txtName->text()), "y");
    press(window, Qt::Key_Return);
    EXPECT_EQ(window.answer, "y");
    EXPECT_FALSE(window.isVisible());

    window.show();
    press(window, Qt::Key_Escape); // Its cancel button can't be seen.
    EXPECT_TRUE(window.isUnloaded());
    EXPECT_THAT(codes, ElementsAre('X', 'Y', 13, 27));
}

TEST(Window, KeepsItsPlaceAndSizeInTwipsWhileMaximised)
{
    std::vector<std::string> log;
    NoteWindow window(log);
    window.Left(1500);
    window.Top(750);
    window.Width(6000);
    window.Height(4500);
    window.show();
    settle();
    EXPECT_EQ(window.Width(), 6000);
    EXPECT_EQ(window.Height(), 4500);
    window.setState(WindowState::maximized);
    EXPECT_EQ(window.state(), WindowState::maximized);
    QTest::qWait(300); // The window manager does it, if there is one.
    EXPECT_EQ(window.Width(), 6000);
    EXPECT_EQ(window.Height(), 4500);
    window.setState(WindowState::normal);
    EXPECT_TRUE(QTest::qWaitFor([&] { return window.width() == 400; }));

    NoteWindow lost(log); // stored on a screen that was unplugged since
    lost.Left(900'000);
    lost.show();
    EXPECT_LT(lost.Left(), 60'000);
}

TEST(Window, ComesBackWholeWhenItsMonitorHasGone)
{
    std::vector<std::string> log;
    NoteWindow edge(log), half(log);
    const QRect space = edge.screen()->availableGeometry();
    for (NoteWindow* window : {&edge, &half}) {
        window->Width(6000);
        window->Height(3000);
        window->Left(twips(space.right() - (window == &edge ? 24 : 300)));
        window->Top(3000);
        window->show();
        ASSERT_TRUE(QTest::qWaitForWindowExposed(window));
    }
    settle();
    const QPoint place = half.pos();
    bringWindowsBack();
    EXPECT_TRUE(QTest::qWaitFor([&] { return space.contains(edge.frameGeometry()); }));
    EXPECT_EQ(half.pos(), place) << "Its user may have put it there";
}

TEST(Window, ThatWasShownWithoutTheKeyboardTakesItWhenItsUserComes)
{
    std::vector<std::string> log;
    NoteWindow inUse(log), coming(log);
    for (int time = 0; time < 2; ++time) {
        inUse.toFront();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&inUse));
        showWithoutKeyboard(coming);
        ASSERT_TRUE(QTest::qWaitForWindowExposed(&coming));
        settle();
        if (QGuiApplication::platformName() == QStringLiteral("xcb"))
            EXPECT_TRUE(inUse.isActiveWindow());
        coming.toFront();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&coming));
        coming.hide();
    }
}

TEST(Window, IsRaisedByItsExactCaption)
{
    std::vector<std::string> log;
    NoteWindow first(log, "Scan - LIVE - 10:30");
    NoteWindow second(log, "Scan");
    first.load();
    second.load();
    EXPECT_FALSE(raiseByCaption("scan"));
    EXPECT_TRUE(raiseByCaption("Scan"));
    EXPECT_TRUE(second.isVisible()); // It was hidden.
    EXPECT_FALSE(first.isVisible());
}

Task<void> startWindows(events::Clock& clock, std::vector<std::string>& log)
{
    auto splash = makeWindow<NoteWindow>(log, "Splash");
    splash->load();
    co_await events::pause(clock, 1ms);
    auto main = makeWindow<NoteWindow>(log, "Main");
    main->load();
    splash->unload();
    co_await events::pause(clock, 20ms);
    log.push_back("hidden, and running");
    main->unload();
    co_await events::pause(clock, 20ms);
    log.push_back("started");
}

TEST(Application, RunsUntilTheStartIsDoneAndTheLastLoadedWindowIsGone)
{
    std::vector<std::string> log;
    events::SystemClock clock;
    EXPECT_EQ(Application::run(startWindows(clock, log)), 0);
    EXPECT_THAT(log, ElementsAre("load", "load", "close by program", "unload", "gone", "hidden, and running",
                                 "close by program", "unload", "gone", "started"));
}

Task<void> askName(std::optional<std::string>* name)
{
    *name = co_await inputBox(nullptr, {"Name:", "Save AS", "View 1"});
}

TEST(Dialogs, InputBoxGivesTheTextOrNothing)
{
    for (bool confirmed : {true, false}) {
        std::optional<std::string> name = "unasked";
        events::Tasks tasks;
        tasks.start(askName(&name));
        settle();
        Window* box = named("Save AS");
        ASSERT_TRUE(box);
        press(*box, Qt::Key_7); // replaces the proposed text
        press(*box, confirmed ? Qt::Key_Return : Qt::Key_Escape);
        settle();
        EXPECT_EQ(name, confirmed ? std::optional<std::string>("7") : std::nullopt);
    }
}

}
