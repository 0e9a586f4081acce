#include "platform/desktop/Menu.h"

#include <QTest>
#include <gmock/gmock.h>

#include "platform/desktop/StatusBar.h"
#include "platform/desktop/Window.h"
#include "platform/text/Error.h"

using namespace desktop;
using testing::ElementsAre;

namespace {

std::vector<std::string> captions(QMenu* menu)
{
    std::vector<std::string> captions;
    for (QAction* action : menu->actions())
        captions.push_back(action->isSeparator() ? "-" : action->text().toStdString());
    return captions;
}

class MenuWindow : public Window
{
public:
    std::vector<std::string> log;
    std::function<void(MenuItem&)> onView = [this](MenuItem& item) { note(item); };

protected:
    void note(MenuItem& item) { log.push_back(item.caption() + "/" + item.tag); }
    void onLoad() override
    {
        menus().add({
            {0, "mnuFile", "&File"},
            {1, "mnuNew", "New", "Ctrl+N", [this](MenuItem& item) { note(item); }},
            {1, "", "-"},
            {1, "mnuView", "View 1", [this](MenuItem& item) { onView(item); }},
            {1, "mnuExit", "E&xit"},
            {0, "mnuRightClick", ""},
            {1, "mnurClick", "Chart", "Ctrl+X", [this](MenuItem& item) { note(item); }},
        });
    }
};

TEST(Menus, GroupsGrowInPlaceAndTellWhichEntryWasClicked)
{
    MenuWindow window;
    window.load();
    Menus& menus = window.menus();
    menus.addToGroup("mnuView", 2, "View 2").tag = "two";
    menus.addToGroup("MNUVIEW", 7, "-");
    menus.addToGroup("mnuView", 9, "View 9");
    QMenu* file = window.findChildren<QMenu*>().value(0);
    EXPECT_THAT(captions(file), ElementsAre("New", "-", "View 1", "View 2", "-", "View 9", "E&xit"));

    menus("mnuView", 2).setChecked(true);
    file->actions().value(3)->trigger();
    EXPECT_TRUE(file->actions().value(3)->isChecked()) << "only the program changes marks";
    menus("mnuNew").setEnabled(false);
    menus("mnuNew").click(); // from code, as one command runs another
    EXPECT_THAT(window.log, ElementsAre("View 2/two", "New/"));

    window.onView = [&](MenuItem& item) {
        menus.shrinkGroup("mnuView"); // its own entry with it
        menus.addToGroup("mnuView", 2, "again " + item.caption());
    };
    menus("mnuView", 2).click();
    EXPECT_THAT(captions(file), ElementsAre("New", "-", "View 1", "again View 2", "E&xit"));

    EXPECT_THROW(menus("mnuNone"), Error);
    EXPECT_THROW(menus("mnuView", 3), Error);
    EXPECT_THROW(menus.addToGroup("mnuView", 2, "taken"), Error);
}

TEST(Menus, ShortcutsWorkAndPopupsDontBlock)
{
    MenuWindow window;
    window.show();
    ASSERT_TRUE(QTest::qWaitFor([&] { // Other tests' windows may take the keyboard meanwhile.
        window.activateWindow();
        QTest::keyClick(window.windowHandle(), Qt::Key_N, Qt::ControlModifier);
        return !window.log.empty();
    }));
    EXPECT_THAT(window.log, ElementsAre("New/"));
    QTest::keyClick(window.windowHandle(), Qt::Key_X, Qt::ControlModifier); // of a menu that is only popped up
    EXPECT_THAT(window.log, ElementsAre("New/", "Chart/"));
    window.menus()("mnuFile").setVisible(false); // What a user may not see, no key reaches either.
    QTest::keyClick(window.windowHandle(), Qt::Key_N, Qt::ControlModifier);
    EXPECT_EQ(window.log.size(), 2u);
    window.log.pop_back();

    window.menus().popup("mnuRightClick");
    auto* popup = qobject_cast<QMenu*>(QApplication::activePopupWidget());
    ASSERT_TRUE(popup);
    EXPECT_THAT(captions(popup), ElementsAre("Chart"));
    QTest::keyClick(popup, Qt::Key_Down);
    QTest::keyClick(popup, Qt::Key_Return);
    EXPECT_THAT(window.log, ElementsAre("New/", "Chart/"));
}

TEST(Menus, LinesAreAskedHowTheyStandAndTheirTasksEndWithTheWindow)
{
    struct Lines : Window {
        Task<void> save()
        {
            ++saves;
            co_await answer;
        }
        bool allowed = false, shown = true;
        int saves = 0;
        events::Answer<bool> answer;
        events::Tasks tasks;
    };
    auto window = std::make_unique<Lines>();
    Lines& state = *window;
    Menus& menus = window->menus();
    menus.add({{0, "mnuFile", "&File", {.visible = [&] { return state.shown; }}}});
    EXPECT_THROW(menus.add({{1, "mnuLost", "Lost", [&] { return state.save(); }}}), Error);
    menus.add(
        state.tasks,
        {
            {1, "mnuSave", "Save", "Ctrl+S", [&] { return state.save(); }, {.enabled = [&] { return state.allowed; }}},
            {1,
             "mnuAllow",
             "Allow",
             [&] { state.allowed = !state.allowed; },
             {.checked = [&] { return state.allowed; },
              .caption = [&] { return "Saved " + std::to_string(state.saves); }}},
        });
    window->show();
    window->activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(window.get()));
    const struct {
        bool allowed, shown;
        int saves;
    } presses[] = {{false, true, 0}, {true, true, 1}, {true, false, 1}, {true, true, 2}, {false, true, 2}};
    for (const auto& press : presses) {
        state.allowed = press.allowed;
        state.shown = press.shown;
        QTest::keyClick(window->windowHandle(), Qt::Key_S, Qt::ControlModifier);
        EXPECT_EQ(state.saves, press.saves);
    }

    menus("mnuAllow").click();
    QMenu* file = window->findChild<QMenu*>();
    file->popup({});
    EXPECT_THAT(captions(file), ElementsAre("Save", "Saved 2"));
    EXPECT_TRUE(file->actions().value(1)->isChecked());

    const events::Answer<bool> answer = state.answer;
    EXPECT_TRUE(answer.awaited());
    window.reset();
    EXPECT_FALSE(answer.awaited());
}

TEST(StatusBar, ALongMessageGetsTheRoomThatOtherPanelsDoNotNeed)
{
    StatusBar bar;
    bar.addPanel({.text = "ready...", .stretches = true});
    bar.addPanel({.text = "3 PM", .width = 7500});
    bar.resize(640, 20);
    EXPECT_EQ(bar.panelRect(2).width(), 500);
    bar.setText(1, "Start Refresh Or Press SpaceBar to Refresh...");
    for (int panel : {1, 2})
        EXPECT_GT(bar.panelRect(panel).width(),
                  bar.fontMetrics().horizontalAdvance(QString::fromStdString(bar.text(panel))));
    EXPECT_EQ(bar.panelRect(2).right(), 639);
}

TEST(StatusBar, PanelsAreNumberedFromOneAndClicked)
{
    StatusBar bar;
    std::vector<int> clicks;
    auto note = [&](int panel) { return [&clicks, panel] { clicks.push_back(panel); }; };
    bar.addPanel({.text = "ready...", .width = 1500, .stretches = true, .click = note(1)});
    bar.addPanel({.text = "Favorites", .width = 1500, .click = note(2)});
    bar.addPanel({.text = "3 PM", .width = 750, .click = note(3)});
    bar.resize(500, 20);
    auto clickAll = [&] {
        clicks.clear();
        for (int x : {10, 340, 360, 460})
            QTest::mouseClick(&bar, Qt::LeftButton, {}, {x, 10});
        return clicks;
    };
    EXPECT_THAT(clickAll(), ElementsAre(1, 1, 2, 3));
    bar.setPanelVisible(2, false);
    EXPECT_THAT(clickAll(), ElementsAre(1, 1, 1, 3));
    bar.setText(3, "Closed until tomorrow"); // The panel grows with it.
    QTest::mouseClick(&bar, Qt::LeftButton, {}, {430, 10});
    EXPECT_EQ(clicks.back(), 3);
    EXPECT_EQ(bar.text(3), "Closed until tomorrow");
    const int idle = bar.addPanel({.text = "About"});
    QTest::mouseClick(&bar, Qt::LeftButton, {}, bar.panelRect(idle).center());
    EXPECT_EQ(clicks.back(), 3);
    EXPECT_THROW(bar.setText(5, ""), Error);
    EXPECT_THROW(bar.text(0), Error);
}

}
