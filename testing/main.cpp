// main() of the tests that need Qt's event loop or windows. Without a display they run on Qt's offscreen platform.

#include <QApplication>
#include <cstdlib>
#include <gmock/gmock.h>

#include "testing/TestFolder.h"

namespace {

/// Each test has the session's folder to itself: programs meet there, and what was opened is noted there.
class OwnSession final : public testing::EmptyTestEventListener
{
public:
    OwnSession() { renew(); }

private:
    void OnTestEnd(const testing::TestInfo&) override { renew(); }
    void renew()
    {
        m_folder = std::make_unique<TestFolder>();
        setenv("XDG_RUNTIME_DIR", m_folder->path().c_str(), 1);
    }

    std::unique_ptr<TestFolder> m_folder;
};

}

int main(int argc, char** argv)
{
    if (!std::getenv("DISPLAY"))
        setenv("QT_QPA_PLATFORM", "offscreen", 0);
    setenv("DBUS_SESSION_BUS_ADDRESS", "disabled:", 0); // Qt leaves a connection open, which counts as a leak.
    setenv("PATH", (DESKTOP ":" + std::string(std::getenv("PATH"))).c_str(), 1); // No real browser, ever.
    testing::InitGoogleMock(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new OwnSession);
    QApplication application(argc, argv);
    QApplication::setQuitOnLastWindowClosed(false);
    return RUN_ALL_TESTS();
}
