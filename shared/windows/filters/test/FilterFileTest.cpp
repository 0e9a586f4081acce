#include "shared/windows/filters/FilterFile.h"

#include "shared/windows/filters/ServerCopy.h"
#include "testing/Exchange.h"
#include "testing/ServedInstallation.h"

namespace {

TEST(FilterFile, BlankLinesEndNothingAndABadLineIsNamed)
{
    EXPECT_EQ(filtersIn("a~~~Price > 1\r\n\r\n  \r\n~~~inNifty~~~dropped\nlast~~~"),
              (CodeFilters{{"a", "Price > 1"}, {"", "inNifty"}, {"last", ""}}));
    try {
        filtersIn("a~~~b\r\n\r\nno separator\r\n");
        FAIL();
    } catch (const Error& error) {
        EXPECT_TRUE(error.description().starts_with("Line 3 "));
    }
}

TEST(FilterFile, NoNameCanShiftItsCode)
{
    for (const char* name : {"", "a~~~b", "a~~~~~~b", "about~", "two\r\nlines"}) {
        const CodeFilters read = filtersIn(filterText({{name, "Price > 1"}, {"next", "inNifty"}}));
        ASSERT_EQ(read.size(), 2) << name;
        EXPECT_EQ(read[0].code, "Price > 1") << name;
    }
}

struct OldFiles : testing::Test, Exchange {
    std::string fox(const std::string& name) const { return suite.config.foxDir() + name; }

    /// As the older versions wrote a line: without filler, backwards, every character raised.
    std::string encoded(std::string line) const
    {
        for (char& c : line)
            c = char(c + text::wholeInt(text::strictNumber(suite.config.setting(defaults::LineShift))));
        line += "000";
        return text::decode(std::string(line.rbegin(), line.rend()));
    }
};

TEST_F(OldFiles, AreAddedToTheDefaultFileAndNothingIsLost)
{
    files::replace(fox("SQLScripts.SQL"), "mine~~~P > 1\r\n");
    files::replace(fox("SQLScripts.SQL.backup"), "older~~~P > 0\r\n");
    files::replace(fox("JexScripts.jexscr"), "jex~~~P > 2");
    files::replace(fox("JexScripts2.txt"), encoded("A|P > 3") + "\r\n\r\n" + encoded("B|P > 4") + "\r\n");
    files::replace(fox("FreeScripts.txt"), "P > 5\r\n\r\nP > 6\r\n");
    files::replace(fox("FreeScripts"), "P > 7\r\n");

    EXPECT_TRUE(RestoreOldVersion(suite));
    EXPECT_EQ(files::read(fox("SQLScripts.SQL")),
              "jex~~~P > 2\r\nA~~~P > 3\r\nB~~~P > 4\r\n~~~P > 5\r\n~~~P > 6\r\n~~~P > 7\r\n");
    EXPECT_EQ(files::read(fox("SQLScripts.SQL.backup")), "older~~~P > 0\r\n");
    EXPECT_EQ(files::read(fox("SQLScripts.SQL.backup2")), "mine~~~P > 1\r\n");
    EXPECT_TRUE(files::list(fox(""), "*Scripts*.txt").empty());
    EXPECT_FALSE(RestoreOldVersion(suite));
}

TEST_F(OldFiles, StayUntilTheirFiltersAreWritten)
{
    files::replace(fox("FreeScripts.txt"), "P > 5\r\n");
    files::makeFolder(fox("SQLScripts.SQL"));
    EXPECT_FALSE(RestoreOldVersion(suite));
    EXPECT_TRUE(files::exists(fox("FreeScripts.txt")));
}

TEST_F(OldFiles, TheEightLatestAreRecent)
{
    RecentFilterFiles recent(suite);
    for (const char* path : {"/1", "/2", "/a", "/3", "/A", "/4", "", "/5", "/6", "/7", "/8"})
        recent.AddFile(path);
    recent.AddFile(suite.config.SQLFile());
    recent.save();
    recent.load();
    EXPECT_EQ(text::join(recent.paths(), ""), "/2/a/3/4/5/6/7/8");
}

struct ServerCopy : testing::Test, ServedInstallation {
    ServerCopy() : ServedInstallation({.stocks = 20, .administrator = true}) {} // who may store under any id
    Suite suite{root(), clock};
};

TEST_F(ServerCopy, ComesBackAsItWentUnderTheIdAsWritten)
{
    const std::string content =
        filterText({{"Big $$$ – बड़ा", "Change% > 1 && LMH++"}, {"", "Name = \"M&M\""}, {"$$$", "P+"}});
    events::runToEnd(storeFilters(suite, "0070000", content + "\r\n"));
    EXPECT_EQ(events::runToEnd(fetchFilters(suite, "0070000")), content);
    EXPECT_EQ(events::runToEnd(fetchFilters(suite, "70000")), "");
    EXPECT_THROW(events::runToEnd(fetchFilters(suite, "../190/st.php?")), Error);
}

TEST_F(ServerCopy, IsNotStoredJustBecauseAPageCame)
{
    events::runToEnd(storeFilters(suite, "7", "old~~~P > 1\r\n"));
    for (const server::Fault& fault : {server::Fault::errorPage(), server::Fault::status(500)}) {
        server.fail("/data/post.php", fault, 1);
        EXPECT_THROW(events::runToEnd(storeFilters(suite, "7", "new~~~P > 2\r\n")), Error);
    }
}

}
