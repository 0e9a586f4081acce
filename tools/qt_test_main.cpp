// main() of the tests that need Qt's event loop or windows. Without a display they run on Qt's offscreen platform.

#include <QApplication>
#include <cstdlib>
#include <gmock/gmock.h>

int main(int argc, char** argv)
{
    if (!std::getenv("DISPLAY"))
        setenv("QT_QPA_PLATFORM", "offscreen", 0);
    setenv("DBUS_SESSION_BUS_ADDRESS", "disabled:", 0); // Qt leaves a connection open, which counts as a leak.
    testing::InitGoogleMock(&argc, argv);
    QApplication application(argc, argv);
    QApplication::setQuitOnLastWindowClosed(false);
    return RUN_ALL_TESTS();
}
