#include <filesystem>
#include <gtest/gtest.h>

#include "platform/files/Zip.h"
#include "platform/programs/Programs.h"
#include "platform/programs/Sockets.h"
#include "platform/text/Csv.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Scramble.h"
#include "testing/HastyClock.h"
#include "testing/ServedInstallation.h"
#include "testing/Spoilt.h"

namespace {

using events::runToEnd;

struct SpoiltSettings : testing::Test, ServedInstallation {
    void use()
    {
        for (const std::int64_t date :
             {config.ServerTime, config.NewFilesDate, config.EODFilesDate, config.DOxa123Date1, config.WOxa123Date1,
              config.Files123OpenTime(), config.MarketCloseTime})
            text::format(Configuration::GetDate(date), "dddd DD-MMM-YYYY hh:nn AMPM");
        EXPECT_NO_THROW(config.GetRandom()) << "Every request needs it";
    }

    HastyClock hasty;
    Suite suite{root(), hasty};
    Configuration& config = suite.config;
};

TEST_F(SpoiltSettings, TheValuesOfTheDay)
{
    const std::string start =
        runToEnd(suite.request.GetText(config.aspUrl() + "start.php", {}, 10, config.setting(defaults::StartHeader)));
    // "start" and "end" are 1 in every reply that is looked at; of a key that stands twice the first counts.
    spoilt::text(settings::reversed(start), 150, [&](const std::string& reply) {
        server.heal();
        server.fail("/190/start.php", server::Fault::body(settings::reversed("start==1~~~end==1~~~" + reply)));
        config.reload();
        runToEnd(config.Start());
        use();
        config.FlushIni();
        config.GetIniSettings();
        use();
    });
}

TEST_F(SpoiltSettings, TheSettingsTableAndTheClocks)
{
    runToEnd(config.Start());
    const std::string table = runToEnd(suite.request.SelectSQL("select * from settings order by id", 1, {}, 60));
    spoilt::page(
        suite, server, "/190/select.php", 40, [&] { runToEnd(config.LoadSettings()), use(); }, table);
    for (const std::string page : {"/190/st.php", "/public/api/timezone/Asia/Kolkata.txt"}) {
        config.useWorldTime = page.ends_with(".txt");
        spoilt::page(suite, server, page, 40, [&] {
            files::removeIniKey(iniFile(), "Settings", "iniServerTime");
            runToEnd(config.SyncServerTime());
            use();
        });
    }
}

TEST_F(SpoiltSettings, FormsOfText)
{
    const std::string ini = folder / "any.ini";
    files::replace(ini, "[One]\r\na=1\r\n; b=2\r\n[Two]\r\nChange%=3.5\r\n");
    spoilt::file(ini, 100, [&] {
        files::writeIni(ini, "Two", "New", "7");
        EXPECT_EQ(files::readIni(ini, "Two", "New"), "7");
    });
    spoilt::text("a,\"1,5\",\"\"\"x\"\"\"\r\n11-Jun-2025,2025-06-11 10:30,3.5\r\n", 300, [](const std::string& csv) {
        for (const text::CsvRow& row : text::csvRows(text::decode(csv)))
            for (const std::string& field : row)
                spoilt::expectFinite(text::format(text::date(field).value_or(Moment()), "dddd DD-MMMM-YY ") +
                                     text::format(text::leadingNumber(field), "#,##0.00%"));
    });
    spoilt::text(files::zip({{"a/1.txt", std::string(300, '1')}, {"2.txt", "2"}}), 300,
                 [&](const std::string& archive) { files::readZip(archive); });
    spoilt::text(Common::ScrambleText("BAR|ACC|5", config.commandKey()), 40, [&](const std::string& scrambled) {
        Common::UnscrambleQuotes("OK~ACC'1'2", scrambled);
        Common::UnscrambleText(scrambled, config.commandKey());
    });
}

TEST_F(SpoiltSettings, QuestionsAndAnswersBetweenPrograms)
{
    constexpr std::chrono::seconds limit(20);
    events::SystemClock real;
    programs::Programs self(real, root(), "Test");
    self.serve("DDELink");
    const std::string meeting = programs::meetingFolder(std::filesystem::canonical(root()));
    for (const char* good : {"execute|DDELink|ALERT,1900", "raise|Chart 5"}) {
        spoilt::text(good, 30, [&](const std::string& question) {
            const std::vector<std::string_view> fields = text::split(question, "|");
            programs::Question asked(programs::listeners(meeting, "test").at(0), {fields.begin(), fields.end()});
            runToEnd(asked.answer(real, limit));
            EXPECT_NO_THROW(runToEnd(self.execute("Test|DDELink", "NEXT", limit)));
        });
    }
    spoilt::text("yes", 4, [&](const std::string& answer) {
        const programs::Listener other(meeting, "other", [&](auto&) { return answer; });
        runToEnd(self.execute("Other|DDELink", "NEXT", limit));
        EXPECT_EQ(answer, "yes") << "No other answer says that the command was taken";
    });
}

}
