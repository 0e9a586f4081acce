#include <QListWidget>
#include <QPlainTextEdit>

#include "extension/messenger/Conversation.h"
#include "extension/messenger/MessageText.h"
#include "extension/test/Desk.h"
#include "testing/Recorder.h"

using namespace extension;
using namespace testing;
using namespace std::chrono_literals;
using events::runToEnd;
using server::Fault;

namespace {

/// A conversation without its window.
struct Talk : Conversation {
    explicit Talk(Desk& desk) : Conversation(desk.suite, allUsers), desk(desk)
    {
        onStatus = [this](std::string_view text) { status = text; };
        onMessages = [this](const std::vector<extension::Message>& more) {
            messages.insert(messages.end(), more.begin(), more.end());
        };
        onNews = [this] { ++signals; };
        runToEnd(LoadMessages());
        startPolling();
    }
    void tick()
    {
        desk.clock.time.advance(pollInterval());
        waitFor([this] { return !status.starts_with("Checking") && !status.starts_with("Loading"); });
    }

    Desk& desk;
    std::string status;
    std::vector<extension::Message> messages;
    int signals = 0;
};

struct MessengerTest : ExtensionTest {
    static QPlainTextEdit& input(const Seen& seen) { return *seen.window.findChild<QPlainTextEdit*>(); }
    static void beginSending(const Seen& seen, std::string_view text)
    {
        input(seen).setPlainText(desktop::qt(text));
        button(seen.window, "Send").click();
    }
    static void sent(const Seen& seen)
    {
        waitFor([&] { return button(seen.window, "Send").isEnabled(); });
    }
    static void send(const Seen& seen, std::string_view text)
    {
        beginSending(seen, text);
        sent(seen);
    }
    static void selectLast(const Seen& seen) { seen.list.setCurrent(seen.list.row(seen.list.count() - 1)); }
};

}

TEST_F(MessengerTest, TextsArriveAsTyped)
{
    // The shift makes "~" of "{", an apostrophe of "$" and a backslash of "Y".
    const std::pair<const char*, const char*> cases[] = {
        {"it's \"so\" \\ \\' ''", nullptr},
        {"5% & a+b=%41; ~ ~~ end~", nullptr},
        {"{{{{{{{ YY Y$ $$ {", nullptr},
        {"₹1,000 में खरीदें 📈 \uD7FF\U0010FFFF", nullptr},
        {"er##abc ÿ", nullptr},
        {" a~~~~b\nc\r\nd\te   f ", "a~~b --c --d e  f"},
    };
    Talk writer(user), reader(administrator);
    for (const auto& [typed, arriving] : cases) {
        runToEnd(writer.SendMessage(cleanMessage(typed), author));
        reader.tick();
        EXPECT_EQ(reader.messages.back().text, arriving ? arriving : typed);
        EXPECT_EQ(writer.messages.back().text, reader.messages.back().text);
    }
    EXPECT_EQ(reader.messages.back().from.id, 70000);
    EXPECT_EQ(reader.signals, int(std::size(cases)));
    EXPECT_EQ(writer.signals, 0) << "one's own are no news";
    EXPECT_EQ(decodeMessage("ÿ" + MirrorText("Buy", 287), user.suite.config), "Buy");
}

TEST_F(MessengerTest, OnlyMessagesThatComeLaterAreSignalled)
{
    server.sendMessage(70000, "waiting");
    Talk talk(user);
    EXPECT_EQ(talk.status, "1 New Messages...");
    talk.tick();
    EXPECT_EQ(talk.status, "No New Messages...");
    EXPECT_EQ(talk.signals, 0);

    server.sendMessage(12, "for another");
    server.sendMessage(0, "for all\r\n9~~~1~~~");
    talk.tick();
    EXPECT_EQ(talk.signals, 1);
    ASSERT_EQ(talk.messages.size(), 3u);
    EXPECT_EQ(talk.messages.back().to.name, "All Users");
    EXPECT_EQ(talk.pollInterval(), 15s);
}

TEST_F(MessengerTest, AnIdleUserAsksLessAndLess)
{
    Talk talk(user), admin(administrator);
    for (int tick = 1; tick <= 31; ++tick) {
        talk.tick();
        admin.tick();
        EXPECT_EQ(talk.pollInterval(), tick > 10 ? 60s : 30s);
    }
    EXPECT_EQ(admin.pollInterval(), 30s);
    server.clearLog();
    for (int tick = 0; tick < 9; ++tick)
        talk.tick();
    EXPECT_EQ(server.count("/190/cm.php"), 3);
}

TEST_F(MessengerTest, TheEleventhMessageWaitsForItsMinute)
{
    Talk talk(user);
    for (int count = 0; count < 10; ++count) {
        runToEnd(talk.takeTurn());
        user.clock.time.advance(2s);
    }
    events::Tasks eleventh;
    eleventh.start(talk.takeTurn());
    EXPECT_THAT(talk.status, HasSubstr("only 10 messages"));
    user.clock.time.advance(39s);
    EXPECT_FALSE(eleventh.idle());
    user.clock.time.advance(1s);
    EXPECT_TRUE(eleventh.idle());
}

TEST_F(MessengerTest, SentIsSaidOnlyOfWhatTheServerTook)
{
    const Seen seen = user.open("MESSENGER");
    for (const Fault& fault : {Fault::errorPage(), Fault::status(500), Fault::empty()}) {
        server.fail("/190/pm.php", fault, 1);
        send(seen, "hello");
        EXPECT_EQ(seen.status(), "Error Sending...");
        EXPECT_THAT(user.told(), StartsWith("Error Posting Messages"));
        EXPECT_FALSE(input(seen).toPlainText().isEmpty());
    }
    server.fail("/190/gm.php", Fault::status(500), 2);
    send(seen, "hello");
    EXPECT_EQ(seen.status(), "Sent Successfully...");
    EXPECT_EQ(user.told(), "");
    user.clock.time.advance(30s);
    EXPECT_TRUE(waitFor([&] { return seen.column("Message").back() == "hello"; })) << "the next poll brings it";
}

TEST_F(MessengerTest, TheAdministratorChoosesWhomToAnswer)
{
    const Seen mine = user.open("MESSENGER");
    send(mine, "question");
    EXPECT_FALSE(mine.menu("mnuAdmin").visible());
    const Seen general = administrator.open("MESSENGER");

    server.clearLog();
    beginSending(general, "answer");
    dialog("Send To").close();
    sent(general);
    EXPECT_EQ(server.count("/190/pm.php"), 0);

    beginSending(general, "answer");
    click(dialog("Send To"), "User 70000");
    sent(general);
    EXPECT_THAT(general.column("To"), ElementsAre("All Users", "You", "User 70000"));
    EXPECT_TRUE(waitFor([&] { return mine.column("Message").back() == "answer"; }));

    Recorder recorder(administrator.suite, {administrator.suite.config.HarnockExe()});
    for (const auto& [menu, command] : {std::pair{"mnuLog", "|1|LOG|1000|70000|"},
                                        {"mnuSendEmail", "|1|NEWMAIL|70000|70000|"},
                                        {"mnuEditUser", "|1|EDITUSER|70000|70000|"}}) {
        general.menu(menu).click();
        EXPECT_THAT(recorder.next(), HasSubstr(command));
    }

    files::replace(administrator.suite.config.foxDir() + "mymessages.txt", "A\r\nB\r\n\r\nC\r\n");
    general.menu("mnuReadyMessages").click();
    auto* ready = dialog("Messages").findChild<QListWidget*>();
    ASSERT_EQ(ready->count(), 2);
    ready->setCurrentRow(1);
    ready->itemDoubleClicked(ready->item(1));
    EXPECT_TRUE(waitFor([&] { return desktop::utf8(input(general).toPlainText()) == "B"; }));
}

TEST_F(MessengerTest, EveryWindowHearsAndTheLastOneWakesTheMainProgram)
{
    Talk talk(user);
    runToEnd(talk.SendMessage("first", author));
    const Seen general = administrator.open("MESSENGER");
    general.menu("mnuHisMessages").click();
    const Seen his{dialog("Messenger - Brackmoor - User 70000")};
    EXPECT_THAT(his.column("Message"), ElementsAre("first"));

    runToEnd(talk.SendMessage("second", author));
    administrator.clock.time.advance(30s);
    waitFor(
        [&] { return his.list.count() == 2 && general.list.count() == 3 && !his.status().starts_with("Checking"); });

    const auto cm = [&] { return administrator.suite.common.ReadIniValue("cm", "Settings"); };
    general.window.close();
    waitFor([&] { return cm() == "1"; });
    waitFor([&] {
        administrator.clock.time.advance(5s);
        return cm() == "0";
    });
    his.window.close();
    EXPECT_TRUE(waitFor([&] { return cm() == "1"; }));
}

TEST_F(MessengerTest, ARowGoesOnlyWhenTheServerDeletedIt)
{
    const Seen seen = user.open("MESSENGER");
    send(seen, "mine");
    seen.list.setCurrent(seen.list.row(0));
    QTest::keyClick(&seen.list, Qt::Key_Delete);
    user.waitUntilTold("Error: That message is not yours");
    EXPECT_EQ(seen.list.count(), 2);

    selectLast(seen);
    QTest::keyClick(&seen.list, Qt::Key_Delete);
    waitFor([&] { return seen.list.count() == 1; });
    EXPECT_EQ(Talk(administrator).messages.size(), 1u);
}

TEST_F(MessengerTest, ALinkIsOneWebAddress)
{
    const std::pair<const char*, const char*> cases[] = {
        {"www.example.com >> look", "|BROWSEWEB|https://www.example.com&&ie=1&&8000&&16000&&0&&0&&https://www.exa"},
        {"http://a.example/?ie=0&&1&&2|x&",
         "|BROWSEWEB|http://a.example/?ie=0&1&2%7Cx&&8000&&16000&&0&&0&&http://a.example/?ie=0"},
        {"httpx://a.example/", nullptr},
    };
    for (const auto& [text, command] : cases)
        server.sendMessage(70000, text);
    const Seen seen = user.open("MESSENGER");
    Recorder recorder(user.suite, {user.suite.config.OstrynExe()});
    int row = 0;
    for (const auto& [text, command] : cases) {
        seen.list.onDoubleClick(seen.list.row(++row), 0);
        if (command)
            EXPECT_THAT(recorder.next(), HasSubstr(command));
        else
            user.waitUntilTold("Not a web address");
    }
    EXPECT_THAT(recorder.rest(), IsEmpty());
}

TEST_F(MessengerTest, TheServerGivesAUserNothingOfAnAdministrators)
{
    server.sendMessage(12, "private"); // 2
    Request& request = user.suite.request;
    const std::string pages = user.suite.config.aspUrl(), copy = user.dataFile("reply");
    EXPECT_THROW(runToEnd(request.GetText(pages + "cm.php", "uid=1")), NoPage);
    for (const char* query : {"uid=1&id=0&hisuid=0", "uid=12&id=0&hisuid=1"})
        EXPECT_THROW(runToEnd(request.GetTextInFile(pages + "gm.php", query, copy)), NoPage) << query;
    runToEnd(request.GetTextInFile(pages + "gm.php", "uid=70000&id=0&hisuid=12", copy));
    EXPECT_THAT(files::read(copy), Not(HasSubstr("private")));

    for (const auto [from, to] : {std::pair{1, 12}, {12, 1}, {70000, 0}, {70000, 12}})
        EXPECT_NE(runToEnd(request.PostMessage(from, to, "'x'")), "OK") << from << " to " << to;
    for (const char* statement :
         {"delete from messages where id = 2", "truncate table links", "delete from links where id = 1",
          "update links set text = 'a', link = 'b' where id = 1", "insert into links (link, text) values('a', 'b')",
          "delete from newfiles where row like 'A%'"})
        EXPECT_NE(runToEnd(request.ExecuteSQL(statement, 1, 1)), "OK") << statement;
    EXPECT_NE(runToEnd(administrator.suite.request.ExecuteSQL("delete from messages where id = 2 or 1 = 1", 1, 1)),
              "OK");
    EXPECT_EQ(Talk(administrator).messages.size(), 2u);
}
