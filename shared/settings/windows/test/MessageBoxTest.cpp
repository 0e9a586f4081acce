#include <QLabel>
#include <QScreen>
#include <algorithm>

#include "platform/desktop/Clipboard.h"
#include "platform/events/Faults.h"
#include "platform/text/Error.h"
#include "shared/settings/windows/test/Dialogs.h"
#include "testing/Recorder.h"

using namespace std::chrono_literals;

namespace {

using MessageBoxTest = Dialogs;

TEST_F(MessageBoxTest, KeysAndClicksGiveTheAnswerOfTheirButton)
{
    struct Case {
        int style;
        int key; // 0: a click on the second button
        bool first;
    };
    for (const Case& c : {Case{0, Qt::Key_Return, true}, Case{0, Qt::Key_Escape, false}, Case{1, Qt::Key_Return, true},
                          Case{1, Qt::Key_Escape, false}, Case{1, Qt::Key_N, false}, Case{1, 0, false},
                          Case{257, Qt::Key_Return, false}, Case{257, Qt::Key_Space, false}}) {
        SCOPED_TRACE(testing::Message() << c.style << " " << c.key);
        auto answer = start(suite.common.ShowMsgBox("Open it now?", c.style, "&Open", "&Not now"));
        desktop::Window& box = message();
        auto buttons = box.findChildren<QAbstractButton*>();
        EXPECT_EQ(std::ranges::count_if(buttons, &QWidget::isVisible), c.style == 0 ? 1 : 2);
        if (c.key)
            press(box, c.key, c.key == Qt::Key_N ? Qt::AltModifier : Qt::NoModifier);
        else
            click(box, "&Not now");
        EXPECT_EQ(answerOf(answer), c.first);
    }
}

TEST_F(MessageBoxTest, AnswersWithItsFirstButtonWhenTheTimeRanOut)
{
    auto answer = start(suite.common.ShowMsgBox("The market closes.", 257, "&OK", "&Cancel", "Brackmoor - Message", 5));
    message();
    installation.clock.advance(4900ms);
    QTest::qWait(10);
    EXPECT_FALSE(answer->has_value());
    installation.clock.advance(100ms);
    EXPECT_TRUE(answerOf(answer));
}

TEST_F(MessageBoxTest, CopiesItsText)
{
    const std::string text = "ACC\n/a/path/that/is/much/longer/than/any/line/of/the/message/box/would/be/50%.txt";
    start(suite.common.ShowMsgBox(text));
    desktop::Window& box = message();
    desktop::copyText("before");
    press(box, Qt::Key_C, Qt::ControlModifier | Qt::ShiftModifier);
    EXPECT_EQ(desktop::copiedText(), "before");
    press(box, Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(desktop::copiedText(), text);

    desktop::copyText("before");
    QTest::mouseDClick(box.findChild<QLabel*>(), Qt::LeftButton);
    EXPECT_EQ(desktop::copiedText(), text);
}

TEST_F(MessageBoxTest, GrowsWithItsTextButNotBeyondTheScreen)
{
    int smaller = 0;
    for (int words : {1, 60, 300, 20000}) {
        std::string text;
        for (int i = 0; i < words; ++i)
            text += "price ";
        auto answer = start(suite.common.ShowMsgBox(text));
        desktop::Window& box = message();
        EXPECT_GT(box.height(), smaller);
        smaller = words < 300 ? box.height() : 0;
        EXPECT_TRUE(box.screen()->availableGeometry().contains(box.geometry())) << words;
        QWidget& ok = button(box, "&OK");
        QRect place(ok.mapTo(&box, QPoint()), ok.size());
        EXPECT_TRUE(box.rect().contains(place)) << words;
        EXPECT_EQ(box.childAt(place.topLeft() - QPoint(0, 4)), box.body()) << words; // nothing beneath the button
        press(box, Qt::Key_Return);
        answerOf(answer);
    }
}

TEST_F(MessageBoxTest, AskingTheSameAgainShowsNoSecondBox)
{
    auto first = start(suite.common.ShowMsgBox("Check it?", 1));
    auto second = start(suite.common.ShowMsgBox("Check it?", 1));
    desktop::Window& box = message();
    EXPECT_EQ(shown().size(), 1u);
    press(box, Qt::Key_Return);
    EXPECT_TRUE(answerOf(first));
    EXPECT_TRUE(answerOf(second));
}

Task<void> notice(Suite& suite)
{
    co_await suite.common.ShowMsgBox("Check it?", 1);
}

TEST_F(MessageBoxTest, ABoxGoesWithTheTaskThatShowedIt)
{
    events::Tasks ofAnotherWindow;
    ofAnotherWindow.start(notice(suite));
    auto waiting = start(suite.common.ShowMsgBox("Check it?", 1));
    message();
    ofAnotherWindow.stop();
    EXPECT_FALSE(answerOf(waiting));
    EXPECT_TRUE(shown().empty());
}

TEST_F(MessageBoxTest, AFaultThatRepeatsShowsOneBoxAndIsLogged)
{
    for (int i = 0; i < 3; ++i)
        events::guarded([&] { throw Error(errors::typeMismatch, "tick " + std::to_string(i)); });
    desktop::Window& box = message();
    EXPECT_EQ(shown().size(), 1u);
    EXPECT_EQ(box.findChild<QLabel*>()->text(), QStringLiteral("Error: tick 0"));
    EXPECT_THAT(files::read(installation.folder / "fire/log.txt"), testing::HasSubstr("tick 2"));
    press(box, Qt::Key_Return);
    EXPECT_TRUE(QTest::qWaitFor([] { return shown().empty(); }));
    events::guarded([] { throw std::runtime_error("later"); });
    EXPECT_EQ(message().findChild<QLabel*>()->text(), QStringLiteral("Error: later"));
}

TEST_F(MessageBoxTest, ContactAuthorOpensTheMessenger)
{
    auto answer = start(suite.common.ShowMsgBox("Your copy is old.", 1, "Contact Author", "OK"));
    click(message(), "Contact Author");
    press(message(), Qt::Key_Return); // There is no such program, and the box stays.
    QTest::qWait(10);
    EXPECT_FALSE(answer->has_value());

    Recorder recorder(suite, {suite.config.OstrynExe()});
    click(message(), "Contact Author");
    EXPECT_TRUE(answerOf(answer));
    EXPECT_EQ(recorder.next(), "ostryn ~2412261030|0|MESSENGER|ABCD|WEB|0");
}

TEST_F(MessageBoxTest, TheLoadingWindowFollowsItsTaskWithoutTakingTheKeyboard)
{
    auto loading = suite.common.ShowLoading("Loading...", 0, 3000);
    ASSERT_EQ(shown().size(), 1u);
    const desktop::Window& window = *shown()[0];
    EXPECT_EQ(window.Top(), 3000);
    int height = window.height();
    loading->text("<p>1<p>2<p>3<p>4<p>5"); // Outside text is no markup.
    EXPECT_EQ(window.height(), height);
    QTest::qWait(10);
    loading->text("Loading the weekly figures of five hundred stocks, and whatever else is needed for a long message");
    EXPECT_GT(window.height(), height);
    auto* label = window.findChild<QLabel*>();
    EXPECT_GE(label->height(), label->heightForWidth(label->width()));
    EXPECT_TRUE(
        QTest::qWaitFor([&] { return window.rect().contains(QRect(label->mapTo(&window, QPoint()), label->size())); }));
    loading.reset();
    EXPECT_TRUE(shown().empty());
}

}
