#pragma once
// The main program with its real main window, on a local server of its own and a clock that stands still. Message boxes
// are noted in `screen`. A fixture derives from it, prepares what it needs, and calls `open()`.

#include <gtest/gtest.h>

#include "main/Program.h"
#include "main/marketwatch/frmGoogle.h"
#include "main/refresh/LiveRefresh.h"
#include "main/startup/DataFiles.h"
#include "platform/desktop/StatusBar.h"
#include "platform/programs/Programs.h"
#include "shared/stock/Scripts.h"
#include "testing/ServedInstallation.h"
#include "testing/WindowDriver.h"

struct MainWindowTest : testing::Test, ServedInstallation, WindowDriver {
    /// The day's files are there and loaded, as after the splash.
    explicit MainWindowTest(const server::Options& options = {.stocks = 20}) : ServedInstallation(options)
    {
        EXPECT_TRUE(events::runToEnd(suite.config.Start()));
        events::runToEnd(CheckAndUpdateFiles(suite, [](std::string_view) {}));
        events::runToEnd(DownloadFactoryLayouts(suite));
        scripts.LoadFiles();
        scripts.LoadPrimes();
    }
    ~MainWindowTest() override
    {
        stop();
        window.reset();
        // They refer to the program. The oldest first: its dialogs are locals of its tasks, and go with it.
        while (!desktop::loadedWindows().empty())
            delete desktop::loadedWindows().front();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }

    /// A main window in place of the one that is there, shown and refreshed once.
    void open()
    {
        window.reset();
        window = std::make_unique<frmGoogle>(program);
        window->LoadMe();
        window->show();
        window->activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(window.get()));
        lv = window->findChild<desktop::ListView*>();
        waitFor([&] { return window->Activated && !program.refresh.refreshing(); });
    }

    /// The next refresh of the running timer, seven seconds later by `clock`, with the market as it is at that time of
    /// the day: "10:45".
    void refreshAt(std::string_view time)
    {
        server.setTime(time);
        clock.advance(std::chrono::seconds(7));
        waitFor([&] { return !program.refresh.refreshing(); });
    }

    void select(std::string_view stock) { lv->setCurrent(*lv->find(stock)); }
    desktop::MenuItem& menu(std::string_view name, int index = 0) { return window->menus()(name, index); }
    void clickMenu(std::string_view name, int index = 0) { menu(name, index).click(); }
    /// In the window that has the keyboard.
    void press(int key, Qt::KeyboardModifiers modifiers = {})
    {
        QTest::keyClick(QGuiApplication::focusWindow(), Qt::Key(key), modifiers);
        QTest::qWait(1);
    }
    using WindowDriver::press;
    std::string status(StatusPanel panel = StatusPanel::status) const { return window->statusBar().text(int(panel)); }
    void clickPanel(StatusPanel panel)
    {
        desktop::StatusBar& bar = window->statusBar();
        QTest::mouseClick(&bar, Qt::LeftButton, {}, bar.panelRect(int(panel)).center());
        QTest::qWait(1);
    }
    /// As another program does; the command has begun when this returns.
    void send(std::string command)
    {
        events::SystemClock real;
        programs::Programs sender(real, root(), "Test");
        events::runToEnd(sender.execute("Brackmoor|DDELink", std::move(command), std::chrono::seconds(20)));
    }

    Suite suite{root(), clock};
    NotingScreen& screen = NotingScreen::install(suite);
    Program program{suite};
    Scripts& scripts = program.scripts;
    std::unique_ptr<frmGoogle> window;
    desktop::ListView* lv = nullptr;
};
