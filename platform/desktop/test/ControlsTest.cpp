// The check box and the file dialog, under real keys and clicks; the coloured label.

#include <QApplication>
#include <QFileDialog>
#include <QLineEdit>
#include <QListView>
#include <QMessageBox>
#include <QTest>
#include <QToolTip>
#include <fstream>
#include <gtest/gtest.h>

#include "platform/desktop/CheckBox2.h"
#include "platform/desktop/Controls.h"
#include "platform/desktop/Dialogs.h"
#include "platform/desktop/Ink.h"
#include "platform/desktop/PlainText.h"
#include "platform/desktop/Strings.h"
#include "testing/TestFolder.h"

using namespace desktop;

namespace {

TEST(InkLabel, IsPalerForAsLongAsTheGroundIsDark)
{
    const QPalette before = QApplication::palette();
    constexpr Color blue = rgb(0, 0, 255);
    QWidget window;
    auto* label = new InkLabel;
    label->setParent(&window);
    label->setInk(blue);
    const auto shownOn = [&](const QColor& ground) {
        QPalette theme = before;
        theme.setColor(QPalette::Base, ground);
        QApplication::setPalette(theme);
        QApplication::sendPostedEvents();
        return label->palette().color(label->foregroundRole());
    };
    EXPECT_GT(shownOn(Qt::black).lightness(), 180);
    EXPECT_EQ(shownOn(Qt::white), toQColor(blue));
    label->setInk(noColor);
    EXPECT_EQ(shownOn(Qt::white), before.color(QPalette::WindowText));
    QApplication::setPalette(before);
}

TEST(PlainText, IsWhatLabelsMessagesAndToolTipsShowUnlessTheirCallerBuildsMarkup)
{
    PlainText plain;
    qApp->installEventFilter(&plain);
    const QString outside = QStringLiteral("<img src=/dev/zero> <b>SBIN</b>");
    QLabel label(outside), markup(QStringLiteral("<b>ours</b>"));
    markup.setTextFormat(Qt::RichText);
    QMessageBox message(QMessageBox::NoIcon, {}, outside);
    for (QWidget* widget :
         {static_cast<QWidget*>(&label), static_cast<QWidget*>(&markup), static_cast<QWidget*>(&message)})
        widget->show();
    QToolTip::showText({}, outside);

    int shown = 0;
    for (const QWidget* widget : QApplication::allWidgets()) {
        const auto* each = qobject_cast<const QLabel*>(widget);
        if (!each || each->text() != outside)
            continue;
        EXPECT_EQ(each->textFormat(), Qt::PlainText) << each->metaObject()->className();
        ++shown;
    }
    EXPECT_EQ(shown, 3);
    EXPECT_EQ(markup.textFormat(), Qt::RichText);
    QToolTip::hideText();
}

TEST(CheckBox2, OnlyTheUserRaisesAClickAndEachTogglesOnce)
{
    CheckBox2 box("For M&M");
    box.resize(300, 20);
    int clicks = 0;
    box.onClick = [&] { ++clicks; };
    box.Selected(true);
    EXPECT_EQ(box.BackColor(), box.SelectedBackGround);
    EXPECT_EQ(box.Text(), "For M&M");
    EXPECT_TRUE(box.shortcut().isEmpty());

    QTest::mouseClick(&box, Qt::RightButton);
    EXPECT_EQ(clicks, 0);
    QTest::mouseClick(&box, Qt::LeftButton, {}, {290, 10}); // far behind the text
    EXPECT_FALSE(box.Selected());
    EXPECT_EQ(box.BackColor(), box.MouseExitBackGround);
    QTest::keyClick(&box, Qt::Key_Space);
    EXPECT_TRUE(box.Selected());
    EXPECT_EQ(clicks, 2);

    box.onKeyDown = [](Key& key) { key.handled = true; };
    QTest::keyClick(&box, Qt::Key_Space);
    EXPECT_EQ(clicks, 2);
}

TEST(CheckBox2, TheHoverColourGoesWithTheMouse)
{
    for (auto effect : {CheckBox2::Effect::mouseMove, CheckBox2::Effect::none}) {
        CheckBox2 box("", effect);
        box.MouseEnter();
        EXPECT_EQ(box.BackColor(), box.MouseMoveEffect() ? box.MouseEntryBackground : noColor);
        QEvent leave(QEvent::Leave);
        QApplication::sendEvent(&box, &leave);
        EXPECT_EQ(box.BackColor(), noColor);
    }
}

TEST(SelectAllOnFocus, KeepsASelectionThroughTheBoxsMenuAndALookAtAnotherProgram)
{
    QLineEdit box(QStringLiteral("12345"));
    selectAllOnFocus(&box);
    const auto focus = [&](QEvent::Type type, Qt::FocusReason reason) {
        QFocusEvent event(type, reason);
        QApplication::sendEvent(&box, &event);
    };
    for (const Qt::FocusReason reason : {Qt::PopupFocusReason, Qt::ActiveWindowFocusReason, Qt::TabFocusReason}) {
        focus(QEvent::FocusIn, Qt::OtherFocusReason);
        EXPECT_EQ(utf8(box.selectedText()), "12345");
        box.setSelection(0, 2);
        focus(QEvent::FocusOut, reason);
        focus(QEvent::FocusIn, reason);
        EXPECT_EQ(utf8(box.selectedText()), reason == Qt::TabFocusReason ? "12345" : "12");
    }
}

struct FileDialogTest : testing::Test {
    QFileDialog& ask(FileQuestion question)
    {
        answer.reset();
        tasks.start(keep(std::move(question)));
        for (QWidget* widget : QApplication::topLevelWidgets())
            if (auto* dialog = qobject_cast<QFileDialog*>(widget); dialog && dialog->isVisible())
                return *dialog;
        throw std::runtime_error("no dialog");
    }
    Task<void> keep(FileQuestion question) { answer = co_await ShowFileDialog(nullptr, std::move(question)); }
    ~FileDialogTest() override { QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); }

    TestFolder folder;
    QLineEdit box{QStringLiteral("before")};
    std::optional<std::string> answer;
    events::Tasks tasks;
};

TEST_F(FileDialogTest, OffersTheFilesOfAnyPatternAndCancelChangesNothing)
{
    for (const char* name : {"a.CSV", "b.xlsx", "c.txt"})
        std::ofstream(folder / name) << "x";
    QFileDialog& dialog =
        ask({.description = "Excel File", .pattern = "*.csv;*.xls*", .name = folder.path(), .box = &box});
    auto* files = dialog.findChild<QListView*>(QStringLiteral("listView"));
    EXPECT_TRUE(QTest::qWaitFor([&] { return files->model()->rowCount(files->rootIndex()) == 2; }, 30000));
    dialog.reject();
    EXPECT_EQ(answer, "");
    EXPECT_EQ(utf8(box.text()), "before");
}

TEST_F(FileDialogTest, ANameToSaveUnderGetsItsExtension)
{
    QDialog& dialog = ask({FileDialog::save, "Save File", "Code File (*.us)", "*.us", folder / "mine", "us", &box});
    dialog.accept();
    EXPECT_EQ(answer, folder / "mine.us");
    EXPECT_EQ(utf8(box.text()), folder / "mine.us");
}

}
