#include <QLabel>
#include <gmock/gmock.h>

#include "main/hooks/Hooks.h"
#include "main/notifications/Notifications.h"
#include "main/notifications/frmNotify.h"
#include "main/notifications/frmNotifySettings.h"
#include "main/test/MainWindowTest.h"
#include "platform/desktop/Clipboard.h"
#include "shared/alerts/Alert.h"
#include "shared/launch/StockActions.h"

using namespace std::chrono_literals;

namespace {

constexpr std::string_view pickerCaption = "Notification Settings - Brackmoor";

template <class Window>
Window* find()
{
    for (desktop::Window* window : desktop::loadedWindows()) {
        if (auto* found = dynamic_cast<Window*>(window))
            return found;
    }
    return nullptr;
}

Task<void> note(std::string* log, std::string text)
{
    *log += text + ";";
    co_return;
}

struct NotifyWindowsTest : MainWindowTest {
    frmNotify& notesWindow()
    {
        if (!waitFor([] { return find<frmNotify>() && find<frmNotify>()->isVisible(); }))
            throw std::runtime_error("no notifications window");
        return *find<frmNotify>();
    }
    void add(const Script& stock, std::string text)
    {
        notifications.Add(stock, {.aType = Alert::note, .Text1 = std::move(text), .TextColor = "GreenColor"}, false);
    }
    void pick(int number)
    {
        clickMenu("mnuNotifySettings");
        auto& picker = static_cast<frmNotifySettings&>(dialog(pickerCaption));
        QTest::mouseClick(picker.Filter(number), Qt::LeftButton);
        click(picker, "Close");
        waitFor([&] { return !suite.common.ReadIniValue("Notifications", "Notify").empty(); });
    }
    /// The next refresh finds this price for the stock, and no other.
    void feed(const Script& stock, double price, std::chrono::seconds after = 7s)
    {
        program.refresh.RefreshInterval(0);
        clock.advance(after);
        const std::string text = text::fromNumber(price) + "'";
        suite.config.encrKey11.clear();
        server.fail("*", server::Fault::body("OK~" + stock.iName + "'" + text + text + text + text + "1000"));
        events::runToEnd(program.refresh.refreshAndWait());
        server.heal();
    }

    Notifications& notifications = program.notifications;
};

TEST_F(NotifyWindowsTest, theFirstConditionChosenFiresAtTheNextRefreshButNotAfterAPause)
{
    open();
    clickMenu("mnuIndicatorsNotificationON");
    pick(6);
    EXPECT_TRUE(screen.boxes.empty());
    Script& stock = scripts.Item(5);
    stock.dClose = 50;
    stock.dR1 = 100.5;
    feed(stock, 100);
    feed(stock, 101, 121s);
    EXPECT_EQ(notifications.notes().count(), 0);
    feed(stock, 100);
    feed(stock, 101, 120s);
    const desktop::ListRow& row = notesWindow().lv->row(1);
    EXPECT_EQ(row.text(0) + " " + row.text(1), stock.iName + " North Cross Daily R1: 100.5");
    EXPECT_EQ(row.color(1), ReadColorSettings(suite, "frmNotify").colors.GreenColor);
}

TEST_F(NotifyWindowsTest, thePickerOffersToTickTheSwitchForThisRun)
{
    open();
    pick(25);
    ASSERT_EQ(screen.boxes.size(), 1u);
    EXPECT_EQ(screen.boxes[0].firstButton, "Check Now");
    EXPECT_TRUE(menu("mnuIndicatorsNotificationON").checked());
    open();
    EXPECT_FALSE(menu("mnuIndicatorsNotificationON").checked());
    EXPECT_TRUE(notifications.switches.NotifyFlags[25]);
}

TEST_F(NotifyWindowsTest, theCurrentRowStaysWithItsNoteAndKeysActOnItsStock)
{
    std::string log;
    for (const char* tag : {"B2", "E15", "EW"})
        program.actions.set(tag, [&log, tag](std::string name) { return note(&log, tag + (" " + name)); });
    open();
    notifications.load();
    notifications.HideAdditional = true;
    const Script& first = scripts.Item(3);
    add(first, "one");
    frmNotify& notes = notesWindow();
    desktop::ListView& list = *notes.lv;
    list.setCurrent(list.row(1));
    add(scripts.Item(4), "two");
    ASSERT_TRUE(waitFor([&] { return list.count() == 6; }));
    EXPECT_EQ(list.row(1).text(1) + list.current()->text(1), "twoone");

    list.onDoubleClick(*list.current(), 1);
    list.setCurrent(list.row(3));
    list.onDoubleClick(*list.current(), 1);
    QTest::keyClick(&list, Qt::Key_Y, Qt::ControlModifier);
    QTest::keyClick(&list, Qt::Key_C, Qt::ControlModifier);
    list.setCurrent(list.row(2));
    QTest::keyClick(&list, Qt::Key_Return);
    EXPECT_EQ(log, "E15 " + first.iName + ";B2 " + first.iName + ";EW " + first.iName + ";");
    EXPECT_THAT(desktop::copiedText(), testing::EndsWith("\none"));
}

TEST_F(NotifyWindowsTest, closingSavesAndTheNextNoteBringsTheWindowBack)
{
    open();
    add(scripts.Item(3), "one");
    frmNotify& notes = notesWindow();
    notes.close();
    EXPECT_FALSE(notes.isVisible());
    EXPECT_THAT(files::read(notifications.notes().file()), testing::HasSubstr(" --- one --- "));

    add(scripts.Item(3), "two");
    EXPECT_EQ(notesWindow().lv->row(1).text(1), "two");
    events::Tasks tasks;
    program.hooks.closing.run(tasks, Ending::updateFiles);
    EXPECT_THAT(files::read(notifications.notes().file()), testing::HasSubstr(" --- two --- "));

    clickMenu("mnuNotificationsOpen");
    EXPECT_EQ(notesWindow().lv->count(), notifications.notes().count());
    notesWindow().menus()("mnuClear").click();
    EXPECT_EQ(notesWindow().lv->count(), 0);
}

}
