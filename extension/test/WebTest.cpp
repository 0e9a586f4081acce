#include "extension/test/Desk.h"
#include "extension/web/frmWeb.h"
#include "testing/Opened.h"

using namespace extension;
using namespace testing;

namespace {

struct NotingBrowser final : Browser {
    explicit NotingBrowser(std::vector<std::string>& places) : places(places) {}
    void navigate(const std::string& address) override { places.push_back(address); }
    void leaveFor(const std::string& path) override { places.push_back(path); }
    std::vector<std::string>& places;
};

struct WebTest : ExtensionTest {
    desktop::WindowRef<frmWeb> open(std::string_view page)
    {
        const auto window = desktop::makeWindow<frmWeb>(user.suite, browser = new NotingBrowser(places));
        start(window->OpenWeb(WebPage::read(page)));
        return window;
    }
    std::vector<std::string> places;
    Browser* browser = nullptr;
};

}

TEST_F(WebTest, AChatAsksBeforeItIsLeft)
{
    const auto window = open("http://a.example/a b&&6000&&9000&&-280&&-590&&Chat - Brackmoor");
    EXPECT_EQ(window->Height(), 6000);
    EXPECT_EQ(window->Width(), 9000);
    EXPECT_TRUE(window->isTopMost());
    browser->onLoaded();
    EXPECT_FALSE(window->isTopMost());

    user.screen.answer = false;
    window->close();
    user.waitUntilTold("close Chat Window?");
    EXPECT_TRUE(window->isVisible());
    user.screen.answer = true;
    window->close();
    waitFor([&] { return !window; });
    EXPECT_THAT(places, ElementsAre("http://a.example/a%20b", user.dataFile("abc.htm")));
    EXPECT_EQ(files::read(places.back()), "<html></html>");
}

TEST_F(WebTest, TheStartPageShowsOnceItIsThere)
{
    const auto window = open("http://a.example/Start.mht&&6000&&9000&&0&&0&&Welcome");
    QCoreApplication::processEvents();
    EXPECT_FALSE(window->isVisible());
    browser->onLoaded();
    waitFor([&] { return window->isVisible(); });
    EXPECT_TRUE(window->isTopMost());
}

TEST_F(WebTest, OnlyWebAddressesAreOpened)
{
    for (const char* page : {"file:///etc/passwd&&1&&1&&0&&0&&x", "--help&&ie=1&&1&&1&&0&&0&&x", "http://a.example/&&1",
                             "http://a.example/&&tall&&1&&0&&0&&x"}) {
        EXPECT_FALSE(user.command("BROWSEWEB", page)) << page;
        EXPECT_THAT(user.told(), StartsWith("1."));
    }
    EXPECT_TRUE(user.command("BROWSEWEB", "www.a.example/x y&&ie=1&&8000&&16000&&0&&0&&nnn"));
    waitFor([] { return !opened().empty(); });
    EXPECT_THAT(opened(), ElementsAre("https://www.a.example/x%20y"));
    EXPECT_THAT(desktop::loadedWindows(), IsEmpty());
}
